import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('cashiers who collect a whole plan at the same moment write one receipt for each instalment, and complete it', async () => {
  const owner = await newOwner(db)
  const plan = {
    id: owner.id,
    customer_name: 'Noor',
    total: 90,
    count: 3,
    frequency: 'monthly',
    first_due: '2026-01-01',
  }
  await owner.query('select create_installment_plan($1)', [plan])
  const dues = await owner.query('select id from installments')

  const collections = await Promise.allSettled(
    [1, 2, 3, 4].flatMap(cashier =>
      dues.map(({ id }) => owner.query("select collect_installment($1, $2, 30, 30, 'cash')", [`${cashier} ${id}`, id])),
    ),
  )
  expect(collections.filter(({ status }) => status === 'fulfilled')).toHaveLength(3)
  expect(await owner.query('select amount::int from cashbox')).toEqual([30, 30, 30].map(amount => ({ amount })))
  expect(await owner.query('select status from installment_plans')).toEqual([{ status: 'completed' }])
})

test('one receipt sent for two instalments at the same moment settles one of them', async () => {
  const owner = await newOwner(db)
  const plan = { customer_name: 'Noor', total: 60, count: 2, frequency: 'monthly', first_due: '2026-01-01' }
  const tries = Array.from({ length: 12 }, (_, at) => `${owner.id} ${at}`)
  for (const id of tries) await owner.query('select create_installment_plan($1)', [{ ...plan, id }])

  for (const id of tries) {
    const dues = await owner.query('select id from installments where plan_id = $1', [id])
    await Promise.allSettled(
      dues.map(due => owner.query("select collect_installment($1, $2, 30, 30, 'cash')", [`receipt ${id}`, due.id])),
    )
  }
  const [books] = await owner.query(
    'select (select sum(paid_amount)::int from installments) as settled, (select sum(amount)::int from cashbox) as received',
  )
  expect(books).toEqual({ settled: 360, received: 360 })
})

test('what several forms book at the same moment settles all instalments together', async () => {
  const owner = await newOwner(db)
  const items = [{ id: 'l', qty: 1, unit_price: 90, tax_rate: 0, vat_category: 'Z' }]
  const sale = { customer_name: 'Noor', date: '2026-01-01', payment_method: 'credit', items }
  const plan = { customer_name: 'Noor', total: 90, count: 3, frequency: 'monthly', first_due: '2026-01-01' }
  for (let at = 0; at < 5; at++) {
    const id = `${owner.id} ${at}`
    const [{ number }] = await owner.query("select post_invoice($1) -> 'document' ->> 'number' as number", [
      { ...sale, id },
    ])
    await owner.query('select create_installment_plan($1)', [{ ...plan, id: `plan ${id}`, invoice_number: number }])
    const [{ due }] = await owner.query('select id as due from installments where plan_id = $1 and seq = 3', [
      `plan ${id}`,
    ])
    const voucher = { id: `voucher ${id}`, kind: 'receipt', date: '2026-01-02', party_type: 'customer' }
    await Promise.all([
      owner.query("select collect_installment($1, $2, 30, 30, 'cash')", [`receipt ${id}`, due]),
      owner.query('select issue_voucher($1)', [
        { ...voucher, party_name: 'Noor', amount: 30, method: 'cash', purpose: 'Account' },
      ]),
      owner.query("select record_customer_payment($1, 'Noor', 30, 'bank', '2026-01-02')", [`transfer ${id}`]),
    ])
  }
  expect(await owner.query('select status, count(*)::int from installment_plans group by status')).toEqual([
    { status: 'completed', count: 5 },
  ])
})
