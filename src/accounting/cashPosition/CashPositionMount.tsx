import type { HrRequest } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { useWorkspace } from '../../foundation/workspace'
import { approveRequestFinal, rejectRequestFinal } from '../../requests/internalRequests'
import { CashPositionDashboard } from './CashPositionDashboard'

export function CashPositionMount() {
  const { access, actorName, isAdmin, navigation } = useWorkspace()
  const requests = useSharedTable('hr_requests')
  const { figures, failed, retry } = useFigures('cash_position', {})
  if (!figures) return failed ? <NotLoaded id="cash-position" onRetry={retry} /> : <ScreenLoading />

  /** An advance that was paid changes what there is. */
  const approve = async (request: HrRequest) => {
    if (await approveRequestFinal(request, actorName)) retry()
  }
  return (
    <CashPositionDashboard
      position={figures}
      pendingFinalRequests={isAdmin ? requests.rows.filter(({ status }) => status === 'dept_approved') : []}
      onFinalApprove={approve}
      onFinalReject={request => rejectRequestFinal(request)}
      goTo={navigation.goTo}
      allowedViews={access.views}
    />
  )
}
