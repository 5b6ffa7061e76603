import { FileText, LayoutDashboard, Store, Truck } from 'lucide-react'
import { VIEW_ICONS } from '../../foundation/access/views'
import { type HubScreens, ModuleHub } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { branchText } from './texts'

const BRANCH_SCREENS: HubScreens<'branches'> = {
  dashboard: lazyScreen(() => import('./BranchDashboard'), 'BranchDashboard'),
  directory: lazyScreen(() => import('./BranchDirectory'), 'BranchDirectory'),
  staff: lazyScreen(() => import('./BranchStaff'), 'BranchStaff'),
  documents: lazyScreen(() => import('./BranchPapers'), 'BranchPapers'),
  obligations: lazyScreen(() => import('./BranchObligations'), 'BranchObligations'),
  vehicles: lazyScreen(() => import('./FleetVehicles'), 'FleetVehicles'),
  maintenance: lazyScreen(() => import('./FleetMaintenance'), 'FleetMaintenance'),
  permits: lazyScreen(() => import('./FleetPermits'), 'FleetPermits'),
  trips: lazyScreen(() => import('./FleetTrips'), 'FleetTrips'),
}

/** What a company runs by branch, beyond selling. */
export function BranchOperations() {
  const { lang } = useLanguage()
  return (
    <ModuleHub
      view="branches"
      testId="branches-workspace"
      icon={VIEW_ICONS.branches}
      title={branchText(lang, 'title')}
      subtitle={branchText(lang, 'subtitle')}
      groups={{
        mon: { label: branchText(lang, 'mon'), icon: LayoutDashboard },
        dir: { label: branchText(lang, 'dir'), icon: Store },
        ops: { label: branchText(lang, 'ops'), icon: FileText },
        fleet: { label: branchText(lang, 'fleet'), icon: Truck },
      }}
      screens={BRANCH_SCREENS}
    />
  )
}
