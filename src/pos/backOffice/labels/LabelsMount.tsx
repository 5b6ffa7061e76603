import { useCompanySettings } from '../../../foundation/backend/sharedTables'
import { useWorkspace } from '../../../foundation/workspace'
import { BarcodeLabelPanel } from './BarcodeLabelPanel'

export function LabelsMount() {
  const { actorName } = useWorkspace()
  return <BarcodeLabelPanel actor={actorName} settings={useCompanySettings()} />
}
