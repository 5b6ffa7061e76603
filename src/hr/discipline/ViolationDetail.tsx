import { Printer } from 'lucide-react'
import { useRef, useState } from 'react'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { CheckBadges } from './CheckBadges'
import { type CheckContext, isFine, penaltyChecks, penaltyOf } from './penaltyRules'
import { disciplineText } from './texts'
import type { ViolationActions, ViolationPatch } from './violationActions'
import { useViolationsOf } from './violationPages'
import { canDecideViolation, isOwnViolation, type Names, type Viewer } from './violationRecords'

interface ViolationDetailProps extends Names {
  record: ViolationRecord | null | undefined
  onClose: () => void
  context: CheckContext
  viewer: Viewer
  onSave: ViolationActions['save']
  onDecide: ViolationActions['decide']
  onPrint: (record: ViolationRecord) => void
}

/** One violation with all that the law wants written down about it. */
export function ViolationDetail({ record, onClose, nameOf, ...props }: ViolationDetailProps) {
  if (!record) return null
  return (
    <Modal
      open
      wide
      onClose={onClose}
      title={
        <>
          <bdi>{nameOf(record.employee_id) || record.employee_name}</bdi> — <bdi>{record.code}</bdi>
        </>
      }
    >
      <DetailForm key={record.id} {...props} record={record} />
    </Modal>
  )
}

const NOTES = ['override_reason', 'investigation_on', 'notified_on', 'investigation_note', 'employee_reply'] as const

interface DetailFormProps extends Omit<ViolationDetailProps, 'record' | 'nameOf' | 'onClose'> {
  record: ViolationRecord
}

function DetailForm({ record, context, viewer, titleOf, onSave, onDecide, onPrint }: DetailFormProps) {
  const { lang } = useLanguage()
  const [amount, setAmount] = useState(textOf(record.amount))
  const [notes, setNotes] = useState(() => Object.fromEntries(NOTES.map(key => [key, record[key] ?? ''])))
  const approves = useRef(false)
  const own = useViolationsOf(record.employee_id)

  const isPending = record.status === 'pending'
  const edited = {
    ...record,
    ...notes,
    amount: num(amount),
    overridden: record.overridden || num(amount) !== num(record.suggested_amount),
  }
  const checks = penaltyChecks(edited, { ...context, violations: own ?? context.violations })

  async function save() {
    // Only what changed, so that nothing is undone that a colleague wrote meanwhile.
    const changed = NOTES.filter(key => notes[key] !== (record[key] ?? '')).map(key => [key, notes[key] || null])
    const patch: ViolationPatch = Object.fromEntries(changed)
    if (num(amount) !== num(record.amount)) patch.amount = num(amount)
    if (!approves.current) {
      const saved = await onSave(record, patch)
      if (saved) tellSaved(titleOf(record))
      return saved
    }
    if (checks.blockers.length > 0 && !window.confirm(disciplineText(lang, 'ask_blocked'))) return false
    return onDecide([record], { ...patch, status: 'approved' })
  }

  const text = (key: (typeof NOTES)[number]) => ({
    value: notes[key],
    onChange: ({ target }: { target: { value: string } }) => setNotes({ ...notes, [key]: target.value }),
  })
  return (
    <Form
      id="vd"
      recordName={null}
      onSubmitCapture={({ nativeEvent }) => {
        const button = nativeEvent instanceof SubmitEvent ? nativeEvent.submitter : null
        approves.current = button?.getAttribute('value') === 'approve'
      }}
      onSave={save}
      alsoSends={
        isPending &&
        canDecideViolation(record, viewer) && (
          <button type="submit" value="approve" data-testid="vd-approve" className={secondaryBtnCls}>
            {disciplineText(lang, 'approve')}
          </button>
        )
      }
      foot={
        <button type="button" data-testid="vd-print" onClick={() => onPrint(record)} className={secondaryBtnCls}>
          <Printer aria-hidden className="size-4" />
          {disciplineText(lang, 'print_notice')}
        </button>
      }
    >
      <p className="mb-3 text-slate-700 text-sm leading-6">
        {titleOf(record)} ·{' '}
        <bdi dir="ltr">
          {record.occurred_on} · #{record.occurrence_no}
        </bdi>{' '}
        · <strong>{penaltyOf(record, lang)}</strong>
      </p>
      {/* Of his own violation nobody writes more than his reply. */}
      <fieldset disabled={isOwnViolation(record, viewer)} className="grid gap-x-4 sm:grid-cols-2">
        {isFine(record.penalty_kind) && (
          <>
            <FieldLabel label={disciplineText(lang, 'amount')}>
              <AmountInput data-testid="vd-amount" disabled={!isPending} value={amount} onText={setAmount} />
            </FieldLabel>
            <FieldLabel label={disciplineText(lang, 'amount_reason')}>
              <input data-testid="vd-reason" disabled={!isPending} {...text('override_reason')} className={inputCls} />
            </FieldLabel>
          </>
        )}
        <FieldLabel label={disciplineText(lang, 'investigated_on')}>
          <DateInput {...text('investigation_on')} />
        </FieldLabel>
        <FieldLabel label={disciplineText(lang, 'notified_on')}>
          <DateInput {...text('notified_on')} />
        </FieldLabel>
        <FieldLabel label={disciplineText(lang, 'investigation')} className="sm:col-span-2">
          <textarea data-testid="vd-inv" rows={3} {...text('investigation_note')} className={inputCls} />
        </FieldLabel>
      </fieldset>
      <FieldLabel label={disciplineText(lang, 'reply')}>
        <textarea data-testid="vd-reply" rows={2} {...text('employee_reply')} className={inputCls} />
      </FieldLabel>
      <CheckBadges checks={checks} testId="vd-checks" />
    </Form>
  )
}
