import type { SalesInvoice } from '../../foundation/backend/schema'

/** The documents of a company that the report can sum up. */
export type TradeKind = 'sales' | 'purchases'

/** What the documents of a period come to, in riyals. */
export interface TradeSums {
  /** The days that are shown, and whether the wanted ones were more. */
  from: string
  to: string
  cut: boolean
  /** False for the last twelve months. */
  ranged: boolean
  /**
   * Every month of the period, the oldest first. `adj` is what the notes of its days add or take back; `worth` is what notes of
   * any day left of its documents, as in all that follows.
   */
  months: { key: string; count: number; net: number; vat: number; total: number; adj: number; worth?: number }[]
  /** The largest total first. */
  parties: { name: string; count: number; total: number }[]
  topDay: { day: string; total: number } | null
  /** The days before those of a range, as many as it has. */
  prev: { from: string; to: string; total: number } | null
}

export interface TradeDocument extends Pick<SalesInvoice, 'id' | 'date' | 'total'> {
  number: string
  party: string
  currency: string
  /** What its notes left of it, in riyals. */
  worth?: number
}

export interface TradeDocumentPage {
  rows: TradeDocument[]
  count: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    trade_report: TradeSums
    trade_documents: TradeDocumentPage
  }
}
