/*
 * Loads the colleagues once for the page and lets the employee search them on the phone itself.
 * PhoneDirectory fetches, PhoneBook holds the search text and the chosen department and filters by
 * both, and Entry draws one colleague with the ways to reach him. Typing and choosing a department
 * send no request, since they only filter the entries already loaded.
 */
import { Check, Copy, type LucideIcon, Mail, MessageCircle, Phone } from 'lucide-react'
import { memo, useDeferredValue, useState } from 'react'
import { useCopy } from '../../foundation/kit/useCopy'
import { callLink, whatsAppLink } from '../../foundation/reference/phoneNumbers'
import { GrowingList } from '../GrowingList'
import { Loaded } from '../Loaded'
import { ChoiceChip, NothingHere } from '../listPieces'
import { CARD, InitialsAvatar, SearchField, ServiceHeader } from '../pieces'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { inPhoneBook, type PhoneBookEntry, phoneBookDepartments } from './phoneBook'

export function PhoneDirectory({ onBack, onAuthFail }: Pick<ServiceProps, 'onBack' | 'onAuthFail'>) {
  const directory = useMobileData<{ items: PhoneBookEntry[] }>('directory', onAuthFail)
  return (
    <div className="space-y-4">
      <ServiceHeader title="دليل الهاتف" onBack={onBack} />
      <Loaded from={directory} rows={5}>
        {({ items }) => <PhoneBook entries={items} />}
      </Loaded>
    </div>
  )
}

function PhoneBook({ entries }: { entries: PhoneBookEntry[] }) {
  const [search, setSearch] = useState('')
  // An empty string stands for all departments: inPhoneBook then skips that check, and the first
  // chip, whose name is empty, shows as chosen.
  const [department, setDepartment] = useState('')
  // Typing comes before the list, however long that is.
  const searched = useDeferredValue(search)
  // Taken from all entries rather than from those found, so the chips stay in place while someone
  // types.
  const departments = phoneBookDepartments(entries)
  // Filters by the deferred text, so for a moment the field can show more letters than the list
  // has been searched for.
  const found = entries.filter(entry => inPhoneBook(entry, searched, department))
  return (
    <>
      <SearchField
        testId="directory-search"
        label="ابحث بالاسم أو الوظيفة أو الرقم"
        value={search}
        onChange={setSearch}
      />
      {departments.length > 0 && (
        <div className="-mx-4 flex gap-2 overflow-x-auto px-4 pb-1">
          {['', ...departments].map(name => (
            <ChoiceChip key={name} chosen={name === department} onChoose={() => setDepartment(name)}>
              {name || 'الكل'}
            </ChoiceChip>
          ))}
        </div>
      )}
      {found.length === 0 && <NothingHere>لا توجد نتائج.</NothingHere>}
      <GrowingList key={`${department}\n${searched}`} rows={found}>
        {entry => <Entry key={entry.id} {...entry} />}
      </GrowingList>
    </>
  )
}

const ACTION =
  'grid min-h-14 content-center justify-items-center gap-1 rounded-xl border border-brand-line bg-white px-1 text-xs text-brand-dark'

/**
 * The entry is spread into strings and nulls, which memo compares by value. A keystroke that
 * hasn't reached the deferred search yet therefore redraws no entry.
 */
const Entry = memo(function Entry({ id, name, job_title, department, phone, extension, email }: PhoneBookEntry) {
  // Called within each entry, so the tick appears only on the colleague whose number was copied.
  const { copied, copy } = useCopy()
  // With isPage false the spread adds nothing, and the link keeps the browser's default target.
  // Only the WhatsApp link asks for a new tab.
  const link = (href: string, text: string, Icon: LucideIcon, isPage = false) => (
    <a href={href} className={ACTION} {...(isPage && { target: '_blank', rel: 'noopener' })}>
      <Icon aria-hidden className="size-4" />
      {text}
    </a>
  )
  return (
    <li data-testid="directory-entry" className={`${CARD} space-y-3`}>
      <div className="flex items-center gap-3">
        <InitialsAvatar id={id} name={name} />
        <div className="min-w-0 grow">
          <strong className="block break-words">{name}</strong>
          <span className="text-sm text-slate-600">{[job_title, department].filter(Boolean).join(' · ')}</span>
          {(phone || extension) && (
            <bdi dir="ltr" className="block text-end text-sm">
              {phone}
              {extension && ` · ext ${extension}`}
            </bdi>
          )}
        </div>
      </div>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(4.25rem,1fr))] gap-2">
        {phone && link(callLink(phone), 'اتصال', Phone)}
        {phone && link(whatsAppLink(phone), 'واتساب', MessageCircle, true)}
        {email && link(`mailto:${email}`, 'بريد', Mail)}
        {phone && (
          <button type="button" onClick={() => copy(phone)} className={ACTION}>
            {copied ? <Check aria-hidden className="size-4" /> : <Copy aria-hidden className="size-4" />}
            نسخ
          </button>
        )}
      </div>
    </li>
  )
})
