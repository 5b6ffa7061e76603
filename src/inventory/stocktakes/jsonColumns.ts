import type { Stocktake } from '../../foundation/backend/schema'

/** A line of a sheet, as it is counted or as it was approved. */
export interface CountLine {
  item_id: string
  code: string | null
  name: string
  /** What the books say lies there. */
  system_qty: number
  /** Where nobody knows which warehouse some of it left, everything from `system_qty` up to this is right. */
  system_most?: number
  /** Null until somebody counted. */
  counted_qty: number | null
  counted_by?: string | null
  /** On its way here from another branch, and perhaps here when it was counted. */
  coming?: number | null
  cost: number
}

type Sums = 'line_count' | 'counted_count' | 'matching_count' | 'short_count' | 'net_value'

/** A sheet as the list shows it, with what its counts come to so far. */
export type ListedStocktake = Omit<Stocktake, 'lines' | 'tenant_id' | Sums> &
  Record<Sums, number> & {
    /** What is counted while some of it is on its way there. */
    coming?: { name: string; qty: number }[]
  }

export interface NewStocktake {
  id: string
  date: string
  warehouse: string | null
  notes: string | null
  on_paper: boolean
  created_by: string
}

/** A count, and the one that its counter saw there before. */
export interface SentCount {
  item_id: string
  counted_qty: number | null
  known: number | null
}

/** A sheet's lines, or those that changed since the moment that was asked for. */
export interface SheetLines {
  status: Stocktake['status']
  lines: CountLine[]
  moment: string
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'stocktakes.lines': CountLine[]
    'make_stocktake.p_stocktake': NewStocktake
    make_stocktake: Omit<Stocktake, 'lines'>
    stocktake_list: ListedStocktake[]
    stocktake_sheet: SheetLines
    'count_stock.p_counts': SentCount[]
    count_stock: SheetLines
  }
}
