/*
 * Checks what the database adds up and refuses for an operator's payments, expenses and invoices.
 * One database and one operator serve every test, and the three tables are emptied before each, so
 * a test can read or update them without a where clause. Setup rows mostly go in through db, while
 * the questions and most refusals under test go through the operator or, at the end, through a
 * company's owner.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOperator, newOwner, type User } from '../../callers'

let db: PGlite
let operator: User
beforeAll(async () => {
  db = await testDatabase()
  operator = await newOperator(db)
})
beforeEach(() => db.exec('truncate platform_revenue, platform_expenses, platform_invoices cascade'))

/**
 * Goes through db because the rows name a source: the operator's own insert with source 'gateway'
 * ends in 'permission denied' further down.
 */
const payment = (values: string) =>
  db.query(`insert into platform_revenue (date, tenant_email, amount, source) values ${values}`)
const cost = (values: string) => db.query(`insert into platform_expenses (date, category, amount) values ${values}`)

test('each month counts whole amounts, who paid, and what looks wrong', async () => {
  // February comes to 100 + 50 + 7 + 20 = 177: the -20 counts by its size and is reported as one
  // negative row. Ali's two spellings are one payer and Sara is the second, while the blank
  // address is the one unknown row.
  await payment(`
    ('2025-02-28', ' Ali@najd.test', 100, 'manual'), ('2025-02-01', 'ali@najd.test ', 50, 'manual'),
    ('2025-02-10', '  ', 7, 'manual'), ('2025-02-11', 'sara@asir.test', -20, 'gateway'),
    ('2025-03-01', 'ali@najd.test', 1, 'manual'), ('2024-12-31', 'ali@najd.test', 999, 'manual')`)
  // Marketing joins opex, 30 + 5 = 35, and vat joins liabilities, 100 + 8 = 108. The cost of 1 May
  // lies just past the last month asked for.
  await cost(`('2025-02-03', 'marketing', 30), ('2025-02-04', 'opex', 5), ('2025-02-05', 'gateway', 2.5),
    ('2025-04-29', 'vat', 100), ('2025-04-30', 'liabilities', 8), ('2025-05-01', 'cloud', 9)`)
  const none = { revenue: 0, opex: 0, liabilities: 0, cloud: 0, gateway: 0 }
  const calm = { paying_tenants: 0, negative_rows: 0, unknown_rows: 0 }
  // January is asked for too, but has no rows, so the answer leaves it out instead of giving
  // zeros.
  const [{ flows }] = await operator.query("select platform_flows('2025-01', '2025-04', true) as flows")
  expect(flows).toEqual([
    {
      ...{ ...none, month: '2025-02', revenue: 177, opex: 35, gateway: 2.5 },
      ...{ paying_tenants: 2, negative_rows: 1, unknown_rows: 1 },
    },
    { ...none, ...calm, month: '2025-03', revenue: 1, paying_tenants: 1 },
    { ...none, ...calm, month: '2025-04', liabilities: 108 },
  ])
  // Not bound to the range above: May 2025 and December 2024 appear as well, newest first.
  expect(await operator.query('select platform_months() as months')).toEqual([
    { months: ['2025-05', '2025-04', '2025-03', '2025-02', '2024-12'] },
  ])
})

test('pages from before VAT payments could be noted have a name for whatever they are told of them', async () => {
  await cost("('2025-04-29', 'vat', 100)")
  const [{ listed, journal }] = await operator.query<Record<'listed' | 'journal', { category: string }[]>>(`
    select platform_expenses_page() -> 'rows' as listed, platform_journal('2025-04-01', '2025-04-30', '') as journal`)
  expect([listed, journal]).toMatchObject([[{ category: 'liabilities', pays_vat: true }], [{ account: 'vat_out' }]])
})

test('what a provider took in stays, and so does what a tax invoice records, until it is void', async () => {
  const note = (amount: number) =>
    operator.query<{ id: string }>(
      "insert into platform_revenue (date, amount, method) values ('2025-02-01', $1, 'cash') returning id",
      [amount],
    )
  // Returns the id so that a delete that went through can be told from one that matched no row.
  const remove = (id: string) => operator.query('delete from platform_revenue where id = $1 returning id', [id])
  await payment("('2025-02-01', null, 100, 'gateway')")
  const provided = await operator.query<{ id: string }>('select id from platform_revenue')
  await expect(remove(provided[0].id)).rejects.toThrow('provider_payment_stays')

  const [{ id }] = await note(115)
  const invoice = (number: string, revenue: string) =>
    db.query(
      `insert into platform_invoices (number, kind, status, issue_date, description, vat_percent, net, vat, total, revenue_id)
       values ($1, 'invoice', 'paid', '2025-02-01', 'Service', 15, 100, 15, 115, $2)`,
      [number, revenue],
    )
  await invoice('1', id)
  await expect(invoice('2', id)).rejects.toThrow('one_invoice_per_payment')
  await expect(remove(id)).rejects.toThrow('invoiced_payment_stays')
  // Voids the only invoice there is, as number 2 was refused. The payment can then be deleted, and
  // number 3 can no longer be tied to it.
  await db.exec("update platform_invoices set status = 'void'")
  expect(await remove(id)).toEqual([{ id }])
  await expect(invoice('3', id)).rejects.toThrow('payment_is_gone')

  await expect(note(-5)).rejects.toThrow('payment_above_zero')
  await expect(note(0.005)).rejects.toThrow('amount_check')
  await expect(
    operator.query("insert into platform_revenue (date, amount, source) values ('2025-02-01', 5, 'gateway')"),
  ).rejects.toThrow('permission denied')
  await expect(operator.query('update platform_revenue set amount = 1')).rejects.toThrow('permission denied')
})

test('a company sees nothing of it', async () => {
  // Without this row the empty answer below would prove nothing. Reading the table gives no rows
  // and no error, while the procedures refuse aloud.
  await payment("('2025-02-01', null, 100, 'manual')")
  const owner = await newOwner(db)
  expect(await owner.query('select * from platform_revenue')).toEqual([])
  await expect(owner.query("select platform_flows('2025-01', '2025-12')")).rejects.toThrow('not_authorized')
  await expect(owner.query('select platform_months()')).rejects.toThrow('not_authorized')
})
