import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { todayISO } from '../../../src/foundation/text/dates'
import { newOperator, type User } from '../../callers'

// The operator works at two consoles, and presses twice.

let db: Awaited<ReturnType<typeof realPostgres>>
let operator: User
beforeAll(async () => {
  db = await realPostgres()
  operator = await newOperator(db)
})
beforeEach(() => db.query('truncate platform_revenue, platform_invoices, app.platform_numbers cascade'))
afterAll(() => db.close())

const atOnce = (calls: (() => Promise<unknown>)[]) => Promise.allSettled(calls.map(call => call()))
const succeeded = (results: PromiseSettledResult<unknown>[]) =>
  results.filter(({ status }) => status === 'fulfilled').length

const SELLER = { vat_number: '310000000000003' }

test('each payment gets one invoice, and no number is left out, while one of them is deleted', async () => {
  await db.query(
    "insert into platform_revenue (id, date, amount) select n::text, '2026-03-01', 115 from generate_series(1, 60) as n",
  )
  const issue = (payment: string | null) => () =>
    operator.query('select platform_invoice_payments($1, $2) as n', [payment, SELLER])
  await atOnce([
    ...[issue(null), issue('7'), issue(null), issue('7')],
    () => operator.query("delete from platform_revenue where id in ('7', '40')"),
    ...[issue('40'), issue(null)],
  ])
  await issue(null)()
  const [{ payments, invoices, last }] = (
    await db.query<Record<string, unknown>>(`
      select (select count(*)::int from platform_revenue) as payments, count(distinct revenue_id)::int as invoices,
        max(right(number, 7))::int as last
      from platform_invoices join platform_revenue on platform_revenue.id = revenue_id`)
  ).rows
  expect(invoices).toBe(payments)
  expect(last).toBe(payments)
})

test('an invoice is paid, credited or voided, never all of it at the same moment', async () => {
  const today = todayISO()
  for (let round = 0; round < 8; round++) {
    const id = `invoice ${round}`
    await operator.query('select platform_issue_invoice($1, 100, true, $2)', [{ id, issue_date: today }, SELLER])
    const settle = () => operator.query("select platform_record_invoice_payment($1, $2, 'cash', null)", [id, today])
    const cancel = () => operator.query('select platform_void_invoice($1)', [id])
    const credit = (note: number) => () =>
      operator.query("select platform_credit_invoice($1, $2, $3, 60, '')", [`note ${round} ${note}`, id, today])
    const results = await atOnce([settle, cancel, credit(1), settle, credit(2)])
    const [{ status, notes, payments }] = (
      await db.query<Record<string, unknown>>(
        `select status, (select count(*)::int from platform_invoices where original_id = $1) as notes,
           (select count(*)::int from platform_revenue where id = invoice.revenue_id) as payments
         from platform_invoices as invoice where id = $1`,
        [id],
      )
    ).rows
    if (status === 'void') expect([succeeded(results), notes, payments]).toEqual([1, 0, 0])
    else expect([succeeded(results), status, notes, payments]).toEqual([3, 'paid', 1, 1])
  }
  expect((await db.query('select id from platform_revenue where invoice_net is null')).rows).toEqual([])
})
