import type { HubScreens } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { SectorWorkspace } from '../frame/SectorWorkspace'

const RESTAURANT_SCREENS: HubScreens<'restaurant'> = {
  overview: lazyScreen(() => import('./RestaurantOverview'), 'RestaurantOverview'),
  orders: lazyScreen(() => import('./RestaurantOrdersPanel'), 'RestaurantOrdersPanel'),
  menu: lazyScreen(() => import('./RestaurantMenuPanel'), 'RestaurantMenuPanel'),
  tables: lazyScreen(() => import('./RestaurantTablesPanel'), 'RestaurantTablesPanel'),
}

export const RestaurantWorkspace = () => <SectorWorkspace sector="restaurant" screens={RESTAURANT_SCREENS} />
