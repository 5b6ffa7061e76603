import { useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { thenShow } from '../../foundation/backend/lostAnswers'
import type { PurchaseOrder } from '../../foundation/backend/schema'
import { useServerPage } from '../../foundation/backend/serverPages'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { useRegister } from '../../foundation/records/useRegister'
import { useItems } from '../useItems'
import { PurchaseOrderBoard } from './PurchaseOrderBoard'
import { addPurchase, advanceOrder, cancelOrder, orderPages, saveOrder } from './purchaseSteps'

const ORDERS_A_PAGE = 50

export function PurchaseOrdersMount({ focus }: Pick<HubScreenProps, 'focus'>) {
  const orders = useServerPage(orderPages, '', { size: ORDERS_A_PAGE })
  const [sent, setSent] = useState<string[]>([])
  const unbilled = useFigures('unbilled_orders', { p_orders: sent })
  const { rows: limits } = useOptionalTenantTable('approval_limits', { orderBy: 'dept', ascending: true })
  const suppliers = useRegister('suppliers')
  const inventory = useItems()
  const opened = useOrder(focus)

  const take =
    <Args extends unknown[], Done>(step: (...args: Args) => Promise<Done>) =>
    (...args: Args): Promise<Done> =>
      thenShow(step(...args), orders.retry)
  const total = orders.count ?? 0
  const before = orders.page * ORDERS_A_PAGE
  return (
    <PurchaseOrderBoard
      purchaseOrders={orders.rows}
      loading={orders.loading}
      onRetry={orders.error ? orders.retry : undefined}
      pager={{
        range: `${before + 1}–${before + orders.rows.length} / ${total}`,
        page: orders.page,
        pages: Math.ceil(total / ORDERS_A_PAGE),
        onPage: orders.setPage,
      }}
      onSentShown={setSent}
      unbilled={unbilled.figures}
      approvalLimits={limits}
      suppliers={suppliers}
      inventory={inventory}
      opened={opened}
      saveOrder={take(saveOrder)}
      cancelOrder={take(cancelOrder)}
      advanceOrder={take(advanceOrder)}
      addPurchase={async (bill, knowing) => {
        const saved = await addPurchase(bill, knowing)
        // Somebody else may have billed the order as well.
        unbilled.retry()
        return saved
      }}
      hideTitle
    />
  )
}

/** An order that another screen leads to, whichever page it is on. */
function useOrder(id: string | undefined): PurchaseOrder | undefined {
  const [order, setOrder] = useState<PurchaseOrder>()
  useEffect(() => {
    if (!id) return
    const reading = supabase.from('purchase_orders').select('*').eq('id', id).maybeSingle()
    reading.then(({ data }) => data && setOrder(data))
  }, [id])
  return order
}
