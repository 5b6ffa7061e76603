import { num } from './text/numbers'

/** The quantity at which an item runs low: its own level, also 0, or 3 where none was set. */
export const minStockOf = ({ min_stock }: { min_stock?: number | string | null }): number =>
  min_stock === null || min_stock === undefined || min_stock === '' ? 3 : num(min_stock)
