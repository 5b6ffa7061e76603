/*
 * Lists the facts of one production order, then the materials issued to it and, once it is
 * completed, what the batch cost. All of it is read from the order passed in; nothing is fetched
 * here.
 */
import type { MfgOrder } from '../../foundation/backend/schema'
import { Facts } from '../../foundation/kit/Facts'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, num } from '../../foundation/text/numbers'
import { IssuedList } from '../frame/IssuedList'
import { BatchCost } from './BatchCost'
import { shareOf } from './production'
import { manufacturingText, PRODUCTION_ORDER_FLOW } from './texts'

/** An order with what went into it and what it gave. */
export function ProductionDetails({ order }: { order: MfgOrder }) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof manufacturingText>[1]) => manufacturingText(lang, key)
  // Decides both the result rows and the cost block, so an order in any other status shows neither
  // yields nor costs that are not final.
  const isDone = order.status === 'completed'
  // The result rows are spread into the middle of the facts, between the planned quantity and the
  // warehouses. Both percentages come from `shareOf` with the same order, so yield and scrap rate
  // are measured alike. Issued materials depend on the list itself and not on the status, and an
  // empty list shows no heading.
  return (
    <div data-testid="mo-view" className="grid gap-4">
      <Facts
        rows={[
          [text('status'), <StatusBadge key="status" of={PRODUCTION_ORDER_FLOW} status={order.status} />],
          [text('qty_planned'), formatInt(order.qty_planned)],
          ...(isDone
            ? ([
                [text('good'), formatInt(order.qty_good)],
                [text('scrap'), formatInt(order.qty_scrap)],
                [text('yield'), `${shareOf(order.qty_good, order)}%`],
                [text('scrap_rate'), `${shareOf(order.qty_scrap, order)}%`],
              ] satisfies [string, string][])
            : []),
          [text('wh_from'), order.warehouse_from],
          [text('wh_to'), order.warehouse_to],
          [text('due'), order.due_date],
          [text('notes'), order.notes],
        ]}
      />
      {order.issued && order.issued.length > 0 && <IssuedList title={text('issued')} issued={order.issued} />}
      {isDone && (
        <BatchCost
          title={text('total_cost')}
          costs={{
            material: num(order.material_cost),
            labor: num(order.labor_cost),
            overhead: num(order.overhead_cost),
            total: num(order.total_cost),
            unit: order.unit_cost,
          }}
          testId="mo-costs"
        />
      )}
    </div>
  )
}
