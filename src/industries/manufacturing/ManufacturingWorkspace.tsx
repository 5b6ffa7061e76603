import type { HubScreens } from '../../foundation/kit/hub'
import { SectorWorkspace } from '../frame/SectorWorkspace'

export const MANUFACTURING_SCREENS: HubScreens<'manufacturing'> = {}

export const ManufacturingWorkspace = () => <SectorWorkspace sector="manufacturing" screens={MANUFACTURING_SCREENS} />
