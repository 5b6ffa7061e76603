import { MessageCircle } from 'lucide-react'
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import type { ServiceRequest } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput, type FieldChange } from '../../foundation/forms/fields'
import { failureReason } from '../../foundation/forms/saveMessages'
import { Notice } from '../../foundation/kit/notices/Notice'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { cardCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { supportWhatsAppLink } from '../../foundation/reference/publisher'
import { type Bilingual, useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { RequestReceived } from './RequestReceived'
import {
  SERVICE_REQUEST_CONTACT_PREFS,
  SERVICE_REQUEST_DEFAULTS,
  SERVICE_REQUEST_KINDS,
  SERVICE_REQUEST_PRIORITIES,
  SERVICE_REQUEST_QUESTIONS,
  type ServiceRequestDraft,
} from './serviceRequest'
import { serviceRequestWhatsAppText } from './serviceRequestWhatsAppText'
import { requestText } from './texts'

interface ServiceRequestFormProps {
  /** What the request is about, where the user said so before coming here. */
  prefill?: Pick<ServiceRequestDraft, 'kind' | 'title'> | null
  /** The company's name, for what is sent by WhatsApp. */
  company: string
  onSent: (request: ServiceRequest) => void
}

/** Asks the operators for what the system doesn't do yet. */
export function ServiceRequestForm({ prefill, company, onSent }: ServiceRequestFormProps) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState({ ...SERVICE_REQUEST_DEFAULTS, ...prefill })
  const [id, setId] = useState(uid)
  const [sending, setSending] = useState(false)
  const [failure, setFailure] = useState('')
  const [sent, setSent] = useState<ServiceRequest | null>(null)

  // What it is about can be suggested anew while it is open; the answers stay.
  const [suggested, setSuggested] = useState(prefill)
  if (prefill && (prefill.title !== suggested?.title || prefill.kind !== suggested.kind)) {
    setSuggested(prefill)
    setDraft({ ...draft, ...prefill })
  }

  const change = (changes: Partial<ServiceRequestDraft>) => setDraft({ ...draft, ...changes })

  function check() {
    if (draft.title.trim().length < 3) return requestText(lang, 'short_title')
    return draft.goal.trim().length < 5 ? requestText(lang, 'short_goal') : null
  }

  async function send() {
    setFailure('')
    setSending(true)
    const { kind, title, priority, contact_pref, ...form } = draft
    const requests = supabase.from('service_requests')
    const answer = await requests
      .insert({ id, kind, title: title.trim(), priority, contact_pref, form })
      .select()
      .single()
    // The answer to the first try was lost.
    const isStored = answer.error?.code === '23505'
    const { data, error } = isStored ? await requests.select().eq('id', id).single() : answer
    setSending(false)
    if (error) {
      setFailure(isNotEnabled(error) ? requestText(lang, 'not_enabled') : failureReason(error, lang))
      return false
    }
    setSent(data)
    setId(uid())
    setDraft(SERVICE_REQUEST_DEFAULTS)
    onSent(data)
  }

  if (sent) return <RequestReceived request={sent} company={company} onAnother={() => setSent(null)} />
  return (
    <section className={`${cardCls} max-w-3xl p-5`}>
      <PageHeading title={requestText(lang, 'heading')} />
      <p className="mb-5 text-sm leading-6 text-slate-600">{requestText(lang, 'heading_d')}</p>
      <Form
        id="service-request"
        recordName={null}
        onSave={send}
        check={check}
        saveLabel={requestText(lang, sending ? 'sending' : 'send')}
        foot={
          <a
            href={supportWhatsAppLink(serviceRequestWhatsAppText(draft, lang, company))}
            target="_blank"
            rel="noopener noreferrer"
            data-testid="service-request-whatsapp"
            className={secondaryBtnCls}
          >
            <MessageCircle aria-hidden className="size-4" />
            {requestText(lang, 'or_whatsapp')}
          </a>
        }
      >
        <Choice name="kind" choices={SERVICE_REQUEST_KINDS} value={draft.kind} onChange={kind => change({ kind })} />
        <FieldLabel label={requestText(lang, 'title')}>
          <input
            required
            maxLength={140}
            placeholder={requestText(lang, 'title_eg')}
            data-testid="service-request-title"
            value={draft.title}
            onChange={({ target }) => change({ title: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        {SERVICE_REQUEST_QUESTIONS.map(({ key, label, hint, long }) => {
          const field = {
            required: key === 'goal',
            'data-testid': `service-request-${key}`,
            value: draft[key],
            onChange: ({ target }: FieldChange) => change({ [key]: target.value }),
            className: inputCls,
          }
          return (
            <FieldLabel key={key} label={label[lang]} hint={hint?.[lang]}>
              {long ? <textarea rows={3} {...field} /> : <input {...field} />}
            </FieldLabel>
          )
        })}
        <div className="grid gap-x-4 sm:grid-cols-3">
          <Choice
            name="priority"
            choices={SERVICE_REQUEST_PRIORITIES}
            value={draft.priority}
            onChange={priority => change({ priority })}
          />
          <FieldLabel label={requestText(lang, 'needed_by')}>
            <DateInput
              data-testid="service-request-needed_by"
              value={draft.needed_by}
              onChange={({ target }) => change({ needed_by: target.value })}
            />
          </FieldLabel>
          <Choice
            name="contact_pref"
            choices={SERVICE_REQUEST_CONTACT_PREFS}
            value={draft.contact_pref}
            onChange={contact_pref => change({ contact_pref })}
          />
        </div>
        <FieldLabel label={requestText(lang, 'contact_value')}>
          <input
            dir="ltr"
            data-testid="service-request-contact_value"
            value={draft.contact_value}
            onChange={({ target }) => change({ contact_value: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        {failure && (
          <Notice tone="risk" role="alert" testId="service-request-failure" className="mb-4">
            {failure}
          </Notice>
        )}
      </Form>
    </section>
  )
}

interface ChoiceProps<Key extends string> {
  name: 'kind' | 'priority' | 'contact_pref'
  choices: Record<Key, Required<Bilingual>>
  value: Key
  onChange: (value: Key) => void
}

function Choice<Key extends string>({ name, choices, value, onChange }: ChoiceProps<Key>) {
  const { lang } = useLanguage()
  return (
    <FieldLabel label={requestText(lang, name)}>
      <select
        data-testid={`service-request-${name}`}
        value={value}
        onChange={({ target }) => onChange(target.value as Key)}
        className={inputCls}
      >
        {Object.entries<Required<Bilingual>>(choices).map(([key, label]) => (
          <option key={key} value={key}>
            {label[lang]}
          </option>
        ))}
      </select>
    </FieldLabel>
  )
}
