import { useState } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import type { HubScreenProps } from '../../foundation/kit/hub'
import { useItems } from '../useItems'
import { PurchaseOrderBoard } from './PurchaseOrderBoard'
import { addPurchase, advanceOrder, cancelOrder, saveOrder } from './purchaseSteps'

export function PurchaseOrdersMount({ focus }: Pick<HubScreenProps, 'focus'>) {
  const orders = useSharedTable('purchase_orders')
  const [sent, setSent] = useState<string[]>([])
  const unbilled = useFigures('unbilled_orders', { p_orders: sent })
  const { rows: limits } = useOptionalTenantTable('approval_limits', { orderBy: 'dept', ascending: true })
  const { rows: suppliers } = useSharedTable('suppliers')
  const inventory = useItems()

  return (
    <PurchaseOrderBoard
      purchaseOrders={orders.rows}
      {...listState(orders)}
      onSentShown={setSent}
      unbilled={unbilled.figures}
      approvalLimits={limits}
      {...{ saveOrder, cancelOrder, advanceOrder, suppliers, inventory }}
      addPurchase={async bill => {
        const saved = await addPurchase(bill)
        // Somebody else may have billed the order as well.
        unbilled.retry()
        return saved
      }}
      openId={focus}
      hideTitle
    />
  )
}
