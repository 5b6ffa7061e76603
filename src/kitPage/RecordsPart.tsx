/*
 * Renders status badges, validity badges, step trails, a person picker and a decision form on
 * fixed sample data. One table of leave statuses feeds the badges and settles whether the form
 * appears. Deciding sets the local status, which changes the badge above the form and takes the
 * form away. The status and the chosen person live in component state, so mounting the part again
 * starts from an undecided request.
 */
import { useState } from 'react'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { cardCls } from '../foundation/kit/theme'
import { DecisionForm } from '../foundation/records/DecisionForm'
import { PersonInput } from '../foundation/records/PersonInput'
import { StepTrail, type TrailStep } from '../foundation/records/StepTrail'
import { canMove, StatusBadge, type StatusTable } from '../foundation/records/statuses'
import { ValidityBadge } from '../foundation/records/validity'
import { useLanguage } from '../foundation/text/language'
import { Sample } from './Sample'
import { sampleEmployees } from './samples'
import { useSay } from './useSay'

type LeaveStatus = 'requested' | 'approved' | 'rejected'

/**
 * `next` lists the statuses a record may move to. Approved and rejected have none, so a decision
 * here is final and the form that depends on `canMove` doesn't come back.
 */
const LEAVE_STATUSES: StatusTable<LeaveStatus> = {
  requested: { ar: 'بانتظار القرار', en: 'Awaiting a decision', tone: 'info', next: ['approved', 'rejected'] },
  approved: { ar: 'موافق عليه', en: 'Approved', tone: 'good', next: [] },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk', next: [] },
}

/**
 * Stands for today in the validity samples, so the badges don't change with the clock. With
 * `soonDays` at 30, the dates below lie 365, 20, 2 and 0 days ahead and 5 days back.
 */
const DAY = '2026-06-15'

/** What records of all modules have in common: their status, its decision and steps, and how long they are valid. */
export function RecordsPart() {
  const { lang } = useLanguage()
  const say = useSay()
  const [employee, setEmployee] = useState('')
  const [status, setStatus] = useState<LeaveStatus>('requested')

  const names = [
    say('رئيس القسم', 'Head of department'),
    say('الموارد البشرية', 'Human resources'),
    say('المالك', 'Owner'),
  ]
  // Pairs each state with the name at the same position, so a call may pass at most as many states
  // as there are names. The position also serves as the key, which is unique within one trail
  // only.
  const steps = (...states: TrailStep['state'][]): TrailStep[] =>
    states.map((state, at) => ({ key: String(at), name: names[at], state }))
  // Matched to steps by index: the third step gets `undefined`, which shows a trail where one step
  // has no note.
  const notes = [say('سارة الحربي · 14 يونيو', 'Sara Al-Harbi · 14 June'), say('منذ أمس', 'Since yesterday')]

  return (
    <>
      <Sample ar="حالات السجل" en="Statuses of a record">
        <div className="flex flex-wrap gap-2">
          {(['requested', 'approved', 'rejected'] as const).map(one => (
            <StatusBadge key={one} of={LEAVE_STATUSES} status={one} />
          ))}
        </div>
      </Sample>
      <Sample ar="الصلاحية" en="Validity">
        <div className="flex flex-wrap gap-2">
          {['2027-06-15', '2026-07-05', '2026-06-17', DAY, '2026-06-10'].map(until => (
            <ValidityBadge key={until} until={until} soonDays={30} today={DAY} />
          ))}
        </div>
      </Sample>
      <Sample ar="مسار الطلب" en="Steps of a request">
        <div className={`${cardCls} grid gap-6 p-4`}>
          <StepTrail steps={steps('done', 'current', 'todo')} />
          <StepTrail steps={steps('done', 'current', 'todo').map((step, at) => ({ ...step, notes: notes[at] }))} />
          <StepTrail steps={steps('done', 'rejected', 'todo')} />
        </div>
      </Sample>
      <Sample ar="شخص يُعثر عليه بالكتابة" en="Person found by typing">
        <FieldLabel label={say('الموظف', 'Employee')} className="max-w-xl">
          <PersonInput
            kind="employee"
            data-testid="kit-person"
            among={sampleEmployees}
            value={employee}
            onChoose={setEmployee}
          />
        </FieldLabel>
      </Sample>
      <Sample ar="قرار بسببه" en="Decision with its reason">
        <div className={`${cardCls} max-w-xl p-4`}>
          <p className="mb-4">
            <StatusBadge of={LEAVE_STATUSES} status={status} />
          </p>
          {canMove(LEAVE_STATUSES, status, 'approved') && (
            <DecisionForm
              id="kit-decision"
              decisions={[
                { key: 'approved', label: say('موافقة', 'Approve'), reason: 'welcome' },
                { key: 'rejected', label: say('رفض', 'Reject'), danger: true },
              ]}
              reasonHint={say('يلزم السبب عند الرفض', 'A rejection needs one')}
              recordName={LEAVE_STATUSES[status][lang]}
              onDecide={(_, decision) => setStatus(decision)}
            />
          )}
        </div>
      </Sample>
    </>
  )
}
