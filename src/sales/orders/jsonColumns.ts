import type { Figure } from '../../foundation/backend/jsonColumns'
import type { SalesDelivery, SalesOrder } from '../../foundation/backend/schema'

/** An order as the list has it. */
export interface ListedOrder extends SalesOrder {
  /** The oldest first. */
  deliveries: SalesDelivery[]
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'sales_orders.lines': { id: string; description: string; qty: Figure; unit_price: Figure; tax_rate: Figure }[]
    'sales_deliveries.lines': { id: string; qty: Figure }[]
    'save_sales_order.p_order': Record<string, unknown>
    'deliver_order.p_delivery': Record<string, unknown>
    sales_orders_page: { rows: ListedOrder[]; count: number }
  }
}
