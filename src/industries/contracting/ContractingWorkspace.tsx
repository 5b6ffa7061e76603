import type { HubScreens } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { SectorWorkspace } from '../frame/SectorWorkspace'

const CONTRACTING_SCREENS: HubScreens<'contracting'> = {
  overview: lazyScreen(() => import('./ContractingOverview'), 'ContractingOverviewTab'),
  boq: lazyScreen(() => import('./ContractTabs'), 'BoqTab'),
  certs: lazyScreen(() => import('./ContractTabs'), 'CertificatesTab'),
}

/** Contracts by measure: what was agreed, what was done of it, and what is still owed for it. */
export const ContractingWorkspace = () => <SectorWorkspace sector="contracting" screens={CONTRACTING_SCREENS} />
