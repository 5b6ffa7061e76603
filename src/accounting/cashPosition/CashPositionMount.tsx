import { thenShow } from '../../foundation/backend/lostAnswers'
import type { HrRequest } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useWorkspace } from '../../foundation/workspace'
import { approveRequestFinal, rejectRequestFinal } from '../../requests/internalRequests'
import { CashPositionDashboard } from './CashPositionDashboard'

export function CashPositionMount() {
  const { access, actorName, isAdmin, navigation } = useWorkspace()
  const { figures, failed, retry } = useFigures('cash_position', {})
  if (!figures) return failed ? <NotLoaded id="cash-position" onRetry={retry} /> : <ScreenLoading />

  /** What was decided waits no longer, whoever did it, and an advance that was paid changes what there is. */
  const decide = (decision: (request: HrRequest) => Promise<unknown>) => (request: HrRequest) =>
    thenShow(decision(request), retry)
  return (
    <CashPositionDashboard
      position={figures}
      pendingFinalRequests={isAdmin ? figures.requests : []}
      onFinalApprove={decide(request => approveRequestFinal(request, actorName))}
      onFinalReject={decide(request => rejectRequestFinal(request, actorName))}
      goTo={navigation.goTo}
      allowedViews={access.views}
    />
  )
}
