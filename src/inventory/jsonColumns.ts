import type { Figure } from '../foundation/backend/jsonColumns'
import type {
  CashboxMovement,
  InventoryItem,
  PurchaseBill,
  PurchaseOrder,
  PurchaseRequisition,
  Rfq,
  Shipment,
} from '../foundation/backend/schema'
import type { AccountStatement } from '../foundation/paper/accountStatement'
import type { CountedItem } from './foundByCounts'

interface ItemQuantity {
  item_code: string
  qty: Figure
}

/** A line of what is needed, offered, ordered or billed. */
export interface PurchaseLine extends ItemQuantity {
  id: string
  description: string
  unit_price: Figure
  tax_rate?: Figure
  /** Once it was chosen. */
  vat_category?: string
}

/** An order beside the bills that name it. */
export interface BilledOrder extends Pick<PurchaseOrder, 'id' | 'number' | 'status' | BilledField> {
  bills: Pick<PurchaseBill, BilledField | 'total'>[]
}
type BilledField = 'items' | 'currency_code' | 'exchange_rate'

/** What is left to bill of an order, and the VAT number of its supplier where one is known. */
export type UnbilledOrder = Pick<PurchaseBill, 'items' | 'freight_cost' | 'supplier_tax_number'>

/** Whoever stands in no register has an account, too. Where names repeat, they come with a code. */
interface SupplierAccount {
  account: string
  supplier: string
}

/** A bill on credit with something left to pay. */
export interface PayableBill extends SupplierAccount {
  id: string
  number: string
  date: string
  due: string
  total: number
  paid: number
  remaining: number
  daysOverdue: number
  status: 'overdue' | 'due_soon' | 'open'
  /** In foreign currency. */
  abroad: boolean
}

/** What is owed to a supplier, by the days since it fell due. */
export interface SupplierAgingRow extends SupplierAccount {
  outstanding: number
  overdue: number
  buckets: Record<'current' | 'd1_30' | 'd31_60' | 'd61_90' | 'd90plus', number>
}

export interface PayableBillPage {
  /** The earliest due date first. */
  rows: PayableBill[]
  count: number
}

export interface PayablesAging {
  /** The largest debt first. */
  rows: SupplierAgingRow[]
  totals: Record<'outstanding' | 'overdue' | 'dueSoon' | 'suppliers' | 'overdueBills', number>
}

/** A supplier's account over a period. */
export interface SupplierBalance extends SupplierAccount {
  opening: number
  debit: number
  credit: number
  /** Above 0 the company owes it, below 0 the supplier holds an advance. */
  closing: number
  /** The lines of the period, and the day of the last one. */
  moves: number
  lastDate: string | null
}

/** How a supplier kept to the orders that it got. */
export interface SupplierPerformance {
  supplier: string
  poCount: number
  /** Percent of the orders due that arrived; null where none is. */
  fulfillmentRate: number | null
  /** Days behind the expected one; below 0 they came early. */
  avgDelay: number | null
  /** Percent from the first to the latest price of what was bought again. */
  avgPriceVariance: number | null
  /** What the latest six orders came to, the oldest first. */
  trend: number[]
}

/** A supplier's account over a period. What is above 0 the company owes, what is below 0 the supplier holds in advance. */
export type SupplierStatement = AccountStatement<
  'bill' | 'paid_at_purchase' | 'payment' | 'return' | 'opened',
  'bills' | 'payments' | 'returns'
>

/** What goes back to a supplier. Only of a bill are its line, its words and how much of it can go back known. */
interface ReturnedGoods extends ItemQuantity {
  unit_cost: Figure
  /** Of goods without a bill; empty until the server knows at which one they were bought. */
  tax_rate?: string
  line_id?: string
  description?: string
  max?: number
}

/** What a document changes of an item's stock: differences, added to what the item has by then. */
interface StockChange {
  id: string
  qty?: number
  warehouses?: Record<string, number>
  /** What each received piece cost; moves the item's average. */
  unit_cost?: number
}

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'purchases.items': PurchaseLine[]
    'purchase_orders.items': PurchaseLine[]
    'purchase_requisitions.lines': PurchaseLine[]
    'rfq_quotes.lines': PurchaseLine[]
    'inventory.stock_by_warehouse': Record<string, number>
    'goods_receipts.lines': { item_code: string; name: string; ordered: number; received: number; damaged: number }[]
    'purchase_returns.lines': ReturnedGoods[]
    /** What left the stock with a completed return, or came back with one that was taken back. */
    'purchase_returns.moved': { id: string; qty: number; warehouse: string | null }[]
    'sales_returns.lines': (ItemQuantity & { line_id: string; description: string; max: number })[]
    'shipments.events': { status: Shipment['status']; date: string; note: string; by: string }[]
    'shipments.docs': Record<string, boolean>
    'inventory_apply.p_changes': StockChange[]
    low_stock_page: { rows: InventoryItem[]; count: number }
    'save_purchase_order.p_order': Record<string, unknown>
    purchase_orders_page: { rows: PurchaseOrder[]; count: number }
    /** The goods that came in with the step. */
    advance_purchase_order: { order: PurchaseOrder; items: InventoryItem[] }
    /** How many too many a count had found of them. */
    counted_goods: CountedItem[]
    'save_requisition.p_requisition': Record<string, unknown>
    request_quotes: { requisition: PurchaseRequisition; rfq: Rfq }
    'save_supplier_quote.p_quote': Record<string, unknown>
    award_quote: { order: PurchaseOrder; rfq: Rfq; requisition: PurchaseRequisition }
    billed_orders: { count: number; rows: BilledOrder[] }
    /** By the numbers of the orders. */
    unbilled_orders: Record<string, UnbilledOrder>
    orders_to_bill: { order: PurchaseOrder; unbilled: UnbilledOrder }[]
    'similar_bill.p_bill': Record<string, unknown>
    'post_purchase.p_bill': Record<string, unknown>
    post_purchase: { document: PurchaseBill; movements: CashboxMovement[]; items: InventoryItem[] }
    cancel_bill: { document: PurchaseBill; movements: CashboxMovement[]; items: InventoryItem[] }
    payables: PayablesAging
    payable_bills: PayableBillPage
    supplier_balances: SupplierBalance[]
    supplier_performance: SupplierPerformance[]
    supplier_statement: SupplierStatement
  }
}
