import type { PurchaseLine } from '../jsonColumns'

/** An item as the documents of the company move it. */
export interface ItemMoves {
  /** Its code, or its id without one. */
  code: string
  /** Within the days that were asked for. */
  sold: number
  /** On orders that were sent and haven't arrived. */
  incoming: number
  /** It waits on a draft that came of a plan. */
  planned: boolean
}

/** How a supplier kept to the orders that it got. */
export interface SupplierPerformanceRow {
  supplier: string
  orders: number
  /** Whole percent of the orders that arrived and had a day to keep to. */
  onTimePct: number | null
  /** Days, of those that came late. */
  avgDelay: number
  /** Days from an order to its goods. */
  avgLead: number | null
  spend: number
  /** Orders that should have arrived by now. */
  overdue: number
}

export interface LateOrder {
  id: string
  number: string
  supplier: string
  expected: string
  daysLate: number
  total: number
}

export interface SupplyFigures {
  /** Those with any move. */
  items: ItemMoves[]
  /** The least punctual first. */
  suppliers: SupplierPerformanceRow[]
  lateOrders: LateOrder[]
}

export interface PlannedOrder {
  supplier_name: string
  items: PurchaseLine[]
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    supply_figures: SupplyFigures
    'draft_planned_orders.p_orders': PlannedOrder[]
    'save_supply_params.p_params': Record<string, unknown>
  }
}
