/*
 * Holds the lists of status moves kept in the app's code against what the database lets through.
 * An entry of `KINDS` says how to build a record of one table and which call moves it. The test
 * runs once per entry: for a pair of statuses it inserts a new record in the first, asks as the
 * owner for the second, and reads back what is stored. The moves that took effect must equal those
 * in the status table, so a move that one side has and the other lacks fails. The entries share
 * one database and one owner, which is why the builders make new keys or new parent rows where
 * records could collide.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { QUOTE_STATUS_STYLES } from '../src/crm/quotations/quotations'
import { COMMISSION_STATUSES } from '../src/crm/targets/texts'
import type { StatusTable } from '../src/foundation/records/statuses'
import { CONTRACT_STATUSES } from '../src/hr/contracts/contractState'
import { CUSTODY_STATUSES } from '../src/hr/custody/custody'
import { VIOLATION_STATUSES } from '../src/hr/discipline/violationRecords'
import { OFFBOARDING_STATUSES } from '../src/hr/offboarding/texts'
import { COURSE_STATUSES } from '../src/hr/training/courses'
import { APPOINTMENT_MOVES } from '../src/industries/clinic/texts'
import { CERTIFICATE_STATUSES } from '../src/industries/contracting/texts'
import { BOM_STATUSES, PRODUCTION_ORDER_FLOW } from '../src/industries/manufacturing/texts'
import { LEASE_STATUSES } from '../src/industries/realestate/texts'
import { RESTAURANT_ORDER_STATUSES } from '../src/industries/restaurant/texts'
import { SHIPMENT_STATUS_STYLES } from '../src/inventory/shipping/texts'
import { SERIAL_STATUS_LABELS } from '../src/inventory/trackingTexts'
import { TRANSFER_STATUSES } from '../src/inventory/transfers/texts'
import { CAMPAIGN_STATUSES } from '../src/marketing/campaigns/campaignStatuses'
import { PLAN_STATUSES } from '../src/marketing/plans/planStatuses'
import { SPEND_REQUEST_STATUSES } from '../src/marketing/spending/requestStatuses'
import { DEPOSIT_STATUSES } from '../src/pos/backOffice/deposits/texts'
import { VACANCY_STATUSES } from '../src/requests/hiring/vacancy'
import { ORDER_STATUSES } from '../src/sales/orders/texts'
import { RETURN_STATUS_TEXT } from '../src/sales/returns/texts'
import { MOVEMENT_STATUSES, PERIOD_STATUSES } from '../src/stakeholders/vocabulary'
import { newOwner, type User } from './callers'
import { sell } from './tests/crm/commissions'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  // Transfers name this item by its id 'cups'; bills, production orders and serials name it by its
  // code 'CUP'.
  await owner.query("insert into inventory (id, code, name, qty) values ('cups', 'CUP', 'Cups', 9)")
})
afterAll(() => db.close())

interface Kind {
  table: string
  /**
   * The keys are the statuses to try as start and as target. `next` lists what may follow one;
   * where it is absent, any other status may.
   */
  statuses: StatusTable<string>
  /** A record of the kind, ready for the move. */
  row: (to: string) => object | Promise<object>
  /** The procedure that moves it, by the record's id, 'update' where screens write the status, or null where none does. */
  move?: (to: string) => string | null
}

/**
 * Ordered by the sales orders below. The id 'a' is what a delivery refers to, and the quantity of
 * 2 leaves room for a partial delivery of 1.
 */
const lines = [{ id: 'a', description: 'Cups', qty: 2, unit_price: 5 }]
const day = '2026-03-01'

/**
 * An entry without `move` is tried with a plain update of its status column, the same as if it
 * returned 'update'.
 */
const KINDS: Kind[] = [
  {
    table: 'sales_quotes',
    statuses: QUOTE_STATUS_STYLES,
    // Only what nobody answered in time expires.
    row: to => ({ kind: 'quote', number: crypto.randomUUID(), lines: [], valid_until: to === 'expired' ? day : null }),
    // `$1` stays open for the test to bind to the record's id. The target is written into the SQL
    // itself, which works because it is a key of the status table.
    move: to => `move_quote($1, '${to}', '')`,
  },
  {
    table: 'commission_statements',
    statuses: COMMISSION_STATUSES,
    // The statements share one period, so a new name keeps them apart.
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
    // A decision also takes the status the order is in; reading it in the same statement hands
    // over the stored one.
    move(to) {
      if (to === 'confirmed' || to === 'cancelled') {
        return `decide_sales_order($1, ${to === 'confirmed'}, (select status from sales_orders where id = $1))`
      }
      // The order is for 2 cups: delivering 2 completes it, while delivering 1 leaves a rest,
      // which is the call for the remaining targets.
      const qty = to === 'delivered' ? 2 : 1
      // The cast of `$1` is needed because `jsonb_build_object` takes arguments of any type, so
      // Postgres couldn't tell the parameter's type from the call.
      const delivery = `'id', gen_random_uuid()::text, 'order_id', $1::text, 'lines', '[{"id":"a","qty":${qty}}]'::jsonb`
      // With null the pair is skipped and counts as impossible. Should the status table list a way
      // back to 'draft', the comparison at the end would fail.
      return to === 'draft' ? null : `deliver_order(jsonb_build_object(${delivery}))`
    },
  },
  {
    table: 'sales_returns',
    statuses: RETURN_STATUS_TEXT,
    row: async () => {
      // Each return gets a sale of its own, so what an earlier record took back doesn't count
      // against it.
      const invoice_id = await sell(owner, null, day, 100)
      return { number: crypto.randomUUID(), invoice_id, reason: 'Broken', lines: [{ line_id: 'l', qty: 1 }] }
    },
    move(to) {
      if (to === 'requested') return null
      if (to === 'completed') return "complete_sales_return($1, '')"
      // One procedure both approves and turns down: true for 'approved', false for the status that
      // is left.
      return `decide_sales_return($1, ${to === 'approved'}, '', (select status from sales_returns where id = $1))`
    },
  },
  {
    table: 'pos_deposits',
    statuses: DEPOSIT_STATUSES,
    row: () => ({ register_id: 'till', for_date: day, amount: 5, deposited_on: day }),
    move: to =>
      to === 'recorded'
        ? null
        : `pos_decide_deposit($1, ${to === 'verified'}, '', (select status from pos_deposits where id = $1))`,
  },
  {
    table: 'inventory_transfers',
    statuses: TRANSFER_STATUSES,
    row: () => ({ item_id: 'cups', from_warehouse: 'Main', to_warehouse: 'Port', qty: 1 }),
    move: to => (to === 'in_transit' ? null : `end_transfer($1, ${to === 'received'}, '')`),
  },
  {
    table: 'mfg_boms',
    statuses: BOM_STATUSES,
    // A new product for each bill lets them all be version 1 without meeting on the same product.
    async row() {
      const product_code = crypto.randomUUID()
      await owner.query("insert into inventory (code, name) values ($1, 'Tray')", [product_code])
      return { product_code, version: 1, output_qty: 1 }
    },
    // A draft is put into force with what was written last.
    move: to =>
      `(case (select status from mfg_boms where id = $1) when 'draft'
        then save_bom(jsonb_build_object('id', $1, 'output_qty', 1, 'lines', '[{"component_code":"CUP","qty":1}]'::jsonb),
          '${to}' = 'active') else move_bom($1, '${to}') end)`,
  },
  {
    table: 'mfg_orders',
    statuses: PRODUCTION_ORDER_FLOW,
    // The order needs a bill in force, so one is saved first, with `true` to activate it. The
    // builder runs once per pair, hence the `on conflict do nothing` for the clay. An order of 1
    // uses 1 clay of the 99 in stock.
    row: async () => {
      const bom = { id: crypto.randomUUID(), product_code: 'CUP', output_qty: 1 }
      await owner.query("insert into inventory (code, name, qty) values ('CLAY', 'Clay', 99) on conflict do nothing")
      await owner.query('select save_bom($1, true)', [{ ...bom, lines: [{ component_code: 'CLAY', qty: 1 }] }])
      return { number: crypto.randomUUID(), bom_id: bom.id, product_code: 'CUP', qty_planned: 1, material_cost: 1 }
    },
    // A null from the lookup falls through to the test for 'cancelled', so 'draft' ends as null
    // and is skipped. The 1 that is finished is the whole planned quantity.
    move: to =>
      ({ draft: null, in_progress: 'start_production($1)', completed: 'finish_production($1, 1)' })[to] ??
      (to === 'cancelled' ? 'cancel_production($1)' : null),
  },
  {
    table: 'rest_orders',
    statuses: RESTAURANT_ORDER_STATUSES,
    row: () => ({ number: crypto.randomUUID(), kind: 'takeaway', lines: [], total: 5 }),
    // The 5 paid in cash matches the total that the record was given.
    move: to =>
      ({ paid: "pay_restaurant_order($1, 'cash', null, 5)", cancelled: 'cancel_restaurant_order($1)' })[to] ?? null,
  },
  {
    table: 'marketing_campaigns',
    statuses: CAMPAIGN_STATUSES,
    // The update writes nothing but the status, so the approved budget, the dates and the reason
    // for cancelling have to be in the record beforehand.
    row: () => ({
      ...{ name: 'Ramadan', channel: 'sms', budget: 5, approved_budget: 5, start_date: day, end_date: day },
      cancel_reason: 'Too late',
    }),
  },
  {
    table: 'marketing_plans',
    statuses: PLAN_STATUSES,
    row: () => ({ title: 'Year', period_type: 'annual', year: 2026 }),
  },
  {
    table: 'marketing_spend_requests',
    statuses: SPEND_REQUEST_STATUSES,
    row: async () => {
      const [campaign] = await owner.query(
        "insert into marketing_campaigns (name, channel) values ('x', 'sms') returning id",
      )
      return { campaign_id: campaign.id, amount: 5, spend_date: day, funding: 'direct' }
    },
    // Marketing itself asks again.
    move: to =>
      to === 'pending' ? 'update' : `mkt_decide_request($1, '${to === 'approved' ? 'approve' : 'return'}', 'x')`,
  },
  {
    table: 'stock_serials',
    statuses: SERIAL_STATUS_LABELS,
    row: () => ({ item_code: 'CUP', serial_no: crypto.randomUUID() }),
  },
  {
    table: 'employee_contracts',
    statuses: CONTRACT_STATUSES,
    row: () => ({ employee_id: 'sara', contract_type: 'fixed', start_date: day, basic_salary: 5 }),
    // Renewing goes through its procedure; the other statuses are written by a plain update.
    move: to => (to === 'renewed' ? "renew_contract($1, '')" : 'update'),
  },
  {
    table: 'employee_assets',
    statuses: CUSTODY_STATUSES,
    row: () => ({ employee_id: 'sara', asset_name: 'Laptop', issued_date: day }),
  },
  {
    table: 'employee_offboardings',
    statuses: OFFBOARDING_STATUSES,
    // All that is still to be ticked off is the last item.
    row: to => ({
      ...{ employee_id: crypto.randomUUID(), reason: 'resignation', last_day: day },
      clearance: JSON.stringify([{ key: 'exit', done: to === 'settled' }]),
    }),
    // The clearance list has the one item 'exit'. For 'cleared' it starts open and is ticked,
    // which completes the list; for 'settled' it is done from the start; for the status that is
    // left it is unticked.
    move(to) {
      if (to === 'cancelled') return 'update'
      return to === 'settled' ? 'settle_offboarding($1)' : `tick_clearance($1, 'exit', ${to === 'cleared'})`
    },
  },
  {
    table: 'training_courses',
    statuses: COURSE_STATUSES,
    row: () => ({ title: 'Safety', start_date: day, hours: 5, attendees: JSON.stringify([{ employee_id: 'sara' }]) }),
  },
  {
    table: 'hr_violations',
    statuses: VIOLATION_STATUSES,
    row: () => ({ employee_id: 'sara', occurred_on: day }),
  },
  {
    table: 'hiring_requests',
    statuses: VACANCY_STATUSES,
    // The reason is there from the start because the update that rejects a request writes only its
    // status.
    row: () => ({ department: 'Stores', job_title: 'Driver', rejection_reason: 'Too dear' }),
  },
  {
    table: 'con_certificates',
    statuses: CERTIFICATE_STATUSES,
    // The project's id also serves as the id of its one item. The certificate bills 1 of the 9
    // units at a price of 1, so gross is 1, and without VAT and retention net is 1 too: the sums
    // agree with the line.
    row: async () => {
      const project_id = crypto.randomUUID()
      await owner.query('insert into projects (id, code, name) values ($1, upper(left($1, 8)), $1)', [project_id])
      const item =
        "insert into con_boq_items (id, project_id, code, description, qty, unit_price) values ($1, $1, 'A', 'A', 9, 1)"
      await owner.query(item, [project_id])
      const sums = { retention_pct: 0, gross: 1, vat: 0, retention: 0, net: 1 }
      return { project_id, no: 1, cert_date: day, ...sums, lines: [{ boq_id: project_id, this_qty: 1 }] }
    },
    move: to => `move_certificate($1, '${to}')`,
  },
  {
    table: 'clinic_appointments',
    statuses: APPOINTMENT_MOVES,
    // The visits are all at 09:00 on the same day, so each gets a patient, a doctor and a service
    // of its own, which share one id.
    row: async () => {
      const id = crypto.randomUUID()
      await owner.query('insert into clinic_patients (id, name) values ($1, $1)', [id])
      await owner.query('insert into clinic_doctors (id, name) values ($1, $1)', [id])
      await owner.query('insert into clinic_services (id, name, price) values ($1, $1, 5)', [id])
      const visit = { patient_id: id, doctor_id: id, service_id: id, appt_date: day, start_time: '09:00' }
      return { ...visit, duration_min: 15, price: 5, vat: 0, total: 5 }
    },
    move: to => `move_appointment($1, '${to}', 'cash')`,
  },
  {
    table: 're_leases',
    statuses: LEASE_STATUSES,
    // The leases cover the same month, 1 to 31 March, so each needs a unit of its own.
    row: async () => {
      const id = crypto.randomUUID()
      await owner.query('insert into re_properties (id, name) values ($1, $1)', [id])
      await owner.query('insert into re_units (id, property_id, unit_no) values ($1, $1, $1)', [id])
      await owner.query('insert into re_tenants (id, name) values ($1, $1)', [id])
      const terms = { start_date: day, months: 1, end_date: '2026-03-31', monthly_rent: 5, frequency: 'monthly' }
      return { unit_id: id, renter_id: id, ...terms }
    },
    move: to => `move_lease($1, '${to}')`,
  },
  {
    table: 'stk_ledger',
    statuses: MOVEMENT_STATUSES,
    row: async () => {
      const [party] = await owner.query("insert into stk_parties (name) values ('Huda') returning id")
      return { party_id: party.id, entry_date: day, kind: 'loan', direction: 'credit', amount: 5 }
    },
  },
  {
    table: 'stk_periods',
    statuses: PERIOD_STATUSES,
    // No day is shared out twice.
    row: to => ({
      kind: 'custom',
      source: 'manual',
      date_from: to === 'closed' ? day : '2026-04-01',
      date_to: to === 'closed' ? day : '2026-04-01',
    }),
    move: to => (to === 'closed' ? 'stk_close_period($1)' : 'update'),
  },
]

test.each(KINDS)('$table move as their table says', async ({ table, statuses, row, move }) => {
  const ways: string[] = []
  for (const from of Object.keys(statuses)) {
    for (const to of Object.keys(statuses)) {
      const call = move ? move(to) : 'update'
      // A status isn't moved to itself, and a target without a call is passed over, which leaves
      // it out of `ways`.
      if (from === to || !call) continue
      // A new record for each pair, since a move that succeeds changes it. What `row` returns is
      // spread last and would win over the fields before it.
      const record = { id: crypto.randomUUID(), tenant_id: owner.id, status: from, ...(await row(to)) }
      // Placeholders are numbered from 1, so four fields give $1 to $4. In the template below, the
      // arrays turn into lists parted by commas.
      const places = Object.keys(record).map((_, at) => `$${at + 1}`)
      // Inserted over the test's own connection and not as the owner, to put the record straight
      // into `from`. An error here isn't caught and fails the test.
      await db.query(`insert into ${table} (${Object.keys(record)}) values (${places})`, Object.values(record))
      const request = call === 'update' ? `update ${table} set status = '${to}' where id = $1` : `select ${call}`
      // A refusal is an ordinary outcome, so it is swallowed. What counts is the status read back,
      // which also covers an update that changes no row without an error.
      await owner.query(request, [record.id]).catch(() => {})
      const [{ status }] = (
        await db.query<{ status: string }>(`select status from ${table} where id = $1`, [record.id])
      ).rows
      // Notes the status that was reached, not the one asked for, so a call that ends somewhere
      // else shows up as a move to there.
      if (status !== from) ways.push(`${from} → ${status}`)
    }
  }
  // With statuses a, b and c, where a has `next` [b], b has [] and c has none, this gives a → b, c
  // → a and c → b.
  const told = Object.entries(statuses).flatMap(([from, { next }]) =>
    (next ?? Object.keys(statuses).filter(to => to !== from)).map(to => `${from} → ${to}`),
  )
  // Sorting makes the order irrelevant, but repeats count: two calls from one status that end in
  // the same place fail the test.
  expect(ways.sort()).toEqual(told.sort())
})
