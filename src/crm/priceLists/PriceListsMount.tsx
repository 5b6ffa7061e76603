/*
 * Connects the price lists tab to stored data: the shared tables of price lists and customers, the
 * inventory, and the rights of the user. Reads flow down as rows with their loading state, and a
 * save, deletion or assignment goes back as a call on the table it concerns.
 */
import { changedFields } from '../../foundation/backend/changedFields'
import type { PriceList } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState } from '../../foundation/backend/useTenantTable'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../../inventory/useItems'
import type { PriceListValues } from './PriceListForm'
import { PriceListsTab } from './PriceListsTab'

export function PriceListsMount() {
  const { access } = useWorkspace()
  // Only a plain false turns the tab off; any other value counts as ready.
  const planReady = useStore(tenantContext, ({ plan }) => plan !== false)
  const lists = useSharedTable('price_lists')
  const customers = useSharedTable('customers')
  const inventory = useItems()

  function save(list: PriceList | undefined, values: PriceListValues) {
    if (!list) return lists.insertRow(values)
    // Whoever only renames a list leaves its prices to whoever changes them meanwhile.
    const samePrices = JSON.stringify(values.items) === JSON.stringify(list.items)
    // Handing over the list's own `items` array lets `changedFields` compare it with itself. The
    // texts above are equal only with the same lines in the same order.
    return lists.updateRow(list.id, changedFields(list, samePrices ? { ...values, items: list.items } : values))
  }

  // Assigning writes `price_list_id` alone, on the customer and not on the list.
  return (
    <PriceListsTab
      lists={lists.rows}
      {...listState(lists)}
      customers={customers.rows}
      firstCustomers={customers.early}
      customersLoading={customers.loading}
      onRetryCustomers={listState(customers).onRetry}
      inventory={inventory}
      planReady={planReady}
      canEdit={access.approvals.includes('finance')}
      onSaveList={save}
      onDeleteList={({ id }) => lists.deleteRow(id)}
      onAssign={({ id }, price_list_id) => customers.updateRow(id, { price_list_id })}
    />
  )
}
