import { useRef, useState } from 'react'
import type { RequestType } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { MAINTENANCE_KINDS, maintenanceKindLabel } from '../../foundation/reference/maintenanceKinds'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { RequestActions } from '../answers'
import { inclusiveDays, requestTypeErrors } from '../drafts'
import { requestScreenText } from '../screenTexts'
import { requestTypeLabel } from '../texts'

interface NewRequestFormProps {
  /** All types of the company; only active ones are offered. */
  types: RequestType[]
  /** The type that the user asked for elsewhere. */
  initialType?: string
  onCreate: RequestActions['create']
}

const EMPTY = {
  title: '',
  details: '',
  amount: '',
  date_from: '',
  date_to: '',
  maintenance_kind: 'breakdown',
  asset: '',
}

/** Files a request, or keeps it as a draft. */
export function NewRequestForm({ types, initialType, onCreate }: NewRequestFormProps) {
  const { lang } = useLanguage()
  const offered = types.filter(({ active }) => active)
  const wanted = offered.find(({ code }) => code === initialType)
  const [chosen, setChosen] = useState<string>()
  // The types can come after the form.
  const type = chosen ?? wanted?.code ?? offered.at(0)?.code ?? ''
  const [draft, setDraft] = useState({ id: uid(), ...EMPTY })
  const submits = useRef(true)
  const draftButton = useRef<HTMLButtonElement>(null)

  const text = (key: Parameters<typeof requestScreenText>[1]) => requestScreenText(lang, key)
  const change = (changes: Partial<typeof EMPTY>) => setDraft(current => ({ ...current, ...changes }))
  const bind = (key: keyof typeof EMPTY) => ({
    value: draft[key],
    onChange: ({ target }: { target: { value: string } }) => change({ [key]: target.value }),
    className: inputCls,
  })

  const isMaintenance = type === 'maintenance'
  const isLeave = type === 'leave'
  const days = isLeave ? inclusiveDays(draft.date_from, draft.date_to) : null

  function fault(): string | null {
    if (draft.amount !== '' && !(Number(draft.amount) >= 0)) return text('need_amount')
    const [first] = requestTypeErrors(type, draft)
    return first ? text(`need_${first}`) : null
  }

  async function create() {
    const { date_from, date_to, maintenance_kind, asset } = draft
    const created = await onCreate(
      {
        id: draft.id,
        type_code: type,
        title: draft.title.trim(),
        details: draft.details.trim() || null,
        amount: draft.amount === '' ? null : num(draft.amount),
        payload: isLeave
          ? { date_from, date_to, days }
          : isMaintenance
            ? { maintenance_kind, asset: asset.trim() || null }
            : {},
      },
      { submit: submits.current },
    )
    if (created) showToast(`${text('created')}: ${ltr(created.request.number)}`, 'success')
    return created
  }

  if (types.length > 0 && offered.length === 0) return <Notice tone="warn">{text('no_types')}</Notice>
  return (
    <Form
      id="req-new"
      // The message names the request by its number.
      recordName={null}
      onSave={create}
      check={fault}
      onSubmitCapture={({ nativeEvent }) => {
        submits.current = !(nativeEvent instanceof SubmitEvent && nativeEvent.submitter === draftButton.current)
      }}
      saveLabel={text('submit')}
      saveTestId="req-new-submit"
      alsoSends={
        <button ref={draftButton} type="submit" data-testid="req-new-draft" className={secondaryBtnCls}>
          {text('save_draft')}
        </button>
      }
    >
      {/* Who came for maintenance has chosen already. */}
      {!(isMaintenance && wanted?.code === type) && (
        <FieldLabel label={text('type')}>
          <select
            required
            data-testid="req-type"
            value={type}
            onChange={({ target }) => setChosen(target.value)}
            className={inputCls}
          >
            {offered.map(one => (
              <option key={one.code} value={one.code}>
                {requestTypeLabel(lang, one)}
              </option>
            ))}
          </select>
        </FieldLabel>
      )}
      {isMaintenance && (
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={text('maint_kind')}>
            <select {...bind('maintenance_kind')} data-testid="req-maint-kind">
              {Object.keys(MAINTENANCE_KINDS).map(kind => (
                <option key={kind} value={kind}>
                  {maintenanceKindLabel(kind, lang)}
                </option>
              ))}
            </select>
          </FieldLabel>
          <FieldLabel label={text('maint_asset')}>
            <input {...bind('asset')} maxLength={120} data-testid="req-maint-asset" />
          </FieldLabel>
        </div>
      )}
      {isLeave && (
        <div data-testid="leave-fields" className="grid grid-cols-2 gap-x-4 sm:grid-cols-[1fr_1fr_auto]">
          <FieldLabel label={text('leave_from')}>
            <DateInput
              required
              data-testid="req-leave-from"
              value={draft.date_from}
              onChange={({ target }) => change({ date_from: target.value })}
            />
          </FieldLabel>
          <FieldLabel label={text('leave_to')} error={draft.date_to && days === null && text('need_leave_dates')}>
            <DateInput
              required
              data-testid="req-leave-to"
              value={draft.date_to}
              onChange={({ target }) => change({ date_to: target.value })}
            />
          </FieldLabel>
          <p className="mb-4 text-sm max-sm:col-span-2 max-sm:flex max-sm:gap-2">
            <span className="mb-1.5 block font-medium text-slate-600">{text('leave_days')}</span>
            <strong data-testid="req-leave-days" className="font-semibold sm:block sm:py-2">
              {days ?? '—'}
            </strong>
          </p>
        </div>
      )}
      <FieldLabel label={text('req_title')}>
        <input {...bind('title')} required maxLength={200} data-testid="req-title" />
      </FieldLabel>
      <FieldLabel label={text('details')}>
        <textarea {...bind('details')} rows={3} data-testid="req-details" />
      </FieldLabel>
      <FieldLabel label={text(type === 'advance' ? 'amount_sar' : 'amount')}>
        <AmountInput
          required={type === 'advance'}
          data-testid="req-amount"
          value={draft.amount}
          onText={amount => change({ amount })}
        />
      </FieldLabel>
    </Form>
  )
}
