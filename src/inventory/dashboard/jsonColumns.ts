import type { PurchaseOrder } from '../../foundation/backend/schema'
import type { RankedItem, SeriesPoint } from '../../foundation/charts/series'

export interface LatestOrder extends Pick<PurchaseOrder, 'id' | 'number' | 'date' | 'total' | 'status'> {
  supplier: string
}

/** What the company's purchasing documents come to. Amounts are in riyals. */
export interface ProcurementSums {
  today: string
  /** How many bills there are, of all years. */
  bills: number
  /** What was bought in the last 24 months; a month without bills is missing. */
  months: SeriesPoint[]
  /** The bills of all years by their weekday, Sunday first. */
  weekdays: number[]
  year: {
    spend: number
    suppliers: number
    /** The six suppliers that got the most, the largest first. */
    ranked: RankedItem[]
    /** How many bills were paid in which way. */
    payMix: RankedItem[]
  }
  orders: {
    /** How many orders stand at each step that has any. */
    flow: Partial<Record<PurchaseOrder['status'], number>>
    late: number
    /** Received orders that had a day to keep to, and those that kept to it. */
    judged: number
    onTime: number
    /** Average days from an order to its goods. */
    cycleDays: number | null
    latest: LatestOrder[]
  }
  suppliers: number
  pendingRequisitions: number
  openRfqs: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    procurement_figures: ProcurementSums
  }
}
