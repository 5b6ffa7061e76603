/*
 * Offers the steps open to a campaign from its present status and carries out the chosen one in a
 * dialog. The status table names the steps, and picking one opens a form that builds the changes,
 * has the campaign rules check them and hands them to the parent for saving. A reason is asked for
 * when cancelling, an amount when approving.
 */
import { useState } from 'react'
import type { MarketingCampaign } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { useLanguage } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import { marketingText } from '../texts'
import { campaignMoveRefusal } from './campaignRules'
import { CAMPAIGN_STATUSES, CAMPAIGN_STEPS, type CampaignStatus } from './campaignStatuses'

/** Administrators alone approve a budget. */
const isApproval = (from: CampaignStatus, to: CampaignStatus): boolean => from === 'approval' && to === 'scheduled'

interface CampaignMovesProps {
  campaign: MarketingCampaign
  /**
   * Resolves to true once the change is saved; the success message depends on it.
   */
  onMove: (changes: Partial<MarketingCampaign>) => Promise<boolean>
}

/** The steps that a campaign can take from where it stands. */
export function CampaignMoves({ campaign, onMove }: CampaignMovesProps) {
  const { lang } = useLanguage()
  const { isAdmin } = useWorkspace()
  // Undefined means that no dialog is open. Closing unmounts the form, so an amount typed and
  // abandoned is gone the next time.
  const [to, setTo] = useState<CampaignStatus>()
  const { status: from } = campaign
  // A status with no next steps gives undefined here, and the row stays empty. For anyone but an
  // administrator the step from approval to scheduled is left out, while the other steps remain.
  const steps = CAMPAIGN_STATUSES[from].next?.filter(status => isAdmin || !isApproval(from, status))
  const close = () => setTo(undefined)
  return (
    <div data-testid="mk-moves" className="flex flex-wrap gap-2">
      {steps?.map(status => (
        <button
          key={status}
          type="button"
          data-testid={`mk-move-${status}`}
          onClick={() => setTo(status)}
          className={`${secondaryBtnCls} ${compactBtnCls} ${status === 'cancelled' ? 'text-rose-700!' : ''}`}
        >
          {CAMPAIGN_STEPS[status][lang]}
        </button>
      ))}
      {to && (
        <Modal open title={CAMPAIGN_STEPS[to][lang]} onClose={close}>
          <MoveForm campaign={campaign} to={to} onMove={onMove} onClose={close} />
        </Modal>
      )}
    </div>
  )
}

interface MoveFormProps extends CampaignMovesProps {
  to: CampaignStatus
  onClose: () => void
}

function MoveForm({ campaign, to, onMove, onClose }: MoveFormProps) {
  const { lang } = useLanguage()
  const { status, budget, approved_budget } = campaign
  const approves = isApproval(status, to)
  // Starts from an earlier approval and otherwise from the requested budget. An approved amount of
  // 0 counts as an approval, since ?? passes over null and undefined alone.
  const [approved, setApproved] = useState(textOf(approved_budget ?? budget))

  // Built afresh for both the check and the save, so the two see the same values. With a request
  // of 5000 and no approval yet, typing 4000 gives approved_budget 4000, and clearing the field
  // leaves it null.
  const changes = (reason: string): Partial<MarketingCampaign> => ({
    status: to,
    ...(to === 'cancelled' && { cancel_reason: reason }),
    // What was approved before stands, unless somebody says otherwise.
    ...(approves && { approved_budget: approved === '' ? approved_budget : num(approved) }),
  })
  const refusalOf = (reason: string) => {
    // The rules must judge the move from where the campaign stands now. As changes already carries
    // the target status, the present one is put back after it; in the other order the campaign
    // would seem to have arrived already.
    const refusal = campaignMoveRefusal({ ...campaign, ...changes(reason), status }, to)
    // The form asks for the reason itself.
    return refusal && refusal !== 'cancel_reason_required' ? marketingText(lang, `marketing:${refusal}`) : undefined
  }

  // The result goes back to the form as well, and the message appears on success alone.
  async function move(reason: string) {
    const moved = await onMove(changes(reason))
    if (moved) showToast(marketingText(lang, 'moved'), 'success')
    return moved
  }
  return (
    <DecisionForm
      id="mk-move"
      decisions={[
        {
          key: 'go',
          label: marketingText(lang, 'confirm'),
          danger: to === 'cancelled',
          reason: to === 'cancelled' ? 'needed' : 'none',
        },
      ]}
      reasonLabel={marketingText(lang, 'cancel_reason')}
      fault={refusalOf}
      onDecide={move}
      onClose={onClose}
    >
      {approves && (
        <FieldLabel label={marketingText(lang, 'approved_budget')} hint={marketingText(lang, 'approve_note')}>
          <AmountInput data-testid="mk-move-approved" value={approved} onText={setApproved} />
        </FieldLabel>
      )}
    </DecisionForm>
  )
}
