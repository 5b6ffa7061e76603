/*
 * Draws the form for one kind of request from that kind's definition, and sends it. All that is
 * typed goes through `change` into a draft kept by `useDraft`, which outlives the form. `send`
 * turns the draft into a request body and submits it with the draft's id. Success clears the draft
 * before the parent is told; a failure leaves it as it was, for another try.
 */
import { type FormEvent, type ReactNode, useState } from 'react'
import { type RequestField, type RequestKindKey, requestKind } from '../../foundation/collaboration/requestKinds'
import { REQUEST_DETAIL_TEXTS } from '../../foundation/text/dictionaries/requestDetails'
import { uid } from '../../foundation/text/uid'
import { callOnce } from '../callOnce'
import { mobileErrorText } from '../errorTexts'
import { CARD, DateTextInput, FIELD, PRIMARY, ServiceHeader } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { useDraft } from '../useDraft'
import { RequestLines } from './RequestLines'
import { newDraft, type RequestDraft, requestBody, typedFigure, withStockItem } from './requestDraft'
import type { RequestPrefill } from './requestKinds'
import { StockSearch } from './StockSearch'

interface EmployeeRequestFormProps {
  kind: RequestKindKey
  prefill?: RequestPrefill
  onBack: () => void
  onSent: () => void
  onAuthFail: () => void
}

export function EmployeeRequestForm({ kind, prefill, onBack, onSent, onAuthFail }: EmployeeRequestFormProps) {
  // What was begun about one paper is no request about another.
  const place = ['request', kind, prefill && JSON.stringify(prefill)].filter(Boolean).join('-')
  // Without a prefill the place is "request-inquiry"; with one, its JSON is added, so another note
  // means another draft. The id is part of the draft: sending again after a failure uses the same
  // id, and a new draft gets a new one.
  const { draft, write, clear } = useDraft(place, () => ({
    id: uid(),
    ...newDraft(kind, prefill),
  }))
  const [sending, setSending] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)
  // Merges into the draft of the current drawing. Values that change together belong in one call,
  // since a second call in the same event would start from the old draft and undo the first.
  const change = (values: Partial<RequestDraft>) => write({ ...draft, ...values })

  async function send(event: FormEvent) {
    event.preventDefault()
    if (sending) return
    setSending(true)
    setMessage(null)
    // The id goes to `callOnce` by itself and stays out of the request body.
    const { id, ...request } = draft
    const reply = await callOnce('submit', { type: kind, f: requestBody(kind, request) }, id)
    setSending(false)
    // The draft goes before `onSent`, or the same kind would open again with what was already
    // sent. When the session is refused it is kept, so nothing typed is lost by signing in.
    if (reply.ok) {
      clear()
      onSent()
    } else if (reply.error === 'unauthorized') onAuthFail()
    else setMessage({ ok: false, text: mobileErrorText(reply) })
  }

  // A kind without fields of its own gets an empty list; `note` and `lines` decide below whether
  // those parts are drawn.
  const { name, note, lines, fields = [] } = requestKind(kind)
  // Chooses the control for one field: buttons where it has choices, else a date input, else a
  // line of text. Choices are looked at first, so they win over a field's `is`.
  function fieldOf({ key, label, is, choices, onPhone }: RequestField) {
    // A label meant for the phone goes before the one from the dictionary.
    const called = onPhone?.label ?? REQUEST_DETAIL_TEXTS[label][0]
    const shared = {
      value: draft.fields[key] ?? '',
      // The other fields are copied along, because `change` replaces `fields` as a whole.
      onChange: (value: string) => change({ fields: { ...draft.fields, [key]: value } }),
    }
    if (choices) {
      const words = Object.entries(choices.words).map(([value, word]) => [value, REQUEST_DETAIL_TEXTS[word][0]])
      // The phone's words come last, so they replace the dictionary's for the same value and can
      // add values of their own.
      const options: Record<string, string> = { ...Object.fromEntries(words), ...onPhone?.words }
      // `onPhone.key` changes just the test id; the answer is still kept under `key`.
      return <Choice key={key} name={onPhone?.key ?? key} options={options} {...shared} />
    }
    if (is === 'date') return <DateTextInput key={key} label={called} testId={`req-${key}`} {...shared} />
    return (
      <Field key={key} label={called}>
        <input
          data-testid={`req-${key}`}
          placeholder={onPhone?.placeholder}
          maxLength={120}
          value={shared.value}
          onChange={({ target }) => shared.onChange(target.value)}
          className={FIELD}
        />
      </Field>
    )
  }

  // While sending, `inert` blocks the whole form, as a change made then would be lost when the
  // draft is cleared. The header stands outside it, so going back stays possible. The label of the
  // note follows the draft: choosing "emergency" as the kind of leave changes it at once.
  return (
    <>
      <ServiceHeader title={name} onBack={onBack} />
      <form inert={sending} onSubmit={send} className={`${CARD} grid grid-cols-1 gap-4`}>
        {fields.map(fieldOf)}
        {kind === 'leave' && (
          <div className="grid grid-cols-2 gap-3">
            <DateTextInput label="من" testId="req-from" value={draft.from} onChange={from => change({ from })} />
            <DateTextInput label="إلى" testId="req-to" value={draft.to} onChange={to => change({ to })} />
          </div>
        )}
        {kind === 'advance' && (
          <Field label="المبلغ (ريال)">
            <input
              data-testid="req-amount"
              inputMode="decimal"
              maxLength={120}
              value={draft.amount}
              onChange={({ target }) => change({ amount: typedFigure(target.value) })}
              className={FIELD}
            />
          </Field>
        )}
        {lines === 'stock' && <StockSearch onPick={item => change({ lines: withStockItem(draft.lines, item) })} />}
        {lines && (
          <RequestLines
            lines={draft.lines}
            onChange={lines => change({ lines })}
            priced={lines === 'purchases'}
            growing={lines !== 'stock'}
          />
        )}
        {note && (
          <Field label={draft.fields.leave_kind === 'emergency' ? 'سبب الطوارئ (مطلوب)' : note}>
            <textarea
              data-testid="req-note"
              rows={3}
              maxLength={500}
              value={draft.note}
              onChange={event => change({ note: event.target.value })}
              className={FIELD}
            />
          </Field>
        )}
        <StatusMessage m={message} />
        <button type="submit" data-testid="req-send" disabled={sending} className={PRIMARY}>
          {sending ? 'جارٍ الإرسال...' : 'إرسال الطلب'}
        </button>
      </form>
    </>
  )
}

/**
 * The label wraps its control, so neither needs an id. It suits a single control: around several
 * buttons, a tap on the text would press the first, which is why `Choice` stands without it.
 */
const Field = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: its control is handed in.
  <label className="grid grid-cols-1 gap-1 text-sm font-medium">
    {label}
    {children}
  </label>
)

interface ChoiceProps {
  name: string
  /**
   * The keys are what the draft keeps, the values what is shown.
   */
  options: Record<string, string>
  value: string
  onChange: (key: string) => void
}

/**
 * A value that is no key, such as the empty one at the start, leaves all buttons unpressed. Once
 * something is chosen it can be changed but not taken back. `type="button"` keeps a tap from
 * submitting the form around it.
 */
const Choice = ({ name, options, value, onChange }: ChoiceProps) => (
  <div className="grid auto-cols-fr grid-flow-col gap-2">
    {Object.entries(options).map(([key, word]) => (
      <button
        key={key}
        type="button"
        data-testid={`req-${name}-${key}`}
        aria-pressed={key === value}
        onClick={() => onChange(key)}
        className="min-h-11 rounded-xl border border-slate-300 px-2 text-sm aria-pressed:border-brand aria-pressed:bg-brand aria-pressed:text-white"
      >
        {word}
      </button>
    ))}
  </div>
)
