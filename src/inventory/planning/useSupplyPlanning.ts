import type { InventoryItem } from '../../foundation/backend/schema'
import { useKeptTable, useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { unreadOf } from '../../foundation/backend/useTenantTable'
import { todayISO } from '../../foundation/text/dates'
import { useNeverInStock } from '../neverInStock'
import { useShipments } from '../shipping/shipmentTables'
import { abcClasses } from './abcClasses'
import type { ItemMoves, SupplyFigures } from './jsonColumns'
import { supplyParamsTable } from './planningSteps'
import { PLANNING_DEFAULTS, replenishmentPlan } from './replenishmentPlan'

const NO_FIGURES: SupplyFigures = { items: [], suppliers: [], lateOrders: [] }

/** Gives its last answer again for the same arguments: the hub draws each tab anew, and there can be 20,000 items. */
function keptAnswer<Args extends unknown[], Answer>(work: (...args: Args) => Answer): typeof work {
  let last: { args: Args; answer: Answer } | undefined
  return (...args) => {
    if (!last?.args.every((arg, at) => arg === args[at])) last = { args, answer: work(...args) }
    return last.answer
  }
}
const movesOf = keptAnswer((items: ItemMoves[]) => new Map(items.map(move => [move.code, move])))
const goodsOf = keptAnswer((items: readonly InventoryItem[], never: ReadonlySet<string>) =>
  items.filter(({ id }) => !never.has(id)),
)
const planOf = keptAnswer(replenishmentPlan)
const classesOf = keptAnswer(abcClasses)

/** What there is, what sells, what is on its way, and the plan that follows from it. */
export function useSupplyPlanning() {
  const inventory = useSharedTable('inventory')
  const params = { ...useKeptTable(supplyParamsTable), exists: useTableExists('supply_params') }
  const shipments = useShipments()
  const { figures, failed, retry } = useFigures('supply_figures', { p_days: PLANNING_DEFAULTS.window })
  const { items, suppliers, lateOrders } = figures ?? NO_FIGURES

  const moves = movesOf(items)
  const plan = planOf(goodsOf(inventory.rows, useNeverInStock(inventory.rows)), moves, params.rows)
  const abc = classesOf(inventory.rows, moves)

  // Planned from a part of it, everything would have to be ordered, or nothing.
  const unread = unreadOf(inventory, params, shipments)
  return {
    plan,
    abc,
    moves,
    /** Everything is there. Else it is on its way, or `onRetry` asks for it again. */
    ready: Boolean(figures) && !unread,
    onRetry: failed && !figures ? retry : unread && !unread.loading ? unread.refresh : undefined,
    suppliers,
    lateOrders,
    shipments: shipments.rows,
    params: params.rows,
    /** Whether the database has a place for them. */
    paramsExist: params.exists,
    /** Works the figures out again. */
    renew: retry,
    today: todayISO(),
  }
}

/** What each tab of the planning screen gets. */
export interface PlanningPartProps {
  planning: ReturnType<typeof useSupplyPlanning>
  canEdit: boolean
  /** Signs what is saved. */
  user: string
  /** Opens another tab of the hub at a record. */
  onOpen?: (tab: string, focus: string) => void
  /** The record to bring into view: the code of an item, or the name of a supplier. */
  focus: string
}
