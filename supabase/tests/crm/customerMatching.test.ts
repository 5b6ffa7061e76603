/*
 * Checks two database rules without any company user: which invoice statuses count in statements,
 * and which customer app.collections reads from a cashbox movement.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const answer = async (sql: string, values: unknown[]) =>
  (await db.query<{ answer: unknown }>(`select ${sql} as answer`, values)).rows[0].answer

test.each([
  ['active', true],
  [null, true],
  ['Void', false],
  ['CANCELLED', false],
])('an invoice that is %s stands in statements: %s', async (status, stands) => {
  expect(await answer('app.in_statements($1)', [status])).toBe(stands)
})

const party = { party_kind: 'customer', party_name: 'Noor' }
// A customer in the party columns wins over the name in the description. Without those columns the
// name is what follows the first colon, so "Noor: Trading" stays whole.
test.each([
  ['تحصيل من العميل: Noor: Trading', {}, 'Noor: Trading'],
  ['تحصيل من العميل: ', {}, ''],
  ['تحصيل من العميل: Somebody', party, 'Noor'],
  ['إلغاء سند RV-7: Noor', { ...party, document_kind: 'cash_vouchers' }, 'Noor'],
  ['تحصيل من العميل: Noor', { party_kind: 'supplier', party_name: 'Noor' }, ''],
  ['فاتورة مبيعات 7', { ...party, document_kind: 'invoices' }, ''],
  ['فاتورة مبيعات 7: Noor', {}, ''],
])('%s (%j) moves the account of %s', async (description, columns, payer) => {
  // The query on app.collections has no filter, so each movement is rolled back lest the next case
  // find it too.
  await db.transaction(async ({ query, rollback }) => {
    const row = {
      id: 'paid',
      tenant_id: randomUUID(),
      date: '2026-02-02',
      amount: 5,
      method: 'cash',
      description,
      ...columns,
    }
    await query(
      `insert into cashbox (${Object.keys(row)}) values (${Object.keys(row).map((_, at) => `$${at + 1}`)})`,
      Object.values(row),
    )
    const { rows } = await query<{ payer: string }>('select customer_name as payer from app.collections')
    // An empty list joins to an empty string, which is how a movement that yields no payer matches
    // the cases that expect none.
    expect(rows.map(({ payer }) => payer).join()).toBe(payer)
    await rollback()
  })
})
