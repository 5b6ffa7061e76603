import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { VoucherPage } from '../../../src/accounting/vouchers/voucherPages'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
const draft = (changes: object = {}) => ({
  ...{ id: crypto.randomUUID(), kind: 'receipt', date: '2025-03-01', party_type: 'customer', party_name: ' Noor ' },
  ...{ amount: 250, method: 'cash', terminal: 'Vault', purpose: ' Deposit ', created_by: 'Sara', ...changes },
})
const issue = (by: User, voucher: object) => by.query('select issue_voucher($1)', [voucher])
const cancel = (by: User, id: string, reason = 'Wrong name') => by.query('select void_voucher($1, $2)', [id, reason])
const book = () =>
  owner.query(`select description, amount::float, method, ref, to_char(date, 'YYYY-MM-DD') as date, terminal
    from cashbox order by created_at, date`)
/** What is left on the accounts, but for those that stand at 0. */
const accounts = async () =>
  Object.fromEntries(
    (
      await owner.query(`select account, sum(debit - credit)::float as balance from journal_lines
        group by account having sum(debit - credit) <> 0 order by account`)
    ).map(({ account, balance }) => [account, balance]),
  )

const cases: [string, object, string, string, Record<string, number>][] = [
  ['a receipt from a customer', {}, 'تحصيل من العميل: Noor', 'إلغاء سند RV-000001: Noor', { 1000: 250, 1100: -250 }],
  [
    'a receipt from somebody else',
    { party_type: 'other' },
    'سند قبض: Noor — Deposit (RV-000001)',
    'إلغاء سند RV-000001: Noor — Deposit',
    { 1000: 250, 4000: -250 },
  ],
  [
    'money of the owner',
    { party_type: 'other', account: '3000' },
    'سند قبض: Noor — Deposit (RV-000001)',
    'إلغاء سند RV-000001: Noor — Deposit',
    { 1000: 250, 3000: -250 },
  ],
  [
    'a payment to a supplier',
    { kind: 'payment', party_type: 'supplier', category: 'Rent', method: 'bank' },
    'سداد للمورد: Noor',
    'إلغاء سند PV-000001: Noor',
    { 1010: -250, 2000: 250 },
  ],
  [
    'a payment for an expense',
    { kind: 'payment', party_type: 'employee', category: 'Fuel' },
    'مصروف: Deposit — Noor (PV-000001)',
    'إلغاء سند PV-000001: Noor',
    { 1000: -250, 5000: 250 },
  ],
  [
    'any other payment',
    { kind: 'payment', party_type: 'other', category: ' ' },
    'سند صرف: Noor — Deposit (PV-000001)',
    'إلغاء سند PV-000001: Noor',
    { 1000: -250, 5000: 250 },
  ],
]
test.each(cases)(
  '%s moves its money once, and a void takes back all of it',
  async (_, changes, words, back, posted) => {
    const voucher = draft(changes)
    const sum = Object.values(posted)[0]
    const [ref, method] = [back.split(/[ :]+/)[2], 'method' in changes ? 'bank' : 'cash']
    await issue(owner, voucher)
    await issue(owner, voucher)
    const paid = { description: words, amount: sum, method, ref, date: '2025-03-01', terminal: 'Vault' }
    if (words.startsWith('مصروف')) paid.ref = ''
    expect(await book()).toEqual([paid])
    expect(await accounts()).toEqual(posted)

    await cancel(owner, voucher.id)
    await cancel(owner, voucher.id, ' Wrong name ')
    expect(await book()).toEqual([paid, { ...paid, description: back, amount: -sum, ref }])
    expect(await accounts()).toEqual({})
    const [{ flows }] = await owner.query<{ flows: { rows: { inflow: number; outflow: number }[] } }>(
      'select cash_flow_statement() as flows',
    )
    expect(flows.rows.filter(({ inflow, outflow }) => inflow || outflow)).toEqual([])
    for (const table of ['expenses', 'supplier_payments']) {
      expect((await owner.query(`select coalesce(sum(amount), 0)::int as left from ${table}`))[0].left, table).toBe(0)
    }
    await expect(cancel(owner, voucher.id, 'Another reason')).rejects.toThrow('already_void')
  },
)

test('a supplier who gives back euros at another rate gives back all of them', async () => {
  const euros = { currency_code: 'EUR', functional_currency_code: 'SAR', exchange_rate: 4.4, exchange_rate_date: today }
  const supplier = { supplier_name: 'Noor', date: today }
  const items = [{ id: '1', item_code: 'A', description: 'Marble', qty: 1, unit_price: 1000, tax_rate: 0 }]
  const bill = { id: crypto.randomUUID(), ...supplier, ...euros, items, payment_method: 'credit' }
  await owner.query('select post_purchase($1)', [bill])
  const paid = { id: crypto.randomUUID(), ...supplier, amount: 4400, method: 'bank' }
  await owner.query('select pay_supplier($1)', [paid])
  await owner.query('select cancel_bill($1)', [bill.id])
  expect(await owner.query("select supplier_held_abroad('noor')::int as held")).toEqual([{ held: 4400 }])

  const refund = draft({ party_type: 'supplier', method: 'bank', amount: 4200, settles: 4400 })
  await expect(issue(owner, { ...refund, amount: 3000 })).rejects.toThrow('not_in_full')
  // A colleague has booked some of it meanwhile.
  await expect(issue(owner, { ...refund, settles: 4300 })).rejects.toThrow('not_in_full')
  await issue(owner, refund)
  await issue(owner, refund)
  expect(await accounts()).toEqual({ 1010: -200, 5000: 200 })
  expect(await owner.query("select supplier_held_abroad('noor')::int as held")).toEqual([{ held: 0 }])
  await cancel(owner, refund.id)
  expect(await accounts()).toEqual({ 1010: -4400, 2000: 4400 })
  await issue(owner, draft({ party_type: 'supplier', method: 'bank', amount: 4500, settles: 4400 }))
  expect(await accounts()).toEqual({ 1010: 100, 4000: -100 })
})

test('money is booked on no account that documents keep', async () => {
  for (const account of ['1010', '1100', '2100', '9999']) {
    await expect(issue(owner, draft({ party_type: 'other', account })), account).rejects.toThrow('bad_money_account')
    const movement = { id: crypto.randomUUID(), date: today, description: 'Loan', amount: 5, method: 'bank', account }
    await expect(owner.query('select post_cash_movement($1)', [movement])).rejects.toThrow('bad_money_account')
  }
  await db.query(
    "insert into chart_accounts (tenant_id, code, name_ar, kind) values ($1, '2300', 'قرض', 'liability')",
    [owner.id],
  )
  await issue(owner, draft({ party_type: 'other', account: '2300' }))
  expect(await accounts()).toEqual({ 1000: 250, 2300: -250 })
})

test('a receipt settles what its customer owes, and a void makes them owe it again', async () => {
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 1000, tax_rate: 0 }]
  const sale = { date: '2025-02-01', customer_name: 'Noor', payment_method: 'credit', items }
  await owner.query('select post_invoice($1)', [{ id: crypto.randomUUID(), ...sale }])
  await owner.query("insert into customers (id, name) values ($1, 'Noor')", [`c${owner.id}`])
  const owed = async () => {
    const [{ debt, aged, stated }] = await owner.query(
      `select (select outstanding::float from app.debts()) as debt, (select b90plus::float from app.debt_aging()) as aged,
         (customer_statement($1) ->> 'closing')::float as stated`,
      [`c${owner.id}`],
    )
    return [debt, aged, stated]
  }
  const receipt = draft({ method: 'bank' })
  await issue(owner, receipt)
  // From somebody who only has the customer's name.
  const other = draft({ party_type: 'employee' })
  await issue(owner, other)
  expect(await owed()).toEqual([750, 750, 750])
  await cancel(owner, receipt.id)
  await cancel(owner, other.id)
  expect(await owed()).toEqual([1000, 1000, 1000])
  // The bank's statement has the last word on references.
  await db.query("update cashbox set ref = 'BANK-7' where method = 'bank' and tenant_id = $1", [owner.id])
  expect(await owed()).toEqual([1000, 1000, 1000])
  expect(await accounts()).toMatchObject({ 1100: 1000 })
})

test('a payment to a supplier settles its bills, and a void opens them again', async () => {
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 400, tax_rate: 0 }]
  const terms = { payment_method: 'credit', date: '2025-01-01', due_date: '2025-02-01' }
  await owner.query('select post_purchase($1)', [{ id: crypto.randomUUID(), supplier_name: 'Noor', items, ...terms }])
  const owed = async () => {
    const [{ open, stated }] = await owner.query(
      `select (payables() -> 'totals' ->> 'outstanding')::float as open,
         (supplier_statement('Noor') ->> 'closing')::float as stated`,
    )
    return [open, stated]
  }
  const payment = draft({ kind: 'payment', party_type: 'supplier' })
  await issue(owner, payment)
  expect(await owed()).toEqual([150, 150])
  await cancel(owner, payment.id)
  expect(await owed()).toEqual([400, 400])
})

test('money that goes back moves the account of its party, so that the next document isn’t paid by it', async () => {
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 300, tax_rate: 0 }]
  const terms = { date: '2025-03-05', payment_method: 'credit', due_date: '2025-04-05', items }
  await owner.query("insert into customers (id, name) values ($1, 'Noor')", [`c${owner.id}`])
  // A deposit and an advance, each given back, by whatever spelling.
  const back = draft({ kind: 'payment', party_name: 'NOOR' })
  await issue(owner, draft())
  await issue(owner, back)
  await issue(owner, draft({ kind: 'payment', party_type: 'supplier' }))
  await issue(owner, draft({ party_type: 'supplier' }))
  await owner.query('select post_invoice($1)', [{ id: crypto.randomUUID(), customer_name: 'Noor', ...terms }])
  await owner.query('select post_purchase($1)', [{ id: crypto.randomUUID(), supplier_name: 'Noor', ...terms }])
  const owed = async () =>
    (
      await owner.query(
        `select (select outstanding::float from app.debts()) as debt,
           (customer_statement($1) ->> 'closing')::float as stated, (customer_balances() -> 0 ->> 'closing')::float as listed,
           (payables() -> 'totals' ->> 'outstanding')::float as payable,
           (supplier_statement('Noor') ->> 'closing')::float as due`,
        [`c${owner.id}`],
      )
    )[0]
  expect(await owed()).toEqual({ debt: 300, stated: 300, listed: 300, payable: 300, due: 300 })
  expect(await accounts()).toMatchObject({ 1100: 300, 2000: -300 })
  await cancel(owner, back.id)
  expect(await owed()).toMatchObject({ debt: 50, stated: 50, listed: 50 })
})

test('what a supplier gives back of a bill that was paid is owed again', async () => {
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 300, tax_rate: 0 }]
  const terms = { date: '2025-03-05', payment_method: 'credit', due_date: '2025-04-05', supplier_name: 'Noor', items }
  const bills = [`a ${owner.id}`, `b ${owner.id}`]
  for (const id of bills) await owner.query('select post_purchase($1)', [{ id, ...terms }])
  const paid = { supplier_name: 'Noor', amount: 300, method: 'bank', date: '2025-03-06', purchase_id: bills[1] }
  await owner.query('select pay_supplier($1)', [{ id: `p ${owner.id}`, ...paid }])
  await issue(owner, draft({ party_type: 'supplier', amount: 50 }))
  const [owed] = await owner.query(
    `select (payables() -> 'totals' ->> 'outstanding')::float as payable,
       (supplier_statement('Noor') ->> 'closing')::float as stated`,
  )
  expect(owed).toEqual({ payable: 350, stated: 350 })
  expect(await accounts()).toMatchObject({ 2000: -350 })
})

test('an advance or a salary is seen by that employee, and by those who work with money', async () => {
  const staff_id = `sara ${owner.id}`
  await owner.query("insert into employees (id, name) values ($1, 'Sara')", [staff_id])
  await issue(owner, draft({ kind: 'payment', party_type: 'employee', party_name: 'sara ', purpose: 'Salary' }))
  await issue(owner, draft({ kind: 'payment', party_type: 'employee', party_name: 'Sara', category: 'Wages' }))
  await issue(owner, draft())
  const custody = { id: crypto.randomUUID(), custodian_name: 'Sara', issued_amount: 50, issued_date: today }
  await owner.query("select issue_petty_cash($1, 'en')", [custody])
  const seen = async (login: Parameters<typeof newStaff>[2]) => {
    const user = await newStaff(db, owner, login)
    const tables = ['cashbox', 'cash_vouchers', 'expenses', 'petty_cash_custodies']
    return Promise.all(tables.map(async table => (await user.query(`select from ${table}`)).length))
  }
  expect(await seen({ staff_id: 'omar', permissions: { views: ['scm'] } })).toEqual([1, 1, 0, 0])
  expect(await seen({ staff_id })).toEqual([4, 3, 2, 1])
  expect(await seen({ permissions: { views: ['treasury_bank'] } })).toEqual([4, 3, 2, 1])
})

test('nothing is stored of a voucher whose money can’t be booked', async () => {
  await owner.query("insert into period_locks (locked_through) values ('2025-03-31')")
  await expect(issue(owner, draft())).rejects.toThrow('period_locked')
  await expect(issue(owner, draft({ date: '2205-04-01' }))).rejects.toThrow('unlikely_date')
  expect(await owner.query('select from cash_vouchers')).toEqual([])
  // Its number is still free.
  const open = draft({ date: '2025-04-01' })
  await issue(owner, open)
  expect(await owner.query('select number from cash_vouchers')).toEqual([{ number: 'RV-000001' }])

  // What was issued before is voided in the open period, unless that is closed as well.
  await owner.query('update period_locks set locked_through = $1', [today])
  await expect(cancel(owner, open.id)).rejects.toThrow('period_locked')
  expect(await owner.query('select status from cash_vouchers')).toEqual([{ status: 'issued' }])
  await owner.query("update period_locks set locked_through = '2025-04-30'")
  await cancel(owner, open.id)
})

test.each<[string, object]>([
  ['an amount that rounds to nothing', { amount: 0.004 }],
  ['money that goes the other way', { amount: -5 }],
  ['an amount without an end', { amount: 'Infinity' }],
  ['nobody', { party_name: ' ' }],
  ['no purpose', { purpose: null }],
  ['another way to pay', { method: 'credit' }],
  ['another kind', { kind: 'refund' }],
])('no voucher is issued for %s', async (_, changes) => {
  await expect(issue(owner, draft(changes))).rejects.toMatchObject({ code: expect.stringMatching(/^2[23]/) })
  expect(await book()).toEqual([])
})

test('whoever keeps the money issues vouchers, and administrators alone void them', async () => {
  const cashier = await newStaff(db, owner, { permissions: { views: ['treasury_bank'], approvals: ['finance'] } })
  const seller = await newStaff(db, owner, { permissions: { views: ['sales'] } })
  const manager = await newStaff(db, owner, { is_admin: true })
  const stranger = await newOwner(db)
  const refused = { code: '42501' }

  const voucher = draft({ kind: 'payment', category: 'Fuel', status: 'void', number: 'PV-9' })
  await expect(issue(seller, voucher)).rejects.toMatchObject(refused)
  const treasurer = await newStaff(db, owner, { permissions: { views: ['treasury_bank'] } })
  await expect(issue(treasurer, voucher)).rejects.toThrow('refund_by_voucher')
  await issue(cashier, voucher)
  expect(await seller.query('select number, status from cash_vouchers')).toEqual([
    { number: 'PV-000001', status: 'issued' },
  ])
  await expect(cancel(cashier, voucher.id)).rejects.toMatchObject(refused)
  await expect(cancel(stranger, voucher.id)).rejects.toThrow('already_void')
  await expect(issue(stranger, voucher)).rejects.toMatchObject(refused)
  await expect(cashier.query("update cash_vouchers set status = 'void'")).rejects.toMatchObject(refused)
  await expect(owner.query('delete from cash_vouchers')).rejects.toMatchObject(refused)
  await expect(cancel(manager, voucher.id, ' ')).rejects.toThrow('void_reason')
  // What a voucher made goes with it, and not alone.
  await expect(owner.query('delete from expenses')).rejects.toThrow('expense_of_voucher')
  await cancel(manager, voucher.id)
  await expect(owner.query('delete from expenses where amount < 0')).rejects.toThrow('expense_of_voucher')
  const negative = { id: crypto.randomUUID(), supplier_name: 'Noor', amount: -5, method: 'cash', date: today }
  await expect(owner.query('select pay_supplier($1, true)', [negative])).rejects.toThrow('bad_payment')
})

test('the register finds vouchers, and sums what wasn’t voided', async () => {
  const page = async (question: object = {}) => {
    const asked = Object.keys(question).map((key, at) => `${key} => $${at + 1}`)
    const [{ answer }] = await owner.query<{ answer: VoucherPage }>(
      `select vouchers_page(${asked}) as answer`,
      Object.values(question),
    )
    return { ...answer, numbers: answer.rows.map(({ number }) => number) }
  }
  const wrong = draft({ amount: 30.1, date: today })
  await issue(owner, draft({ amount: 100.25 }))
  await issue(owner, draft({ amount: 20, date: today, party_name: 'أحمد' }))
  await issue(owner, draft({ amount: 7.5, date: today, kind: 'payment', purpose: 'Taxi' }))
  await issue(owner, wrong)
  await cancel(owner, wrong.id)

  expect(await page()).toMatchObject({
    numbers: ['RV-000003', 'RV-000002', 'PV-000001', 'RV-000001'],
    summary: {
      amount: 112.75,
      all: { count: 3, voided: 1, receipts: 120.25, payments: 7.5, receipts_month: 20, payments_month: 7.5 },
    },
  })
  expect(await page({ p_kind: 'receipt', p_limit: 1, p_offset: 1 })).toMatchObject({ count: 3, numbers: ['RV-000002'] })
  expect(await page({ p_from: today, p_issued: true })).toMatchObject({ count: 2, summary: { amount: 12.5 } })
  expect(await page({ p_party: 'احمد' })).toMatchObject({ numbers: ['RV-000002'] })
  expect(await page({ p_q: 'taxi' })).toMatchObject({ numbers: ['PV-000001'] })
  expect(await page({ p_q: '100.25' })).toMatchObject({ numbers: ['RV-000001'] })
  expect(await page({ p_q: 'rv-000003' })).toMatchObject({ numbers: ['RV-000003'] })
  // A heading sorts all vouchers, and not those of a page.
  const bySum = { p_sort: 'signed', p_limit: 2 }
  expect(await page(bySum)).toMatchObject({ numbers: ['PV-000001', 'RV-000002'] })
  expect(await page({ ...bySum, p_dir: 'desc', p_offset: 1 })).toMatchObject({ numbers: ['RV-000003', 'RV-000002'] })
  await expect(page({ p_sort: 'tenant_id' })).rejects.toThrow('no order')
  const stranger = await newOwner(db)
  expect(await stranger.query("select vouchers_page() -> 'count' as count")).toEqual([{ count: 0 }])
})

test('no statement is waited for that tells of an opening balance', async () => {
  await owner.query("insert into bank_accounts (bank_name) values ('SNB')")
  const opening = [{ account: '1010', debit: 900, credit: 0, terminal: 'SNB' }]
  await owner.query("select post_opening_balances('2025-01-01', $1)", [JSON.stringify(opening)])
  await issue(owner, draft({ method: 'bank', terminal: 'SNB' }))
  const [{ figures }] = await owner.query<{ figures: { accounts: object[] } }>('select treasury_balances() as figures')
  expect(figures.accounts).toMatchObject([{ balance: 1150, unreconciled: 1 }])
})
