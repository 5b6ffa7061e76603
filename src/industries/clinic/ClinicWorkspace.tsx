import type { HubScreens } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { SectorWorkspace } from '../frame/SectorWorkspace'

const CLINIC_SCREENS: HubScreens<'clinic'> = {
  overview: lazyScreen(() => import('./ClinicOverview'), 'ClinicOverviewTab'),
  appts: lazyScreen(() => import('./AppointmentsTab'), 'AppointmentsTab'),
  patients: lazyScreen(() => import('./ClinicRegisters'), 'PatientsTab'),
  doctors: lazyScreen(() => import('./ClinicRegisters'), 'DoctorsTab'),
  services: lazyScreen(() => import('./ClinicRegisters'), 'ServicesTab'),
}

/** Appointments, and the visits that come of them. */
export const ClinicWorkspace = () => <SectorWorkspace sector="clinic" screens={CLINIC_SCREENS} />
