import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { todayISO } from '../../../src/foundation/text/dates'
import { REFUSALS, randomNumbers, tasksOf } from '../../bookkeeping'
import { newOwner, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
})
afterAll(() => db.close())

const today = todayISO()
const year = Number(today.slice(0, 4))
/** A day of last year, which is closed late, in this one. */
const last = (day: string) => `${year - 1}-${day}`

const call = async <Answer>(procedure: string, ...values: unknown[]) => {
  const [{ answer }] = await owner.query<{ answer: Answer }>(
    `select to_jsonb(${procedure}(${values.map((_, at) => `$${at + 1}`)})) as answer`,
    values,
  )
  return answer
}
const cups = (qty: number, unit_price: number) => [
  { id: 'l', item_code: 'CUP', description: 'Cups', qty, unit_price, tax_rate: 15 },
]
const bill = (id: string, day: string, qty: number, payment_method: string) =>
  call('post_purchase', { id, date: last(day), supplier_name: 'Gulf', payment_method, items: cups(qty, 1000) })
const sell = (id: string, date: string, price: number, payment_method: string) =>
  call('post_invoice', { id, date, customer_name: 'Noor', payment_method, items: cups(1, price) })
const spend = (id: string, day: string, amount: number, category: string) =>
  call('post_expense', { id, date: last(day), description: id, amount, category, method: 'bank' })
const voucher = (id: string, day: string, amount: number, category: string) =>
  call('issue_voucher', {
    ...{ id, kind: 'payment', date: last(day), party_type: 'other', party_name: 'Sami', purpose: id, amount, category },
    method: 'bank',
  })
const open = (amount: number) =>
  call('post_opening_balances', last('01-01'), JSON.stringify([{ account: '1010', debit: amount }]))
const settle = (amount: number) => call('post_vat_settlement', `${year - 1}-Q4`, today, amount, 'bank')
const reverse = async (source: string) => {
  const [{ id }] = await owner.query<{ id: string }>(
    `select id from journal_entries as entry
     where source = $1 and not exists (select from journal_entries where reversal_of = entry.id)`,
    [source],
  )
  return call('reverse_journal_entry', id, `${id} back`, today, '')
}
const type = (id: string, date: string) =>
  call('post_journal_entry', id, date, 'Typed', 'manual', null, [
    { account: '5000', debit: 9000 },
    { account: '1010', credit: 9000 },
  ])
const close = () => call('year_close_post', year - 1)

/** What a year earned, what stands on the accounts at its end, and what was spent on each category. */
async function books(of: number) {
  type Account = { account: string; kind: string; earned: number; balance: number }
  const accounts = await call<Account[]>('journal_statements', `${of}-01-01`, `${of}-12-31`)
  const { spending } = await call<{ spending: { category: string; amount: number }[] }>('spending_of_year', of)
  const [{ bank }] = await owner.query<{ bank: number }>(
    "select sum(amount)::float as bank from cashbox where method = 'bank' and date <= $1",
    [`${of}-12-31`],
  )
  return {
    bank,
    profit: accounts.reduce((sum, { kind, earned }) => sum + (/revenue|expense/.test(kind) ? earned : 0), 0),
    balances: Object.fromEntries(accounts.flatMap(({ account, balance }) => (balance ? [[account, balance]] : []))),
    spent: Object.fromEntries(spending.flatMap(({ category, amount }) => (amount ? [[category, amount]] : []))),
  }
}
const lastVat = async () => {
  const { outputVat, inputVat, settled } = await call<Record<string, number>>(
    ...(['vat_return', last('10-01'), last('12-31')] as const),
  )
  return { outputVat, inputVat, settled }
}

test('two years with the mistakes that people make come to what was worked out by hand', async () => {
  await open(500_000)
  await bill('cups', '11-05', 4, 'bank')
  // As if the company had been here since.
  await db.query('update app.stock_changes set created_at = day where tenant_id = $1', [owner.id])
  await sell('sale', last('11-10'), 10_000, 'credit')
  await spend('rent', '12-01', 2000, 'Rent')
  await voucher('cleaning', '12-15', 100, 'Cleaning')
  await owner.query(
    `insert into cheques (id, direction, cheque_no, party_name, amount, due_date)
     values ('cheque', 'in', '100', 'Noor', 11500, $1)`,
    [last('12-20')],
  )
  for (const status of ['deposited', 'cleared']) await call('move_cheque', 'cheque', status)
  await db.query("update cashbox set date = $1 where id = 'cheque'", [last('12-20')])
  // Mistakes of New Year's Eve.
  await voucher('repairs', '12-31', 700, 'Repairs')
  await type('typed', last('12-31'))

  // January: they are found, VAT is paid, and then a bill comes late.
  await reverse('opening_balances')
  await open(50_000)
  await reverse('manual')
  await call('void_voucher', 'repairs', 'Mistake')
  await settle(900)
  await bill('late', '12-28', 1, 'credit')
  expect(await lastVat()).toEqual({ outputVat: 1500, inputVat: 750, settled: 900 })
  await settle(-150)
  await call('post_inventory_valuation', last('12-31'))
  await close()
  await call('year_close_reverse', year - 1, 'A forgotten invoice')
  await spend('power', '12-30', 300, 'Electricity')
  await close()

  await call('move_cheque', 'cheque', 'bounced')
  await sell('new', today, 200, 'transfer')
  await call('post_inventory_valuation', today)

  const lastYear = {
    // 10,000 less one cup, rent, cleaning and power.
    profit: 6600,
    bank: 50_000 - 4600 + 11_500 - 2000 - 100 - 300,
    balances: { 1010: 54_500, 1200: 4000, 2000: -1150, 2100: -750, 3000: -50_000, 3100: -6600 },
    spent: { Rent: 2000, Cleaning: 100, Electricity: 300 },
  }
  expect(await books(year - 1)).toEqual(lastYear)
  const quarter = { outputVat: 1500, inputVat: 750, settled: 750 }
  expect(await lastVat()).toEqual(quarter)
  expect(await books(year)).toEqual({
    profit: 200 - 1000,
    bank: 54_500 - 11_500 - 750 + 230,
    balances: {
      ...{ 1010: 42_480, 1100: 11_500, 1200: 3000, 2000: -1150, 2100: -30, 3000: -50_000, 3100: -6600 },
      ...{ 4000: -200, 5200: 1000 },
    },
    spent: {},
  })

  // Whatever somebody does to last year now is refused, or counts in this one.
  const asset = "insert into fixed_assets (name, cost, acquisition_date, payment_method) values ('Van', 5, $1, 'bank')"
  const note = { invoice_id: 'sale', reason: 'Mistake' }
  const roads: [string, () => Promise<unknown>, string?][] = [
    ['settings open all', () => owner.query('update period_locks set locked_through = null'), 'year_closed'],
    [
      'settings open December',
      () => owner.query('update period_locks set locked_through = $1', [last('11-30')]),
      'year_closed',
    ],
    ['the lock is deleted', () => owner.query('delete from period_locks'), 'year_closed'],
    ['an expense', () => spend('more', '12-31', 5, 'Rent'), 'period_locked'],
    ['an expense that goes', () => owner.query("delete from expenses where id = 'rent'"), 'period_locked'],
    ['a voucher', () => voucher('another', '12-31', 5, 'Rent'), 'period_locked'],
    ['a bill', () => bill('later', '12-31', 1, 'credit'), 'period_locked'],
    ['an invoice', () => sell('later', last('12-31'), 5, 'cash'), 'period_locked'],
    ['a collection', () => call('record_customer_payment', 'paid', 'Noor', 5, 'bank', last('12-31')), 'period_locked'],
    ['an asset', () => owner.query(asset, [last('12-31')]), 'period_locked'],
    ['the value of the stock', () => call('post_inventory_valuation', last('11-30')), 'period_locked'],
    ['a statement’s date', () => call('reconcile_movements', ['new'], last('12-31')), 'period_locked'],
    ['a statement’s other date', () => call('reconcile_movements', ['rent'], today), 'period_locked'],
    ['a voucher that is voided', () => call('void_voucher', 'cleaning', 'Mistake')],
    ['an entry', () => type('more', last('12-31')), 'period_locked'],
    ['opening balances', () => open(5), 'opening_exists'],
    ['opening balances that go', () => reverse('opening_balances')],
    ['opening balances anew', () => open(5), 'period_locked'],
    ['the closing that goes by itself', () => reverse('year_closing'), 'not_reversible'],
    ['VAT', () => call('post_vat_settlement', `${year - 1}-Q4`, last('12-31'), 5, 'bank'), 'period_locked'],
    [
      'an invoice that is cancelled then',
      () => call('cancel_invoice', { ...note, id: 'n', date: last('12-31') }),
      'period_locked',
    ],
    ['an invoice that is cancelled', () => call('cancel_invoice', { ...note, id: 'n', date: today })],
    ['a bill that is cancelled', () => call('cancel_bill', 'late')],
  ]
  for (const [road, take, refusal] of roads) {
    if (refusal) await expect(take(), road).rejects.toThrow(refusal)
    else await take()
    expect([await books(year - 1), await lastVat()], road).toEqual([lastYear, quarter])
  }
})

test('whatever a company does once a year is closed, its figures stay', async () => {
  const company = await newOwner(db)
  const random = randomNumbers(7919)
  const { tasks, goToMonth } = tasksOf(db, company, random)
  const names = Object.keys(tasks) as (keyof typeof tasks)[]
  const act = async (times: number, refusals: RegExp) => {
    for (let at = 0; at < times; at++) {
      await Promise.resolve(tasks[names[random(names.length)]]()).catch(error => {
        if (!refusals.test(`${error}`)) throw error
      })
    }
  }
  // What a centre sold counts less its later credit notes.
  const figures = () =>
    company.query(
      `select journal_statements('2025-01-01', '2025-12-31') as books, spending_of_year(2025) -> 'spending' as spent,
         vat_return('2025-10-01', '2025-12-31') - '{trend,closedThrough,settled}'::text[] as vat,
         (select sum(amount) from cashbox where date <= '2025-12-31') as money,
         cash_flow_statement('2025-01-01', '2025-12-31') as flows,
         (select jsonb_agg(centre) from (
           select cost_center_id, expenses, payroll from cost_centre_sums('2025-01-01', '2025-12-31') order by 1) as centre)`,
    )
  for (const month of [10, 12]) {
    goToMonth(month)
    await act(100, REFUSALS)
  }
  await company.query('select year_close_post(2025)')
  const closed = await figures()
  await act(200, new RegExp(`period_locked|not_allowed|${REFUSALS.source}`))
  expect(await figures()).toEqual(closed)
}, 60_000)
