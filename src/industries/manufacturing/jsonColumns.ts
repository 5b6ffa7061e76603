import type { InventoryItem, MfgBom, MfgBomLine, MfgOrder } from '../../foundation/backend/schema'
import type { CountedItem } from '../../inventory/foundByCounts'
import type { IssuedMaterial, Shortage } from '../frame/materials'

/** A line of a bill, with what a unit costs by now and how much there is of it. */
export interface ListedBomLine
  extends Pick<MfgBomLine, 'component_code' | 'component_name' | 'qty' | 'waste_pct' | 'uom'> {
  unit_cost: number
  available: number
}

/** A bill as its list has it. */
export interface ListedBom extends MfgBom {
  lines: ListedBomLine[]
  /** Another one of the product is in force. */
  replaced: boolean
}

export interface ProductionFigures {
  open: number
  in_progress: number
  late: number
  /** Completed this month, what came of it and what that cost. */
  month: number
  produced: number
  cost: number
  /** The materials of what is being made. */
  in_work: number
  scrap_rate: number
  /** There is nothing yet. */
  is_empty: boolean
  latest: MfgOrder[]
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'mfg_orders.issued': IssuedMaterial[]
    'save_bom.p_bom': Record<string, unknown>
    'save_production_order.p_order': Record<string, unknown>
    boms_page: { rows: ListedBom[]; count: number }
    production_orders_page: { rows: MfgOrder[]; count: number }
    production_figures: ProductionFigures
    /** How many too few a count had found of them. */
    counted_materials: CountedItem[]
    start_production: { order: MfgOrder; short: Shortage[]; items: InventoryItem[] }
    finish_production: { order: MfgOrder; items: InventoryItem[] }
  }
}
