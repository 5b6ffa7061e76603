import { BoqPanel } from './BoqPanel'
import { CertificatesPanel } from './CertificatesPanel'
import { ProjectContract } from './ProjectContract'

export const BoqTab = () => <ProjectContract Panel={BoqPanel} />

export const CertificatesTab = () => <ProjectContract Panel={CertificatesPanel} />
