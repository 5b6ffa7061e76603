import { useSharedTable } from '../foundation/backend/sharedTables'
import { SerialsPanel } from './SerialsPanel'

export const SerialsMount = () => <SerialsPanel items={useSharedTable('inventory').rows} />
