/*
 * Hands the rows of the shared inventory table to the procurement hub, without any write
 * operation.
 */
import { ProcurementHub } from '../../../inventory/ProcurementHub'
import { useSharedTable } from '../sharedTables'

export function ProcurementMount() {
  const { rows: items } = useSharedTable('inventory')
  return <ProcurementHub items={items} />
}
