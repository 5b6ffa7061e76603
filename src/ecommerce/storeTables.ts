import { useKeptTable } from '../foundation/backend/sharedTables'
import { createTableSource } from '../foundation/backend/tableSource'
import { useWorkspace } from '../foundation/workspace'

export const storeTable = createTableSource('ecom_stores', { ascending: true })
export const metalPriceTable = createTableSource('ecom_metal_current')

/** Whether the company sells by the gram. */
export const useHasJewelry = (wanted = true): boolean =>
  useKeptTable(storeTable, wanted).rows.some(({ kind, status }) => kind === 'jewelry' && status !== 'archived')

/** Whoever may open the workspace reads all of it; to change something there it takes an approval as well. */
export const useCanEditStores = (): boolean => useWorkspace().access.approvals.length > 0
