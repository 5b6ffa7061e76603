import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { todayISO } from '../../../src/foundation/text/dates'
import { CHECKS } from '../../bookkeeping'
import { newOwner, type User } from '../../callers'
import { payMonth } from '../hr/payrollRun'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
})
afterAll(() => db.close())

const DAY = '2026-04-01'
const call = async <Answer>(procedure: string, ...values: unknown[]) => {
  const [{ answer }] = await owner.query<{ answer: Answer }>(
    `select to_jsonb(${procedure}(${values.map((_, at) => `$${at + 1}`)})) as answer`,
    values,
  )
  return answer
}
/** What is left on the accounts, but for those that stand at 0. */
const accounts = async (): Promise<Record<string, number>> =>
  Object.fromEntries(
    (
      await owner.query(`select account, sum(debit - credit)::float as balance from journal_lines
        group by account having sum(debit - credit) <> 0 order by account`)
    ).map(({ account, balance }) => [account, balance]),
  )

/** The accounts, and what reports list as spent. */
const figures = async () => {
  const { categories } = await call<{ categories: object[] }>('cash_position', DAY)
  const { expenses } = await call<{ expenses: { category: string; amount: number }[] }>(
    ...(['profit_and_loss', '2026-01-01', '2026-12-31'] as const),
  )
  const { spending } = await call<{ spending: { category: string; amount: number }[] }>('spending_of_year', 2026)
  const listed = [expenses, spending].map(rows => rows.map(({ category, amount }) => `${category} ${amount}`).sort())
  return { accounts: await accounts(), categories, listed }
}

const expense = (id: string, amount: number, category: string) =>
  call('post_expense', { id, description: id, amount, category, date: DAY, method: 'bank' })
const voucher = (id: string, amount: number, more: object) =>
  call('issue_voucher', {
    ...{
      id,
      kind: 'payment',
      date: DAY,
      party_type: 'other',
      party_name: 'Staff',
      purpose: id,
      method: 'bank',
      amount,
    },
    ...more,
  })
const voided = (id: string) => call('void_voucher', id, 'Mistake')
const deleted = (id: string) => owner.query('delete from expenses where id = $1', [id])

const carry = (id: string, from_method: string, to_method: string) =>
  call('move_own_money', { id, date: DAY, amount: 2000, from_method, to_method })
const sale = {
  ...{ id: 'sale', date: DAY, customer_name: 'Huda', payment_method: 'credit' },
  items: [{ id: 'line', description: 'Chairs', qty: 4, unit_price: 250, tax_rate: 15 }],
}

/** What a company pays and moves beside its daily documents, each with its way back. */
const ways: Record<string, { there: () => Promise<unknown>; back: () => Promise<unknown> }> = {
  'what there was before': {
    there: () =>
      call(
        'post_opening_balances',
        '2026-01-01',
        JSON.stringify([
          { account: '1000', debit: 5000 },
          { account: '1010', debit: 50_000 },
          { account: '1100', debit: 500, party_name: 'Najd' },
          { account: '1100', debit: 700, party_name: 'Huda' },
          { account: '1100', debit: 900, party_name: 'Salem' },
          { account: '2000', credit: 300, party_name: 'Gulf' },
          { account: '2000', credit: 400, party_name: 'Rima' },
        ]),
      ),
    back: () =>
      owner.query(`select reverse_journal_entry(id, id || ' back', '2026-01-01', '')
        from journal_entries where source = 'opening_balances'`),
  },
  'an old supplier': {
    there: () => voucher('gulf', 300, { party_type: 'supplier', party_name: 'Gulf' }),
    back: () => voided('gulf'),
  },
  'an old customer': {
    there: () => voucher('najd', 500, { kind: 'receipt', party_type: 'customer', party_name: 'Najd', method: 'cash' }),
    back: () => voided('najd'),
  },
  'a sale to another one': {
    there: () => call('post_invoice', sale),
    back: () =>
      call('post_invoice_note', {
        ...{ id: 'sale back', invoice_id: 'sale', type: 'credit', date: DAY, reason: 'Returned', items: sale.items },
      }),
  },
  'an asset that was bought and sold': {
    there: async () => {
      await owner.query(`insert into fixed_assets (id, name, acquisition_date, cost, vat_amount, payment_method)
        values ('van', 'Van', '2026-04-01', 10000, 1500, 'bank')`)
      await call('dispose_asset', 'van', 4000, 'bank', 600)
    },
    back: () => owner.query("select cancel_asset('van')"),
  },
  'cash that was taken to the bank': {
    there: () => carry('carried', 'cash', 'bank'),
    back: () => carry('carried back', 'bank', 'cash'),
  },
  wages: {
    there: () => voucher('wages', 8250, { category: 'Salaries & Wages' }),
    back: () => voided('wages'),
  },
  'a salary that came back': {
    there: () => voucher('returned', 2750, { kind: 'receipt', category: 'Salaries & Wages' }),
    back: () => voided('returned'),
  },
  'social insurance': {
    there: () => expense('gosi', 1815, 'Social insurance (GOSI)'),
    back: () => deleted('gosi'),
  },
  'the award of a leaver': {
    there: () => voucher('award', 9000, { party_type: 'employee', party_name: 'Omar', category: 'End-of-service pay' }),
    back: () => voided('award'),
  },
}

test('whatever is owed is paid once, whatever is taken back is gone, and all reports agree', async () => {
  const cards = { sara: '1023456789', omar: '1034567890', noor: '1045678901' }
  for (const [id, card] of Object.entries(cards)) {
    const name = id[0].toUpperCase() + id.slice(1)
    await owner.query(
      "insert into employees (id, name, national_id, salary, hire_date) values ($1, $2, $3, 3000, '2020-01-01')",
      [id, name, card],
    )
  }
  const shares = { employee: '250', employer: '355' }
  const run = await payMonth(owner, '2026-03', { shares: { sara: shares, omar: shares, noor: shares } })
  await call('record_salary_transfer', {
    ...{ id: 'transfer', run_id: run.id, bank_key: 'rajhi', bank_name: 'الراجحي', bank_ref: 'B1' },
    ...{ transferred_on: DAY, bank_debited: 8250, rejected: [cards.sara] },
  })
  await expense('mistake', 500, 'Rent')
  await deleted('mistake')

  const before: Awaited<ReturnType<typeof figures>>[] = []
  for (const { there } of Object.values(ways)) {
    before.push(await figures())
    await there()
  }
  const books = await accounts()
  expect(books).toEqual({
    ...{ 1000: 3500, 1010: 28_485, 1100: 2750, 2100: 750, 4000: -1000, 5100: 6000, 5300: 19_065 },
    2000: -2750 - 400, // Sara's wage is all that staff still have to get, and Rima the only old supplier.
    3000: -56_400, // what the company began with
  })
  const owing = async (procedure: string, name: string) =>
    Object.fromEntries(
      (await call<Record<string, unknown>[]>(procedure))
        .filter(({ closing }) => closing)
        .map(row => [row[name], row.closing]),
    )
  expect(await owing('customer_balances', 'name')).toEqual({ Huda: 1850, Salem: 900 })
  expect(await owing('supplier_balances', 'supplier')).toEqual({ Rima: 400 })

  const period = { p_from: '2026-01-01', p_to: todayISO() } // the van was sold today
  const flows = await call<{ rows: { section: string }[] }>('cash_flow_statement', period.p_from, period.p_to)
  expect(flows.rows.filter(({ section }) => section === 'financing')).toEqual([])
  const derived = await call<Record<string, number>>('derived_balance', period.p_from, period.p_to)
  // The van lost value by the month until it was sold.
  const [{ spent }] = await owner.query<{ spent: number }>(
    'select (9000 + sum(amount))::float as spent from depreciation_runs',
  )
  expect(spent).toBeGreaterThan(9000)
  expect(derived).toMatchObject({ expensesTotal: spent, payrollTotal: 10065, bankBalance: books[1010] })
  expect(await call('vat_return', period.p_from, period.p_to)).toMatchObject({ outputVat: 750, inputVat: 1500 })
  expect(derived).toMatchObject({ outputVat: 750, inputVat: 1500, netSalesRevenue: 1000 })
  expect(derived.accountsReceivable).toBe(books[1100] ?? 0)
  for (const { check_key, operational, ledger } of await owner.query(CHECKS, [null, null])) {
    expect(ledger, `${check_key}`).toBe(operational)
  }

  for (const { back } of Object.values(ways).toReversed()) {
    await back()
    expect(await figures()).toEqual(before.pop())
  }
})
