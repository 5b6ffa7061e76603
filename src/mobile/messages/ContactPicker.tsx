/*
 * Finds a colleague to write to. What is typed goes into the field at once, but becomes the query
 * only after a pause, and the query is what useMobileData is given. Pressing a found contact hands
 * a ChatPeer to onPick, and the parent opens the talk.
 */
import { memo, useEffect, useState } from 'react'
import { GrowingList } from '../GrowingList'
import { InitialsAvatar, LoadFailed, SearchField, ServiceHeader, SkeletonList } from '../pieces'
import { useMobileData } from '../useMobileData'
import type { ChatPeer } from './ChatThread'

interface ChatContact {
  id: string
  name: string
  job_title: string | null
  department: string | null
  /** He reads nothing on a phone yet. */
  no_phone?: boolean
}

type ContactProps = ChatContact & Pick<ContactPickerProps, 'onPick'>

/**
 * Measured from the last key press: with keys at 0, 100 and 200 ms, the query changes once, at
 * 450.
 */
const PAUSE_MS = 250

interface ContactPickerProps {
  onBack: () => void
  onPick: (peer: ChatPeer) => void
  onAuthFail: () => void
}

export function ContactPicker({ onBack, onPick, onAuthFail }: ContactPickerProps) {
  const [typed, setTyped] = useState('')
  // Starts empty, so contacts are asked for before anything is typed.
  const [q, setQuery] = useState('')
  const { data, error, reload } = useMobileData<{ items: ChatContact[] }>('contacts', onAuthFail, { q })
  useEffect(() => {
    const timer = setTimeout(() => setQuery(typed.trim()), PAUSE_MS)
    // Each key press cancels the timer of the one before; without this every letter would become a
    // query.
    return () => clearTimeout(timer)
  }, [typed])

  // The list is keyed by the query, so a new search starts with a fresh list and not with how far
  // the last one had grown. An error hides the notice about no results, as a failure says nothing
  // about who exists.
  return (
    <>
      <ServiceHeader title="رسالة جديدة" onBack={onBack} />
      <SearchField
        label="ابحث بالاسم أو الوظيفة أو القسم"
        testId="contact-search"
        value={typed}
        onChange={setTyped}
        autoFocus
      />
      {error && <LoadFailed text={error} onRetry={reload} />}
      {!data && !error && <SkeletonList n={5} />}
      {!error && data?.items.length === 0 && <p className="text-center text-sm">لا توجد نتائج</p>}
      <GrowingList key={q} rows={data?.items ?? []}>
        {contact => <Contact key={contact.id} {...contact} onPick={onPick} />}
      </GrowingList>
    </>
  )
}

/**
 * Each key press renders the picker again. Spreading the contact gives memo plain values to
 * compare, so unchanged rows are skipped as long as onPick stays the same function.
 */
const Contact = memo(function Contact({ id, name, job_title, department, no_phone, onPick }: ContactProps) {
  return (
    <li>
      <button
        type="button"
        data-testid="contact"
        onClick={() => onPick({ peer_id: id, name, job_title })}
        className="flex w-full items-center gap-3 rounded-2xl border border-slate-200 bg-white p-2 text-start"
      >
        <InitialsAvatar id={id} name={name} />
        <span className="min-w-0">
          <strong className="block truncate">{name}</strong>
          <span className="block truncate text-sm text-slate-600">
            {[job_title, department].filter(Boolean).join(' · ')}
          </span>
          {no_phone && <span className="block text-sm text-amber-900">لم يفعّل التطبيق بعد</span>}
        </span>
      </button>
    </li>
  )
})
