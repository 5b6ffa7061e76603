import type { HubScreens } from '../../foundation/kit/hub'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { SectorWorkspace } from '../frame/SectorWorkspace'

const RESTAURANT_SCREENS: HubScreens<'restaurant'> = {
  overview: lazyScreen(() => import('./RestaurantOverview'), 'RestaurantOverview'),
  orders: lazyScreen(() => import('./RestaurantOrdersPanel'), 'RestaurantOrdersPanel'),
  menu: lazyScreen(() => import('./RestaurantMenuPanel'), 'RestaurantMenuPanel'),
  tables: lazyScreen(() => import('./RestaurantTablesPanel'), 'RestaurantTablesPanel'),
}

export const RestaurantWorkspace = () => <SectorWorkspace sector="restaurant" screens={RESTAURANT_SCREENS} />
