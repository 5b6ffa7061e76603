/*
 * Shows one customer request as a card whose heading opens and closes it. Open, it puts the facts
 * of the request beside the operator's answer form. Whether it is open is decided by the parent,
 * which hears of a click through `onToggle`, while `onAnswered` is handed on to the form
 * untouched. The facts are only read here; changes go through `ServiceRequestAnswer`.
 */
import { MessageCircle } from 'lucide-react'
import { SERVICE_REQUEST_CONTACT_PREFS, SERVICE_REQUEST_PRIORITIES } from '../../admin/serviceRequests/serviceRequest'
import type { ServiceRequest } from '../../foundation/backend/schema'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Facts } from '../../foundation/kit/Facts'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { StatusBadge } from '../../foundation/records/statuses'
import { isSaudiMobile, whatsAppLink } from '../../foundation/reference/phoneNumbers'
import { riyadhDate } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { wholeCodes } from '../../foundation/text/wholeCodes'
import { consoleText } from '../texts'
import { ServiceRequestAnswer } from './ServiceRequestAnswer'
import { queueText, REQUEST_KINDS, REQUEST_STATUSES } from './texts'

interface ServiceRequestCardProps {
  request: ServiceRequest
  /**
   * Held by the parent, so that it can keep a single card open in the whole list.
   */
  open: boolean
  onToggle: () => void
  onAnswered: () => Promise<void>
}

export function ServiceRequestCard({ request, open, onToggle, onAnswered }: ServiceRequestCardProps) {
  const { lang } = useLanguage()
  const { id, title, company_name, email, created_at, kind, status } = request
  // A click asks `confirmDiscard` first and toggles only if that agrees. This matters because the
  // form is mounted only while the card is open: closing it drops the draft, and opening it again
  // starts from the request as it then is.
  return (
    <article data-testid={`rq-${id}`} className={cardCls}>
      <button
        type="button"
        aria-expanded={open}
        onClick={() => confirmDiscard() && onToggle()}
        className="flex w-full cursor-pointer flex-wrap items-center gap-x-3 gap-y-1 p-4 text-start text-sm"
      >
        <strong className="min-w-0 grow break-words font-semibold text-slate-900">
          <bdi>{title}</bdi>
        </strong>
        <span className="text-slate-600">{REQUEST_KINDS[kind][lang]}</span>
        <StatusBadge of={REQUEST_STATUSES} status={status} />
        <span className="w-full text-slate-600 text-xs">
          <bdi>{company_name || email}</bdi> · {wholeCodes(riyadhDate(created_at))}
        </span>
      </button>
      {open && (
        <div className="grid gap-5 border-slate-200 border-t p-4 lg:grid-cols-2">
          <RequestFacts request={request} lang={lang} />
          <ServiceRequestAnswer request={request} onAnswered={onAnswered} />
        </div>
      )}
    </article>
  )
}

/**
 * Lists what the customer filled in, with a WhatsApp link below it. The fixed choices (priority,
 * contact preference) are looked up in their tables, while the free answers come from `form`,
 * where each may be absent.
 */
function RequestFacts({ request, lang }: { request: ServiceRequest; lang: Lang }) {
  const { title, email, priority, contact_pref, form } = request
  // The fallback to '' keeps the word "undefined" out of the contact row, which is built as a
  // template string: without a value the row shows the preference alone.
  const contact = form.contact_value ?? ''
  // An absent or empty answer is passed on as it is instead of as an empty span, so `Facts` can
  // tell that there is nothing. `whitespace-pre-line` keeps the line breaks the customer typed.
  const words = (text: string | undefined) => text && <span className="whitespace-pre-line">{text}</span>
  // The link depends on the number alone, not on the preferred way of contact. Its message starts
  // with the title: a request called "Payroll" gives "About your request: Payroll" in English.
  return (
    <div className="grid content-start gap-4">
      <Facts
        rows={[
          [consoleText(lang, 'email'), email && ltr(email)],
          [queueText(lang, 'priority'), SERVICE_REQUEST_PRIORITIES[priority][lang]],
          [queueText(lang, 'needed_by'), form.needed_by],
          [
            queueText(lang, 'contact'),
            `${SERVICE_REQUEST_CONTACT_PREFS[contact_pref][lang]} ${contact && ltr(contact)}`,
          ],
          [queueText(lang, 'sector'), words(form.sector)],
          [queueText(lang, 'goal'), words(form.goal)],
          [queueText(lang, 'how'), words(form.how)],
          [queueText(lang, 'serves'), words(form.serves)],
          [queueText(lang, 'audience'), words(form.audience)],
          [queueText(lang, 'example'), words(form.example)],
        ]}
      />
      {isSaudiMobile(contact) && (
        <a
          data-testid="rq-reply"
          href={whatsAppLink(contact, `${queueText(lang, 'about')}: ${title}`)}
          target="_blank"
          rel="noopener noreferrer"
          className={`${secondaryBtnCls} justify-self-start`}
        >
          <MessageCircle aria-hidden className="size-4" />
          {queueText(lang, 'reply')}
        </a>
      )}
    </div>
  )
}
