/*
 * Gives a screen an approve and a reject function for a departmental request. Each picks the
 * department's step or the final one by what the request awaits, and passes the pending decision
 * to one shared helper. That helper toasts the stage that was reached and hands the decided
 * request on to the caller.
 */
import type { HrRequest } from '../../foundation/backend/schema'
import { hrRequestStage } from '../../foundation/collaboration/hrRequests'
import type { FollowedRequest } from '../../foundation/collaboration/jsonColumns'
import { showToast } from '../../foundation/kit/notices/toasts'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { useWorkspace } from '../../foundation/workspace'
import { approveRequestByDept, approveRequestFinal, rejectRequestByDept, rejectRequestFinal } from '../internalRequests'

/** Takes the step of a departmental request that waits for whoever works now. Null when nothing came of it. */
export function useRequestDecisions() {
  const { actorName } = useWorkspace()
  const { t } = useLanguage()

  async function tell(decision: Promise<HrRequest | null>) {
    // A decision that rejects throws here, so no toast appears and the error goes on to the
    // caller.
    const decided = await decision
    if (decided) {
      const what = [typeLabel(t, decided.type), apart(decided.requested_by_name ?? '')].join(' · ')
      // The stage comes from the row that was returned, not from the request the screen held, so
      // the toast names the state after the decision.
      showToast(`${t(`st_${hrRequestStage(decided.status)}`)}: ${what}`, 'success')
    }
    return decided
  }
  return {
    // Remarks go along only with the department's word.
    approve: (request: FollowedRequest, remarks: string) =>
      tell(
        request.awaits === 'final'
          ? approveRequestFinal(request, actorName)
          : approveRequestByDept(request, actorName, t, remarks),
      ),
    reject: (request: FollowedRequest, reason: string) =>
      tell((request.awaits === 'final' ? rejectRequestFinal : rejectRequestByDept)(request, actorName, reason)),
  }
}
