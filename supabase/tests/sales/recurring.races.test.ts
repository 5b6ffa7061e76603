import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('however many bill the same templates at once, each cycle becomes one invoice', async () => {
  const owner = await newOwner(db)
  const permissions = { views: ['invoices'], approvals: ['finance'] }
  const accountants = await Promise.all(Array.from({ length: 4 }, () => newStaff(db, owner, { permissions })))
  await owner.query("insert into customers (name, credit_limit) values ('Noor', 100), ('Sara', 100)")
  await owner.query("insert into inventory (id, code, name, qty) values ('a', 'A', 'A', 0), ('b', 'B', 'B', 0)")
  const line = (id: string) => ({ id, item_code: id, qty: 1, unit_price: 100 })
  const templates = Array.from({ length: 10 }, (_, at) => `rent ${at}`)
  for (const [at, id] of templates.entries()) {
    await owner.query(
      `insert into recurring_invoices (id, title, customer_name, frequency, start_date, open_ended, items)
       values ($1, $1, $2, 'weekly', current_date - 15, true, $3)`,
      [id, at % 2 ? 'Noor' : 'Sara', at % 3 ? [line('A'), line('B')] : [line('B'), line('A')]],
    )
  }
  await owner.query("update recurring_invoices set mode = 'auto'")

  const { rows } = await db.query<{ command: string }>(
    "select command from cron.job where jobname = 'recurring-invoices'",
  )
  const answers = await Promise.all([
    ...[1, 2, 3].map(() => db.exec(rows[0].command)),
    ...accountants.map(async (accountant, place) => {
      for (const id of place % 2 ? templates : templates.toReversed()) {
        await accountant.query('select recurring_issue_now($1)', [id])
        await accountant.query('select post_invoice($1)', [
          {
            ...{ id: `${place} ${id}`, date: '2026-05-02', customer_name: 'Noor', payment_method: 'cash' },
            items: [line('B'), line('A')],
          },
        ])
      }
    }),
  ])
  expect(answers).toHaveLength(7)

  const [found] = await owner.query(
    `select count(*)::int as invoices, count(distinct payment_ref)::int as cycles, max(number) as last,
       (select array_agg(distinct runs_done || status) from recurring_invoices) as templates,
       (select jsonb_object_agg(outcome, count) from (select outcome, count(*) from recurring_runs group by 1) as runs) as runs,
       (select array_agg(qty::int) from inventory) as stock
     from invoices`,
  )
  expect(found).toEqual({
    ...{ invoices: 30 + 40, cycles: 30, last: 'INV-000070', templates: ['3active'], runs: { generated: 30 } },
    stock: [-30 - 40, -30 - 40],
  })
})
