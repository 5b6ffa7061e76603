import { useCallback, useMemo } from 'react'
import { useKeptTable, useSharedTable } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { PurchaseOrderBoard } from './PurchaseOrderBoard'
import { addPurchase, advanceOrder, billRegister, cancelOrder, saveOrder } from './purchaseSteps'

export function PurchaseOrdersMount() {
  const orders = useSharedTable('purchase_orders')
  const bills = useKeptTable(billRegister)
  const { rows: limits } = useOptionalTenantTable('approval_limits', { orderBy: 'dept', ascending: true })
  const { rows: suppliers } = useSharedTable('suppliers')
  const { rows: inventory } = useSharedTable('inventory')

  const billsKnown = !bills.loading && bills.connected
  const billedOrders = useMemo(
    () => (billsKnown ? new Set(bills.rows.map(({ po_number }) => po_number)) : null),
    [billsKnown, bills.rows],
  )
  // An order's bill isn't older than its year.
  const { holdFrom } = bills
  const showFrom = useCallback((date: string) => holdFrom(`${date.slice(0, 4)}-01-01`), [holdFrom])

  return (
    <PurchaseOrderBoard
      purchaseOrders={orders.rows}
      {...listState(orders)}
      billedOrders={billedOrders}
      onOldest={showFrom}
      approvalLimits={limits}
      {...{ saveOrder, cancelOrder, advanceOrder, addPurchase, suppliers, inventory }}
      hideTitle
    />
  )
}
