/*
 * Shows one page of a customer's history under a form that logs a new contact. The form keeps its
 * type and note as local state and hands them to the caller, who saves them and supplies the
 * entries anew. Which page is shown is the caller's state too; the pager only asks for another.
 * One table gives the icon and label for the form and the list alike.
 */
import { type LucideIcon, Mail, Phone, Receipt, StickyNote, Users } from 'lucide-react'
import { useState } from 'react'
import type { CustomerActivity } from '../../foundation/backend/schema'
import { Form } from '../../foundation/forms/Form'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { inputCls } from '../../foundation/kit/theme'
import { Pager } from '../../foundation/lists/pages/Pager'
import { useLanguage } from '../../foundation/text/language'
import { formatMoney } from '../../foundation/text/numbers'
import type { CustomerFeedEntry } from './jsonColumns'

/**
 * What a user can log by hand. Invoices also appear in the list, but are missing here because they
 * aren't entered through this form.
 */
const CUSTOMER_ACTIVITY_KINDS = ['call', 'email', 'meeting', 'note'] as const
type ActivityKind = (typeof CUSTOMER_ACTIVITY_KINDS)[number]

/**
 * Must cover every kind that the feed can hold: a kind added to CustomerFeedEntry fails the type
 * check until it has an icon and a label here. Without its row, the lookup in the list would give
 * undefined and break the rendering.
 */
const KINDS = {
  call: { icon: Phone, label: 'interaction_call' },
  email: { icon: Mail, label: 'interaction_email' },
  meeting: { icon: Users, label: 'interaction_meeting' },
  note: { icon: StickyNote, label: 'act_note' },
  invoice: { icon: Receipt, label: 'act_invoice' },
} as const satisfies Record<CustomerFeedEntry['kind'], { icon: LucideIcon; label: string }>

interface InteractionLogProps {
  /** Those of the shown page, the latest first. */
  entries: CustomerFeedEntry[]
  /**
   * Of all pages together, not just of the entries given.
   */
  count: number
  /**
   * Counted from 0, so the first page begins at entry 0 * size + 1.
   */
  page: number
  size: number
  setPage: (page: number) => void
  /** False when it wasn't saved. */
  onAdd: (activity: Pick<CustomerActivity, 'note'> & { type: ActivityKind }) => Promise<boolean>
}

/** What happened with a customer, and a form to log what just did. */
export function InteractionLog({ entries, count, page, size, setPage, onAdd }: InteractionLogProps) {
  const { t } = useLanguage()
  const [type, setType] = useState<ActivityKind>('call')
  const [note, setNote] = useState('')

  // The note is emptied only after a successful save, so a failed one leaves the text for another
  // try. The type stays chosen in both cases. The result goes back to the form.
  async function save() {
    const saved = await onAdd({ type, note: note.trim() })
    if (saved) setNote('')
    return saved
  }

  // A note of mere spaces trims to nothing and counts as incomplete. The cast of the chosen type
  // holds because the options come from CUSTOMER_ACTIVITY_KINDS alone. The pager appears only when
  // there is more than one page: with 32 entries by 15, page 2 reads 31–32 / 32 and is the last of
  // 3, where Math.min keeps the range from ending at 45.
  return (
    <>
      <Form id="act" onSave={save} recordName={t(KINDS[type].label)} incomplete={!note.trim()}>
        <div className="mb-3 flex flex-wrap gap-2">
          <select
            data-testid="act-type"
            aria-label={t('c360_activity')}
            value={type}
            onChange={({ target }) => setType(target.value as ActivityKind)}
            className={`${inputCls} w-auto!`}
          >
            {CUSTOMER_ACTIVITY_KINDS.map(kind => (
              <option key={kind} value={kind}>
                {t(KINDS[kind].label)}
              </option>
            ))}
          </select>
          <input
            data-testid="act-note"
            aria-label={t('c360_add_act')}
            placeholder={t('c360_add_act')}
            value={note}
            onChange={({ target }) => setNote(target.value)}
            className={`${inputCls} min-w-0 flex-1 basis-48`}
          />
        </div>
      </Form>

      {entries.length === 0 && <EmptyNote text={t('c360_empty_feed')} />}
      <ul className="mt-3 divide-y divide-slate-100 text-sm">
        {entries.map(({ id, kind, date, text, amount, currency }) => {
          const { icon: Icon, label } = KINDS[kind]
          // Without an amount, as for a contact, nothing stands at the end of the row; an amount
          // of 0 is left out likewise. The text is isolated, since it may run in another direction
          // than the screen.
          return (
            <li key={id} data-testid={`feed-${id}`} data-kind={kind} className="flex items-start gap-3 py-2.5">
              <span className="mt-0.5 grid size-7 shrink-0 place-content-center rounded-lg bg-slate-100 text-slate-600">
                <Icon aria-hidden className="size-4" />
              </span>
              <span className="min-w-0 grow">
                <span className="block text-slate-600 text-xs leading-5">
                  {t(label)} · <bdi dir="ltr">{date}</bdi>
                </span>
                <bdi className="break-words text-slate-900">{text}</bdi>
              </span>
              {amount ? (
                <span className="shrink-0 font-medium">{formatMoney(amount, currency ?? undefined)}</span>
              ) : null}
            </li>
          )
        })}
      </ul>
      {count > size && (
        <Pager
          id="c360-feed"
          range={`${page * size + 1}–${Math.min((page + 1) * size, count)} / ${count}`}
          page={page}
          pages={Math.ceil(count / size)}
          onPage={setPage}
        />
      )}
    </>
  )
}
