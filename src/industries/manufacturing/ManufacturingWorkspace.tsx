/*
 * Hands the manufacturing sector's four screens to the shared workspace, each loaded through an
 * import of its own.
 */
import type { HubScreens } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { SectorWorkspace } from '../frame/SectorWorkspace'

/**
 * The second argument names the export to take, so renaming a screen means changing it here too.
 */
const MANUFACTURING_SCREENS: HubScreens<'manufacturing'> = {
  overview: lazyScreen(() => import('./ManufacturingOverview'), 'ManufacturingOverview'),
  orders: lazyScreen(() => import('./ProductionOrdersTab'), 'ProductionOrdersTab'),
  boms: lazyScreen(() => import('./BomTab'), 'BomTab'),
  centers: lazyScreen(() => import('./WorkCentresTab'), 'WorkCentresTab'),
}

export const ManufacturingWorkspace = () => <SectorWorkspace sector="manufacturing" screens={MANUFACTURING_SCREENS} />
