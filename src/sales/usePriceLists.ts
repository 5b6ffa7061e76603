import { useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { unreadOf } from '../foundation/backend/useTenantTable'
import { useStore } from '../foundation/store'

/** What customers pay by their price lists. As long as these are unread, everybody would pay the common price. */
export function usePriceLists() {
  const exists = useStore(tenantContext, ({ plan }) => plan)
  const lists = useSharedTable('price_lists')
  return { priceLists: lists.rows, unread: unreadOf({ ...lists, exists }) }
}
