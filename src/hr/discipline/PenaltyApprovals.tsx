/*
 * Shows the pending penalties that the viewer may decide, put together in cards that can be
 * approved or rejected whole or row by row. The list is narrowed to the viewer's own decisions,
 * then grouped by the chosen mode, and each group gets a card. Approval runs straight from the
 * card, with a question first if a record is blocked. Rejection takes a detour: the card hands its
 * records up, which opens one shared dialog for the reason, and the decision is sent from there.
 * Both end in the same `onDecide`.
 */
import { Check, FileText, X } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { StepButton } from '../../foundation/forms/StepButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { Segments } from '../../foundation/kit/Segments'
import { cardCls, compactBtnCls, iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useGrowing } from '../../foundation/lists/pages/useGrowing'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import { CheckBadges } from './CheckBadges'
import { type CheckContext, penaltyBlockers, penaltyChecks, penaltyOf } from './penaltyRules'
import { disciplineText } from './texts'
import type { ViolationActions } from './violationActions'
import {
  canDecideViolation,
  type Grouping,
  groupApprovable,
  groupPendingPenalties,
  type Names,
  type PenaltyGroup,
  TIERS,
  type Viewer,
} from './violationRecords'

/**
 * The order of the buttons; a key also forms its label, `mode_<key>`.
 */
const GROUPINGS: Grouping[] = ['smart', 'employee', 'type']

interface PenaltyApprovalsProps extends Names {
  pending: readonly ViolationRecord[]
  context: CheckContext
  viewer: Viewer
  onDecide: ViolationActions['decide']
  onOpen: (record: ViolationRecord) => void
}

/** Penalties that wait for the viewer, so put together that the ordinary ones are decided at once. */
export function PenaltyApprovals(props: PenaltyApprovalsProps) {
  const { pending, viewer, nameOf, titleOf, onDecide } = props
  const { lang } = useLanguage()
  const [mode, setMode] = useState<Grouping>('smart')
  // The records waiting for a reason. The list doubles as the dialog's open flag, so emptying it
  // closes the dialog, and one row or a whole group can be rejected by the same path.
  const [rejected, setRejected] = useState<readonly ViolationRecord[]>([])

  // Records the viewer may not decide are left out before grouping, so a group's count, total and
  // "approve all" cover nothing beyond the viewer's reach.
  const own = useMemo(() => pending.filter(record => canDecideViolation(record, viewer)), [pending, viewer])
  const groups = useMemo(() => groupPendingPenalties(own, mode, { nameOf, titleOf }), [own, mode, nameOf, titleOf])
  // Says how many are waiting for somebody else: with 12 pending and 9 of them the viewer's, the
  // line reports 3. Without it an empty inbox would look as if nothing were pending at all.
  const others = pending.length - own.length
  // Starts with 30 groups. The empty block after the list carries the ref that asks for more when
  // it scrolls into view, and it is rendered only while groups remain.
  const [shown, showMoreWhenSeen] = useGrowing(30)

  return (
    <div data-testid="disc-inbox" className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-3">
        <Segments
          label={disciplineText(lang, 'grouping')}
          testId="disc-mode"
          options={GROUPINGS.map(key => ({ key, label: disciplineText(lang, `mode_${key}`) }))}
          selected={mode}
          onSelect={setMode}
        />
        {others > 0 && (
          <span data-testid="disc-others" className="text-slate-600 text-sm">
            {fillTemplate(disciplineText(lang, 'others'), { n: formatInt(others) })}
          </span>
        )}
      </div>
      {groups.length === 0 && <EmptyCard testId="disc-empty" text={disciplineText(lang, 'inbox_empty')} />}
      {groups.slice(0, shown).map(group => (
        <GroupCard key={group.key} {...props} group={group} onReject={setRejected} />
      ))}
      {groups.length > shown && <div ref={showMoreWhenSeen} className="h-24" />}
      <Modal open={rejected.length > 0} title={disciplineText(lang, 'reject_title')} onClose={() => setRejected([])}>
        <RejectForm
          count={rejected.length}
          onReject={decision_note => onDecide(rejected, { status: 'rejected', decision_note })}
        />
      </Modal>
    </div>
  )
}

/**
 * The reason is kept here rather than in the parent, so typing does not render the cards again.
 * The promise from `onReject` is returned to the form, which can tell from its boolean whether the
 * decision was saved.
 */
function RejectForm({ count, onReject }: { count: number; onReject: (reason: string) => Promise<boolean> }) {
  const { lang } = useLanguage()
  const [reason, setReason] = useState('')
  return (
    <Form
      id="disc-reject"
      recordName={null}
      danger
      onSave={() => onReject(reason)}
      saveLabel={disciplineText(lang, 'reject_confirm')}
      saveTestId="disc-reject-confirm"
    >
      <FieldLabel label={fillCounts(disciplineText(lang, 'reject_count'), { n: formatInt(count) })}>
        <input
          data-testid="disc-reject-reason"
          value={reason}
          onChange={({ target }) => setReason(target.value)}
          className={inputCls}
        />
      </FieldLabel>
    </Form>
  )
}

/**
 * The pending list and the viewer are dropped because a card works from its group alone, which has
 * already been narrowed to what the viewer may decide.
 */
interface GroupCardProps extends Omit<PenaltyApprovalsProps, 'pending' | 'viewer'> {
  group: PenaltyGroup
  onReject: (records: readonly ViolationRecord[]) => void
}

function GroupCard({ group, context, nameOf, titleOf, onDecide, onOpen, onReject }: GroupCardProps) {
  const { lang } = useLanguage()
  // Shared by the buttons of the card, so that a second decision cannot be started from it while
  // an approval is being saved. Other cards stay usable.
  const [deciding, setDeciding] = useState(false)
  const [shown, showMoreWhenSeen] = useGrowing(50)
  const { key, labels, records, total } = group
  // Gates the "approve all" button only. A row's own approve button stays enabled in a group that
  // fails this, so its records can still be decided one at a time.
  const approvable = useMemo(() => groupApprovable(group, context), [group, context])

  // Serves one row and the whole group alike, as both pass a list.
  async function approve(approved: readonly ViolationRecord[]) {
    // Blockers ask for confirmation, warnings do not. One blocked record is enough, and the
    // question covers the whole list: with 1 blocked among 5 it is asked once, and a yes approves
    // all 5.
    const isBlocked = approved.some(record => penaltyBlockers(record, context).length > 0)
    if (isBlocked && !window.confirm(disciplineText(lang, 'ask_blocked'))) return
    // Set after the question, so that answering no leaves the buttons enabled.
    setDeciding(true)
    await onDecide(approved, { status: 'approved' })
    setDeciding(false)
  }

  // Builds the icon buttons of a row. The icon is hidden from screen readers, so `text` has to
  // carry the button's name; `name` and `id` make the test id, as in `disc-approve-<id>`.
  const sign = (name: string, id: string, text: string, Icon: typeof Check, look: string, run: () => void) => (
    <StepButton testId={`disc-${name}-${id}`} name={text} disabled={deciding} onStep={run} look={iconBtnCls}>
      <Icon aria-hidden className={`size-4.5 ${look}`} />
    </StepButton>
  )
  // The group buttons act on `records`, not on the rows drawn so far: in a group of 80 with 50
  // shown, "approve all" decides 80, which is why the header gives the full count and total. A
  // disabled "approve all" explains itself through its title. In a row, the name stored on the
  // record is used when the employee is not found, a missing tier is labelled as a fine, and the
  // amount is left out unless it is above zero.
  return (
    <AboutRecord>
      <section data-testid={`disc-group-${key}`} className={cardCls}>
        <header className="flex flex-wrap items-center gap-x-3 gap-y-1.5 border-slate-100 border-b px-3.5 py-2">
          <h2 className="min-w-0 font-semibold text-slate-900 text-sm">
            <RecordName>{labels[lang]}</RecordName>
          </h2>
          <span className="me-auto text-slate-600 text-sm">
            {formatInt(records.length)} · <bdi>{SAR(total)}</bdi>
          </span>
          <StepButton
            testId={`disc-approve-all-${key}`}
            disabled={!approvable || deciding}
            title={approvable ? undefined : disciplineText(lang, 'needs_review')}
            onStep={() => approve(records)}
            look={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {disciplineText(lang, 'approve_all')}
          </StepButton>
          <StepButton
            testId={`disc-reject-all-${key}`}
            disabled={deciding}
            onStep={() => onReject(records)}
            look={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {disciplineText(lang, 'reject_all')}
          </StepButton>
        </header>
        <ul className="divide-y divide-slate-100">
          {records.slice(0, shown).map(record => (
            <AboutRecord key={record.id}>
              <li
                data-testid={`disc-row-${record.id}`}
                className="grid grid-cols-[1fr_auto] items-center gap-x-3 gap-y-1 px-3.5 py-2 text-sm md:grid-cols-[11rem_1fr_14rem_auto]"
              >
                <span className="font-medium text-slate-900">
                  <RecordName>
                    <bdi>{nameOf(record.employee_id) || record.employee_name}</bdi>
                  </RecordName>
                </span>
                <div className="min-w-0 max-md:order-1 max-md:col-span-2">
                  <p className="text-slate-800">{titleOf(record)}</p>
                  <span className="flex flex-wrap items-center gap-2 text-slate-600 text-xs">
                    <bdi dir="ltr">
                      {record.occurred_on} · #{record.occurrence_no}
                    </bdi>
                    <CheckBadges checks={penaltyChecks(record, context)} />
                  </span>
                </div>
                <div className="max-md:order-2 max-md:col-span-2">
                  <span className="block text-slate-600 text-xs">
                    {TIERS[record.tier ?? 'fine'].label[lang]} · {penaltyOf(record, lang)}
                  </span>
                  {num(record.amount) > 0 && <bdi className="font-semibold text-slate-900">{SAR(record.amount)}</bdi>}
                </div>
                <span className="inline-flex">
                  {sign('open', record.id, disciplineText(lang, 'details'), FileText, '', () => onOpen(record))}
                  {sign('approve', record.id, disciplineText(lang, 'approve'), Check, 'text-emerald-700', () =>
                    approve([record]),
                  )}
                  {sign('reject', record.id, disciplineText(lang, 'reject'), X, 'text-rose-700', () =>
                    onReject([record]),
                  )}
                </span>
              </li>
            </AboutRecord>
          ))}
          {records.length > shown && <li ref={showMoreWhenSeen} className="h-24" />}
        </ul>
      </section>
    </AboutRecord>
  )
}
