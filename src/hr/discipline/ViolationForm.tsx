import { type ReactNode, useMemo, useState } from 'react'
import type { Employee, ScheduleItem, ViolationRecord } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import { PersonInput } from '../../foundation/records/PersonInput'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num, SAR, textOf } from '../../foundation/text/numbers'
import { allowancesTotal } from '../allowances'
import { CheckBadges } from './CheckBadges'
import {
  type CheckContext,
  isFine,
  type Limits,
  monthlyWageBase,
  penaltyChecks,
  penaltyOf,
  proposePenalty,
} from './penaltyRules'
import { disciplineText } from './texts'
import type { ViolationActions } from './violationActions'
import { useViolationsOf } from './violationPages'
import { CATEGORY_KEYS, itemTitle, newViolationRecord, TIERS, VIOLATION_CATEGORIES } from './violationRecords'

interface ViolationFormProps {
  open: boolean
  onClose: () => void
  employees: readonly Employee[]
  catalog: readonly ScheduleItem[]
  context: CheckContext & { settings: Limits; today: string }
  actor: string
  onSave: ViolationActions['record']
  /** Why nothing can be recorded yet. */
  instead?: ReactNode
}

/** Records a violation of one employee, with the penalty that the schedule proposes. */
export function ViolationForm({ open, onClose, instead, ...form }: ViolationFormProps) {
  const { lang } = useLanguage()
  return (
    <Modal open={open} wide title={disciplineText(lang, 'record_title')} onClose={onClose}>
      {instead || <FormFields {...form} />}
    </Modal>
  )
}

function FormFields({
  employees,
  catalog,
  context,
  actor,
  onSave,
}: Omit<ViolationFormProps, 'open' | 'onClose' | 'instead'>) {
  const { lang } = useLanguage()
  const { settings, today } = context
  const [employeeId, setEmployeeId] = useState('')
  const [itemId, setItemId] = useState('')
  const [date, setDate] = useState(today)
  const [discovered, setDiscovered] = useState('')
  /** Null until somebody types one. */
  const [typed, setTyped] = useState<string | null>(null)
  const [reason, setReason] = useState('')
  const [note, setNote] = useState('')

  const active = useMemo(() => employees.filter(one => one.active !== false), [employees])
  const employee = active.find(({ id }) => id === employeeId)
  const item = catalog.find(({ id }) => id === itemId)
  const history = useViolationsOf(employeeId)
  const proposal = useMemo(() => {
    if (!employee || !item || !date || !history) return null
    const monthlyWage = monthlyWageBase(employee, settings, allowancesTotal(employee))
    return proposePenalty({ item, employee, monthlyWage, history, date, settings })
  }, [employee, item, date, settings, history])
  // Another day can make it a warning, which costs nothing.
  const isTyped = typed !== null && isFine(proposal?.penalty_kind ?? null)
  const amount = isTyped ? num(typed) : (proposal?.suggested_amount ?? 0)
  const overridden = amount !== proposal?.suggested_amount

  function save() {
    if (!employee || !item || !proposal) return null
    const record = newViolationRecord({
      item,
      employee,
      date,
      discovered,
      by: actor,
      investigation_note: note,
      proposal: { ...proposal, amount, overridden },
    })
    return onSave({ ...record, ...(overridden && { override_reason: reason || null }) })
  }

  return (
    <Form
      id="nv"
      recordName={saved => (saved as ViolationRecord).employee_name ?? ''}
      onSave={save}
      saveLabel={disciplineText(lang, 'send')}
      incomplete={!proposal}
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={disciplineText(lang, 'employee')}>
          <PersonInput
            kind="employee"
            data-testid="nv-emp"
            required
            among={active}
            value={employeeId}
            onChoose={setEmployeeId}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={disciplineText(lang, 'violation')}>
          <select
            data-testid="nv-item"
            required
            value={itemId}
            onChange={({ target }) => {
              setItemId(target.value)
              setTyped(null)
            }}
            className={inputCls}
          >
            <option value="">—</option>
            {CATEGORY_KEYS.map(category => {
              const items = catalog.filter(one => one.category === category && one.active)
              return (
                items.length > 0 && (
                  <optgroup key={category} label={VIOLATION_CATEGORIES[category][lang]}>
                    {items.map(one => (
                      <option key={one.id} value={one.id}>
                        {ltr(one.code)} · {itemTitle(one, lang)}
                      </option>
                    ))}
                  </optgroup>
                )
              )
            })}
          </select>
        </FieldLabel>
        <FieldLabel label={disciplineText(lang, 'occurred_on')}>
          <DateInput data-testid="nv-date" required value={date} onChange={({ target }) => setDate(target.value)} />
        </FieldLabel>
        <FieldLabel label={disciplineText(lang, 'discovered_on')}>
          <DateInput
            data-testid="nv-discovered"
            value={discovered}
            onChange={({ target }) => setDiscovered(target.value)}
          />
        </FieldLabel>
      </div>
      {proposal && (
        <div data-testid="nv-proposal" className="rounded-xl border border-brand-line bg-brand-tint px-4 pt-3 text-sm">
          <p className="text-slate-700">
            {disciplineText(lang, 'occurrence')} {proposal.occurrence_no} · {TIERS[proposal.tier].label[lang]}
          </p>
          <p className="mt-1 mb-3 text-slate-900">
            {disciplineText(lang, 'proposed')}: <strong>{penaltyOf(proposal, lang)}</strong>
            {proposal.suggested_amount > 0 && (
              <>
                {' '}
                (<bdi>{SAR(proposal.suggested_amount)}</bdi> · {disciplineText(lang, 'daily_wage')}{' '}
                <bdi>{SAR(proposal.daily_wage)}</bdi>)
              </>
            )}
          </p>
          {proposal.plus_wage && <p className="mb-3 text-slate-700">{disciplineText(lang, 'plus_wage')}</p>}
          {isFine(proposal.penalty_kind) && (
            <div className="grid gap-x-4 sm:grid-cols-2">
              <FieldLabel label={disciplineText(lang, 'amount_edit')}>
                <AmountInput data-testid="nv-amount" value={typed ?? textOf(amount)} onText={setTyped} />
              </FieldLabel>
              {overridden && (
                <FieldLabel label={disciplineText(lang, 'change_reason')}>
                  <input
                    data-testid="nv-reason"
                    value={reason}
                    onChange={({ target }) => setReason(target.value)}
                    className={inputCls}
                  />
                </FieldLabel>
              )}
            </div>
          )}
          <FieldLabel label={disciplineText(lang, 'statement')}>
            <textarea
              data-testid="nv-inv"
              rows={2}
              value={note}
              onChange={({ target }) => setNote(target.value)}
              className={inputCls}
            />
          </FieldLabel>
          <div className="pb-3">
            <CheckBadges
              testId="nv-warnings"
              checks={penaltyChecks(
                {
                  ...proposal,
                  id: 'new',
                  employee_id: employeeId,
                  occurred_on: date,
                  amount,
                  overridden,
                  discovered_on: discovered || date,
                  investigation_note: note,
                },
                { ...context, violations: history ?? [] },
              )}
            />
          </div>
        </div>
      )}
    </Form>
  )
}
