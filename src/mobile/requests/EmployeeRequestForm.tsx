import { type FormEvent, type ReactNode, useState } from 'react'
import { uid } from '../../foundation/text/uid'
import { callOnce } from '../callOnce'
import { mobileErrorText } from '../errorTexts'
import { CARD, DateTextInput, FIELD, PRIMARY, ServiceHeader } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { useDraft } from '../useDraft'
import { RequestLines } from './RequestLines'
import { newDraft, type RequestDraft, requestBody, typedFigure, withStockItem } from './requestDraft'
import { REQUEST_KINDS, type RequestKindKey, type RequestPrefill } from './requestKinds'
import { StockSearch } from './StockSearch'

const LEAVES = { annual: 'سنوية', emergency: 'طارئة' }
const PRIORITIES = { low: 'عادية', normal: 'متوسطة', urgent: 'عاجلة' }
const NOTES: Partial<Record<RequestKindKey, string>> = {
  advance: 'سبب السلفة',
  resignation: 'سبب الاستقالة (مطلوب)',
  inquiry: 'اكتب استفسارك (مطلوب)',
  maintenance: 'وصف العطل',
}
const WITH_LINES: RequestKindKey[] = ['stationery', 'pantry', 'cleaning', 'material_request', 'purchase_request']

interface EmployeeRequestFormProps {
  kind: RequestKindKey
  prefill?: RequestPrefill
  onBack: () => void
  onSent: () => void
  onAuthFail: () => void
}

export function EmployeeRequestForm({ kind, prefill, onBack, onSent, onAuthFail }: EmployeeRequestFormProps) {
  const { draft, write, clear } = useDraft(`request-${kind}${prefill ? '-prefilled' : ''}`, () => ({
    id: uid(),
    ...newDraft(prefill),
  }))
  const [sending, setSending] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)
  const change = (values: Partial<RequestDraft>) => write({ ...draft, ...values })

  async function send(event: FormEvent) {
    event.preventDefault()
    if (sending) return
    setSending(true)
    setMessage(null)
    const { id, ...request } = draft
    const reply = await callOnce('submit', { type: kind, f: requestBody(kind, request) }, id)
    setSending(false)
    if (reply.ok) {
      clear()
      onSent()
    } else if (reply.error === 'unauthorized') onAuthFail()
    else setMessage({ ok: false, text: mobileErrorText(reply) })
  }

  type TextField = 'iqama_no' | 'amount' | 'location' | 'start' | 'destination' | 'purpose'
  const text = (name: TextField, label: string, more: { placeholder?: string; numeric?: boolean } = {}) => (
    <Field label={label}>
      <input
        data-testid={`req-${name}`}
        inputMode={more.numeric ? 'decimal' : undefined}
        placeholder={more.placeholder}
        maxLength={120}
        value={draft[name] ?? ''}
        onChange={event => change({ [name]: more.numeric ? typedFigure(event.target.value) : event.target.value })}
        className={FIELD}
      />
    </Field>
  )
  const date = (name: 'from' | 'to' | 'trip_date' | 'iqama_expiry', label: string) => (
    <DateTextInput
      label={label}
      testId={`req-${name}`}
      value={draft[name]}
      onChange={value => change({ [name]: value })}
    />
  )

  return (
    <>
      <ServiceHeader title={REQUEST_KINDS[kind].name} onBack={onBack} />
      <form onSubmit={send} className={`${CARD} grid grid-cols-1 gap-4`}>
        {kind === 'leave' && (
          <>
            <Choice name="kind" options={LEAVES} value={draft.kind} onChange={kind => change({ kind })} />
            <div className="grid grid-cols-2 gap-3">
              {date('from', 'من')}
              {date('to', 'إلى')}
            </div>
          </>
        )}
        {kind === 'advance' && text('amount', 'المبلغ (ريال)', { numeric: true })}
        {kind === 'iqama_card' && (
          <>
            {text('iqama_no', 'رقم الإقامة')}
            {date('iqama_expiry', 'تاريخ انتهاء الإقامة')}
          </>
        )}
        {kind === 'maintenance' && (
          <>
            {text('location', 'موقع العطل', { placeholder: 'مثال: الدور الثاني - غرفة الاجتماعات' })}
            <Choice
              name="priority"
              options={PRIORITIES}
              value={draft.priority}
              onChange={priority => change({ priority })}
            />
          </>
        )}
        {kind === 'vehicle' && (
          <>
            {text('start', 'من')}
            {text('destination', 'إلى')}
            {date('trip_date', 'تاريخ الرحلة')}
            {text('purpose', 'الغرض')}
          </>
        )}
        {kind === 'material_request' && (
          <StockSearch onPick={item => change({ lines: withStockItem(draft.lines, item) })} />
        )}
        {WITH_LINES.includes(kind) && (
          <RequestLines
            lines={draft.lines}
            onChange={lines => change({ lines })}
            priced={kind === 'purchase_request'}
            growing={kind !== 'material_request'}
          />
        )}
        {kind !== 'vehicle' && (
          <Field label={noteLabel(kind, draft)}>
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

function noteLabel(kind: RequestKindKey, { kind: leave }: RequestDraft): string {
  if (kind === 'leave') return leave === 'emergency' ? 'سبب الطوارئ (مطلوب)' : 'ملاحظات (اختياري)'
  return NOTES[kind] ?? 'ملاحظات'
}

const Field = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: its control is handed in.
  <label className="grid grid-cols-1 gap-1 text-sm font-medium">
    {label}
    {children}
  </label>
)

interface ChoiceProps<Key extends string> {
  name: string
  options: Record<Key, string>
  value: Key
  onChange: (key: Key) => void
}

const Choice = <Key extends string>({ name, options, value, onChange }: ChoiceProps<Key>) => (
  <div className="grid auto-cols-fr grid-flow-col gap-2">
    {(Object.keys(options) as Key[]).map(key => (
      <button
        key={key}
        type="button"
        data-testid={`req-${name}-${key}`}
        aria-pressed={key === value}
        onClick={() => onChange(key)}
        className="min-h-11 rounded-xl border border-slate-300 px-2 text-sm aria-pressed:border-brand aria-pressed:bg-brand aria-pressed:text-white"
      >
        {options[key]}
      </button>
    ))}
  </div>
)
