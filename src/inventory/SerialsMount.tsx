import { useSharedTable } from '../foundation/backend/sharedTables'
import { useWorkspace } from '../foundation/workspace'
import { SerialsPanel } from './SerialsPanel'

export const SerialsMount = () => (
  <SerialsPanel items={useSharedTable('inventory').rows} user={useWorkspace().actorName} />
)
