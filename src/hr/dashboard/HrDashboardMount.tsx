/*
 * Loads the figures for the human resources dashboard and chooses between the dashboard, a retry
 * notice and a loading screen.
 */
import { useFigures } from '../../foundation/backend/useFigures'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useWorkspace } from '../../foundation/workspace'
import { HrDashboard } from './HrDashboard'

export function HrDashboardMount({ openTab }: HubScreenProps) {
  const { navigation } = useWorkspace()
  const { figures, failed, retry } = useFigures('hr_dashboard', {})
  // Checked before failed, so figures that are at hand stay on screen even if failed is set as
  // well.
  if (figures) return <HrDashboard figures={figures} onTab={openTab} onGo={navigation.goTab} />
  return failed ? <NotLoaded id="hr-dashboard" onRetry={retry} /> : <ScreenLoading />
}
