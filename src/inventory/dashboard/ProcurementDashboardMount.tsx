import { useFigures } from '../../foundation/backend/useFigures'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useWorkspace } from '../../foundation/workspace'
import { ProcurementDashboard } from './ProcurementDashboard'

export function ProcurementDashboardMount({ openTab }: Pick<HubScreenProps, 'openTab'>) {
  const { access, navigation } = useWorkspace()
  const sums = useFigures('procurement_figures', {})
  const payables = useFigures('payables', {})
  if (sums.figures && payables.figures) {
    return (
      <ProcurementDashboard
        sums={sums.figures}
        payables={payables.figures}
        onTab={openTab}
        onGo={access.views.includes('purchases') ? navigation.switchView : undefined}
      />
    )
  }
  if (!sums.failed && !payables.failed) return <ScreenLoading />
  const retry = () => {
    sums.retry()
    payables.retry()
  }
  return <NotLoaded id="proc-dashboard" onRetry={retry} />
}
