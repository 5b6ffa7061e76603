import type { HubScreens } from '../../foundation/kit/hub'
import { SectorWorkspace } from '../frame/SectorWorkspace'

export const RESTAURANT_SCREENS: HubScreens<'restaurant'> = {}

export const RestaurantWorkspace = () => <SectorWorkspace sector="restaurant" screens={RESTAURANT_SCREENS} />
