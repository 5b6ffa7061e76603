import type { Shipment } from '../../foundation/backend/schema'
import { stockUnitValue } from '../../foundation/stock'
import { roundCents, roundMoney } from '../../foundation/text/numbers'
import { isOpenShipment, shipmentDelays } from '../shipping/shippingRules'
import type { AbcRow } from './abcClasses'
import type { SupplierPerformanceRow } from './jsonColumns'
import { type MovesByCode, PLANNING_DEFAULTS, type ReplenishmentRow } from './replenishmentPlan'

export interface ControlTowerKpis {
  stockout: number
  critical: number
  reorder: number
  stockValue: number
  /** What lies in stock that isn't sold, or lasts too long. */
  idleValue: number
  idlePct: number
  /** How often a year the stock is sold; null without any. */
  turnover: number | null
  aItems: number
  avgOnTime: number | null
  overduePOs: number
  openShipments: number
  lateShipments: number
}

export const isIdle = ({ status }: ReplenishmentRow): boolean => status === 'dead' || status === 'overstock'

/** The state of supply in a few figures. */
export function controlTowerKpis(
  plan: readonly ReplenishmentRow[],
  abc: readonly AbcRow[],
  performance: readonly SupplierPerformanceRow[],
  shipments: readonly Shipment[],
  today: string,
  moves: MovesByCode,
): ControlTowerKpis {
  const count = (status: ReplenishmentRow['status']) => plan.filter(row => row.status === status).length
  const worth = (rows: readonly ReplenishmentRow[]) =>
    roundMoney(rows.reduce((sum, { stockValue }) => sum + stockValue, 0))
  const stockValue = worth(plan)
  const idleValue = worth(plan.filter(isIdle))
  const soldAtCost = plan.reduce((sum, { code, item }) => sum + (moves.get(code)?.sold ?? 0) * stockUnitValue(item), 0)
  const punctuality = performance.flatMap(({ onTimePct }) => onTimePct ?? [])
  return {
    stockout: count('stockout'),
    critical: count('critical'),
    reorder: count('reorder'),
    stockValue,
    idleValue,
    idlePct: stockValue > 0 ? Math.round((idleValue / stockValue) * 100) : 0,
    turnover: stockValue > 0 ? roundCents((soldAtCost * 365) / PLANNING_DEFAULTS.window / stockValue) : null,
    aItems: abc.filter(({ cls }) => cls === 'A').length,
    avgOnTime: punctuality.length
      ? Math.round(punctuality.reduce((sum, percent) => sum + percent, 0) / punctuality.length)
      : null,
    overduePOs: performance.reduce((sum, { overdue }) => sum + overdue, 0),
    openShipments: shipments.filter(isOpenShipment).length,
    lateShipments: shipments.filter(shipment => shipmentDelays(shipment, today).late > 0).length,
  }
}
