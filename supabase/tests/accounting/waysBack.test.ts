import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { addDays, todayISO } from '../../../src/foundation/text/dates'
import { CHECKS } from '../../bookkeeping'
import { newOwner, serverOf, type User } from '../../callers'
import { payMonth } from '../hr/payrollRun'

let db: PGlite
let owner: User
const today = todayISO()
const DAY = addDays(-40)
const MONTH = DAY.slice(0, 7)

const call = async <Answer>(procedure: string, ...values: unknown[]) => {
  const [{ answer }] = await owner.query<{ answer: Answer }>(
    `select to_jsonb(${procedure}(${values.map((_, at) => `$${at + 1}`)})) as answer`,
    values,
  )
  return answer
}
const pears = (qty: number, unit_price: number) => [
  { id: 'l', item_code: 'P', description: 'Pears', qty, unit_price, tax_rate: 15 },
]
const bill = (id: string, more = {}) =>
  call<{ document: { number: string } }>('post_purchase', {
    ...{ id, date: DAY, supplier_name: 'Noor', payment_method: 'credit', items: pears(10, 30), ...more },
  })
const sell = (id: string, more = {}) =>
  call('post_invoice', { id, date: DAY, customer_name: 'Huda', payment_method: 'credit', items: pears(2, 50), ...more })
const cancelSale = (invoice_id: string) =>
  call('cancel_invoice', { id: `${invoice_id} back`, invoice_id, date: today, reason: 'Wrong' })

beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  await owner.query("insert into employees (id, name, salary, hire_date) values ('omar', 'Omar', 3000, '2020-01-01')")
  await owner.query("insert into branches (id, name) values ('shop', 'Shop')")
  await owner.query("insert into vehicles (id, plate_no, branch_id) values ('van', 'ABC 123', 'shop')")
  await bill('first')
  await sell('sale')
})
afterAll(() => db.close())

/** What the company's reports say, whichever way they sum it up. */
async function figures() {
  const [answer] = await owner.query(
    `select vat_return() - '{trend}'::text[] as vat, payables() as payables,
       cash_position() -> 'categories' as categories, cash_position() -> 'cash' as cash, cash_position() -> 'bank' as bank,
       (select jsonb_object_agg(account, balance) from (
         select account, sum(debit - credit) as balance from journal_lines group by 1 having sum(debit - credit) <> 0) as trial) as trial,
       (select jsonb_object_agg(account, inflow - outflow)
        from jsonb_to_recordset(cash_flow_statement() -> 'rows') as flow (account text, inflow numeric, outflow numeric)
        where inflow <> outflow) as flows, -- cash that was handed out and came back went both ways
       (select jsonb_agg(jsonb_build_array(customer, outstanding)) from app.debts()) as debts,
       (select jsonb_agg(jsonb_build_array(qty, round(cost_price, 4), app.placed_stock(item))) from inventory as item) as stock`,
  )
  const { rows } = await db.query<Record<string, unknown>>(
    'select app.stock_value($1) as value, (select jsonb_agg(owed) from app.open_items($1)) as owed',
    [owner.id],
  )
  for (const { check_key, operational, ledger } of await owner.query(CHECKS, [null, null])) {
    expect(ledger, `${check_key}`).toBe(operational)
  }
  return { ...answer, ...rows[0] }
}

test.each<[string, () => Promise<unknown>, () => Promise<unknown>]>([
  ['a sale', () => sell('wrong'), () => cancelSale('wrong')],
  [
    'a bill whose goods were sold, with freight',
    async () => {
      await bill('dear', { freight_cost: 20, freight_party_name: 'Carrier' })
      await sell('many', { items: pears(15, 50) })
    },
    async () => {
      await call('cancel_bill', 'dear', true)
      await cancelSale('many')
    },
  ],
  [
    'goods that went back to their supplier',
    async () => {
      const [{ number }] = await owner.query("select number from purchases where id = 'first'")
      const sent = { id: 'back', supplier_name: 'Noor', purchase_ref: number, date: today, reason: 'Stale' }
      await call('save_purchase_return', { ...sent, lines: [{ line_id: 'l', qty: 3 }] })
      await call('complete_purchase_return', 'back')
    },
    () => call('take_back_purchase_return', 'back'),
  ],
  [
    'petty cash that was spent',
    async () => {
      await call('issue_petty_cash', { id: 'cash', custodian_name: 'Omar', issued_amount: 200, issued_date: DAY }, 'ar')
      await call('claim_petty_cash', { id: 'tea', custody_id: 'cash', description: 'Tea', amount: 9, claim_date: DAY })
      await call('decide_petty_cash_claim', 'tea', true, 'Owner', 'Tea')
      await call('return_petty_cash', 'rest', 'cash', 191, 'ar')
    },
    async () => {
      await owner.query("delete from expenses where id = 'tea'")
      await call('return_petty_cash', 'all', 'cash', 9, 'ar')
    },
  ],
  [
    'the rent of a branch',
    async () => {
      await owner.query(
        `insert into branch_obligations (id, branch_id, kind, title, amount, frequency, next_due)
         values ('rent', 'shop', 'rent', 'Shop', 115, 'monthly', $1)`,
        [DAY],
      )
      await call('pay_obligation', 'paid', 'rent', DAY, 115, DAY, 'bank', null, 15)
    },
    () => call('take_back_obligation_payment', 'paid'),
  ],
  [
    'a service of a vehicle',
    () => call('log_vehicle_service', { id: 'oil', vehicle_id: 'van', kind: 'oil', done_on: DAY, cost: 115 }, true, 15),
    () => call('take_back_vehicle_service', 'oil'),
  ],
  [
    'wages that were paid for a wrong run',
    async () => {
      const { net_paid } = await payMonth(owner, MONTH, { id: 'run', shares: {} })
      const wages = {
        id: 'wages',
        party_type: 'other',
        party_name: 'Staff',
        purpose: 'Wages',
        method: 'bank',
        date: today,
      }
      await call('issue_voucher', { ...wages, kind: 'payment', amount: net_paid, category: 'Salaries & Wages' })
    },
    async () => {
      await call('take_back_payroll', 'run')
      await call('void_voucher', 'wages', 'Wrong month')
    },
  ],
  [
    'an advance that was repaid in part',
    async () => {
      await serverOf(db, owner).query(
        `insert into hr_requests (id, tenant_id, type, amount, employee_id, employee_name, status)
         values ('loan', $1, 'advance', 500, 'omar', 'Omar', 'dept_approved')`,
        [owner.id],
      )
      await call('decide_request', 'loan', true, 'Owner')
      const receipt = { id: 'part', kind: 'receipt', party_type: 'employee', party_name: 'Omar', purpose: 'Loan' }
      await call('issue_voucher', { ...receipt, date: today, method: 'cash', amount: 200 })
    },
    async () => {
      await call('void_voucher', 'part', 'Wrong')
      await call('take_back_request', 'loan', 'Owner', 'Never paid')
    },
  ],
])('%s, once it is taken back, leaves every report as it was', async (_, there, back) => {
  const before = await figures()
  await there()
  expect(await figures()).not.toEqual(before)
  await back()
  expect(await figures()).toEqual(before)
})
