import { useSharedTable } from '../foundation/backend/sharedTables'
import { LotsPanel } from './LotsPanel'

export const LotsMount = () => <LotsPanel items={useSharedTable('inventory').rows} />
