import { useSharedTable } from '../foundation/backend/sharedTables'
import { useWorkspace } from '../foundation/workspace'
import { LotsPanel } from './LotsPanel'

export const LotsMount = () => <LotsPanel items={useSharedTable('inventory').rows} user={useWorkspace().actorName} />
