import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { QUOTE_STATUS_STYLES } from '../src/crm/quotations/quotations'
import { COMMISSION_STATUSES } from '../src/crm/targets/texts'
import type { StatusTable } from '../src/foundation/records/statuses'
import { VIOLATION_STATUSES } from '../src/hr/discipline/violationRecords'
import { SHIPMENT_STATUS_STYLES } from '../src/inventory/shipping/texts'
import { SERIAL_STATUS_LABELS } from '../src/inventory/trackingTexts'
import { TRANSFER_STATUSES } from '../src/inventory/transfers/texts'
import { DEPOSIT_STATUSES } from '../src/pos/backOffice/deposits/texts'
import { ORDER_STATUSES } from '../src/sales/orders/texts'
import { RETURN_STATUS_TEXT } from '../src/sales/returns/texts'
import { newOwner, type User } from './callers'
import { sell } from './tests/crm/commissions'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  await owner.query("insert into inventory (id, code, name, qty) values ('cups', 'CUP', 'Cups', 9)")
})
afterAll(() => db.close())

interface Kind {
  table: string
  statuses: StatusTable<string>
  /** A record of the kind, ready for the move. */
  row: (to: string) => object | Promise<object>
  /** The procedure that moves it, by the record's id, or null where none does; else screens write the status. */
  move?: (to: string) => string | null
}

const lines = [{ id: 'a', description: 'Cups', qty: 2, unit_price: 5 }]
const day = '2026-03-01'

const KINDS: Kind[] = [
  {
    table: 'sales_quotes',
    statuses: QUOTE_STATUS_STYLES,
    // Only what nobody answered in time expires.
    row: to => ({ kind: 'quote', number: crypto.randomUUID(), lines: [], valid_until: to === 'expired' ? day : null }),
    move: to => `move_quote($1, '${to}', '')`,
  },
  {
    table: 'commission_statements',
    statuses: COMMISSION_STATUSES,
    row: () => ({ period: '2026-03', owner_name: crypto.randomUUID() }),
    move: to => `decide_commission($1, '${to}', '')`,
  },
  {
    table: 'shipments',
    statuses: SHIPMENT_STATUS_STYLES,
    row: () => ({ number: crypto.randomUUID(), direction: 'import', customs_declaration_no: '7' }),
    move: to => `advance_shipment($1, '${to}', null, '')`,
  },
  {
    table: 'sales_orders',
    statuses: ORDER_STATUSES,
    row: () => ({ number: crypto.randomUUID(), customer_name: 'Noor', lines }),
    move(to) {
      if (to === 'confirmed' || to === 'cancelled') return `decide_sales_order($1, ${to === 'confirmed'})`
      const qty = to === 'delivered' ? 2 : 1
      const delivery = `'id', gen_random_uuid()::text, 'order_id', $1::text, 'lines', '[{"id":"a","qty":${qty}}]'::jsonb`
      return to === 'draft' ? null : `deliver_order(jsonb_build_object(${delivery}))`
    },
  },
  {
    table: 'sales_returns',
    statuses: RETURN_STATUS_TEXT,
    row: async () => {
      const invoice_id = await sell(owner, null, day, 100)
      return { number: crypto.randomUUID(), invoice_id, reason: 'Broken', lines: [{ line_id: 'l', qty: 1 }] }
    },
    move: to =>
      to === 'completed' ? "complete_sales_return($1, '')" : `decide_sales_return($1, ${to === 'approved'}, '')`,
  },
  {
    table: 'pos_deposits',
    statuses: DEPOSIT_STATUSES,
    row: () => ({ register_id: 'till', for_date: day, amount: 5, deposited_on: day }),
    move: to => (to === 'recorded' ? null : `pos_decide_deposit($1, ${to === 'verified'}, '')`),
  },
  {
    table: 'inventory_transfers',
    statuses: TRANSFER_STATUSES,
    row: () => ({ item_id: 'cups', from_warehouse: 'Main', to_warehouse: 'Port', qty: 1 }),
    move: to => (to === 'in_transit' ? null : `end_transfer($1, ${to === 'received'}, '')`),
  },
  {
    table: 'stock_serials',
    statuses: SERIAL_STATUS_LABELS,
    row: () => ({ item_code: 'CUP', serial_no: crypto.randomUUID() }),
  },
  {
    table: 'hr_violations',
    statuses: VIOLATION_STATUSES,
    row: () => ({ employee_id: 'sara', occurred_on: day }),
  },
]

test.each(KINDS)('$table move as their table says', async ({ table, statuses, row, move }) => {
  const ways: string[] = []
  for (const from of Object.keys(statuses)) {
    for (const to of Object.keys(statuses)) {
      const call = move ? move(to) : 'update'
      if (from === to || !call) continue
      const record = { id: crypto.randomUUID(), tenant_id: owner.id, status: from, ...(await row(to)) }
      const places = Object.keys(record).map((_, at) => `$${at + 1}`)
      await db.query(`insert into ${table} (${Object.keys(record)}) values (${places})`, Object.values(record))
      const request = move ? `select ${call}` : `update ${table} set status = '${to}' where id = $1`
      await owner.query(request, [record.id]).catch(() => {})
      const [{ status }] = (
        await db.query<{ status: string }>(`select status from ${table} where id = $1`, [record.id])
      ).rows
      if (status !== from) ways.push(`${from} → ${status}`)
    }
  }
  const told = Object.entries(statuses).flatMap(([from, { next }]) =>
    (next ?? Object.keys(statuses).filter(to => to !== from)).map(to => `${from} → ${to}`),
  )
  expect(ways.sort()).toEqual(told.sort())
})
