/*
 * Loads the sums of sales and the debts of customers side by side, and shows the dashboard once
 * both are there.
 */
import { useFigures } from '../../foundation/backend/useFigures'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useWorkspace } from '../../foundation/workspace'
import { SalesDashboard } from './SalesDashboard'

export function SalesDashboardMount({ openTab }: Pick<HubScreenProps, 'openTab'>) {
  const { access, navigation } = useWorkspace()
  const sums = useFigures('sales_figures', {})
  const debts = useFigures('customer_debts', {})
  // Tested first, so figures at hand are shown whatever failed says.
  if (sums.figures && debts.figures) {
    return (
      <SalesDashboard
        sums={sums.figures}
        debts={debts.figures.rows}
        onTab={openTab}
        views={access.views}
        onGo={navigation.switchView}
      />
    )
  }
  // One failure is enough to stop waiting, even if the other request is still under way.
  if (!sums.failed && !debts.failed) return <ScreenLoading />
  // Asks for both again, whichever of them failed.
  const retry = () => {
    sums.retry()
    debts.retry()
  }
  return <NotLoaded id="sales-dashboard" onRetry={retry} />
}
