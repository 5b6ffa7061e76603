import type { HubScreens } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { SectorWorkspace } from '../frame/SectorWorkspace'

const REAL_ESTATE_SCREENS: HubScreens<'realestate'> = {
  overview: lazyScreen(() => import('./RealEstateDashboard'), 'RealEstateDashboardTab'),
  props: lazyScreen(() => import('./PropertiesTab'), 'PropertiesTab'),
  renters: lazyScreen(() => import('./RentersTab'), 'RentersTab'),
  leases: lazyScreen(() => import('./LeasesTab'), 'LeasesTab'),
  collect: lazyScreen(() => import('./RentCollectionTab'), 'RentCollectionTab'),
}

/** What a landlord lets, to whom, and what of the rent is still to come. */
export const RealEstateWorkspace = () => <SectorWorkspace sector="realestate" screens={REAL_ESTATE_SCREENS} />
