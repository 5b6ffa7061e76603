import type { PostgrestSingleResponse } from '@supabase/supabase-js'
import type { CashboxMovement, InventoryItem } from './schema'
import { sharedTables } from './sharedTables'
import type { TableActions } from './tableSource'

interface PostedDocument {
  document: { tenant_id: string }
  movements: CashboxMovement[]
  items: InventoryItem[]
}

/**
 * What the server stored of a document, once its money and goods are shown; fails when it was refused. `documents` are
 * the tables where what stands in its way would be seen.
 */
export function takePosted<Posted extends PostedDocument>(
  { data, error }: PostgrestSingleResponse<Posted>,
  ...documents: Pick<TableActions<never>, 'refresh'>[]
): Posted {
  const { cashbox, inventory } = sharedTables
  if (error) {
    // What stands in the way has yet to be shown: the same document, stored without an answer, or somebody else's.
    if (/^(already_saved|credit_exceeds_invoice)/.test(error.message)) {
      for (const { refresh } of [...documents, cashbox.actions, inventory.actions]) refresh()
    }
    throw error
  }
  cashbox.actions.takeRows(data.movements)
  inventory.actions.takeRows(data.items)
  return data
}
