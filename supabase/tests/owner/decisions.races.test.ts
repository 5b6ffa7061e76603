import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOperator, newOwner, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let operators: User[]
beforeAll(async () => {
  db = await realPostgres()
  operators = [await newOperator(db), await newOperator(db, 'recovery')]
})
afterAll(() => db.close())

test('of two operators who decide at the same moment one does, and the other hears of it', async () => {
  const owner = await newOwner(db)
  const asked = [
    `insert into unlock_requests (feature, requester_name, requester_title, requester_id_number, letter_version, letter_text)
     values ('coa', 'Ali bin Saad', 'CEO', '1234567890', '1', 'Letter')`,
    `insert into service_requests (kind, title, form) values ('change', 'Tickets', '{}')`,
  ]
  for (const request of asked) await owner.query(request)
  for (const [sql, ...statuses] of [
    ["update unlock_requests set status = $1, decision_note = 'x' returning id", 'approved', 'rejected'],
    ['update service_requests set status = $1 where updated_at is null returning id', 'quoted', 'declined'],
  ]) {
    const answers = await Promise.allSettled(operators.map((operator, at) => operator.query(sql, [statuses[at]])))
    const decided = answers.filter(answer => answer.status === 'fulfilled' && answer.value.length === 1)
    expect([sql, decided.length]).toEqual([sql, 1])
  }
})

test('a payment is deleted, or its invoice is stored, never both', async () => {
  const [operator] = operators
  for (let round = 0; round < 8; round++) {
    const id = crypto.randomUUID()
    await operator.query("insert into platform_revenue (id, date, amount) values ($1, '2026-01-01', 115)", [id])
    const answers = await Promise.allSettled([
      operator.query('delete from platform_revenue where id = $1', [id]),
      db.query(
        `insert into platform_invoices (number, kind, status, issue_date, description, vat_percent, net, vat, total, revenue_id)
         values ($1, 'invoice', 'paid', '2026-01-01', 'Service', 15, 100, 15, 115, $1)`,
        [id],
      ),
    ])
    expect(answers.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  }
})
