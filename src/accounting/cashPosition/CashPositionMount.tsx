import { useFigures } from '../../foundation/backend/useFigures'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { useWorkspace } from '../../foundation/workspace'
import { CashPositionDashboard } from './CashPositionDashboard'

export function CashPositionMount() {
  const { access, navigation } = useWorkspace()
  const { figures, failed, retry } = useFigures('cash_position', {})
  if (!figures) return failed ? <NotLoaded id="cash-position" onRetry={retry} /> : <ScreenLoading />
  return <CashPositionDashboard position={figures} goTo={navigation.goTo} allowedViews={access.views} />
}
