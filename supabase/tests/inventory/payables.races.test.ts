/*
 * Sends rival payments to one database at the same moment and checks that a debt is settled once,
 * however many try. Each test books its bills for a fresh owner, starts the calls together and
 * collects both successes and refusals. What then stands in the cash book tells whether a second
 * payment slipped through.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('a bill that many pay at the same moment is paid once', async () => {
  const owner = await newOwner(db)
  const supplier = { supplier_name: 'Amal', date: '2026-05-02' }
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 100, tax_rate: 0 }]
  const id = randomUUID()
  await owner.query('select post_purchase($1)', [{ ...supplier, id, items, payment_method: 'credit' }])
  // Half of the twelve name the bill and half leave it null, so both ways of paying compete for
  // the same 100. One takes it all, which leaves eleven refusals.
  const payments = await Promise.allSettled(
    Array.from({ length: 12 }, (_, place) =>
      owner.query('select pay_supplier($1)', [
        { ...supplier, id: randomUUID(), amount: 100, method: 'bank', purchase_id: place % 2 ? id : null },
      ]),
    ),
  )
  const refused = payments.flatMap(payment => (payment.status === 'rejected' ? [`${payment.reason}`] : []))
  expect(refused).toHaveLength(11)
  for (const reason of refused) expect(reason).toContain('more_than_owed')
  expect(await owner.query("select sum(amount) from cashbox where description ~ 'Amal'")).toEqual([{ sum: '-100.00' }])
})

test('who pays under the former name of a supplier waits for a payment under the new one', async () => {
  const owner = await newOwner(db)
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 100, tax_rate: 0 }]
  const bill = { id: randomUUID(), supplier_name: 'Amal', date: '2026-05-02', payment_method: 'credit', items }
  await owner.query('select post_purchase($1)', [bill])
  await owner.query("insert into suppliers (name) values ('Amal')")
  // Renaming after the bill was posted gives one debt of 100 that can be reached under two names.
  await owner.query("update suppliers set name = 'Amal Trading'")
  const paymentTo = (supplier_name: string) => [
    { id: randomUUID(), supplier_name, date: bill.date, amount: 100, method: 'bank' },
  ]
  let second: Promise<unknown> | undefined
  await owner.run(async tx => {
    await tx.query('select pay_supplier($1)', paymentTo('Amal Trading'))
    // Not awaited here: it may be waiting for this very transaction, which would then never end.
    // The catch turns a refusal into text for the check below.
    second = owner.query('select pay_supplier($1)', paymentTo('Amal')).catch(String)
    // Goes on after 300 ms if the second payment is still waiting, or at once if it has already
    // ended.
    await Promise.race([second, new Promise(resolve => setTimeout(resolve, 300))])
  })
  expect(await second).toContain('more_than_owed')
})

test('of many who settle a debt in euros at once one does, and many take that back once', async () => {
  const owner = await newOwner(db)
  const date = '2026-05-02'
  const euros = { currency_code: 'EUR', functional_currency_code: 'SAR', exchange_rate: 4.1, exchange_rate_date: date }
  const items = [{ id: 'l', description: 'Marble', qty: 100, unit_price: 100, tax_rate: 0 }]
  // 100 pieces at 100 euros and a rate of 4.1 make 41,000 riyals, the sum that p_settles names
  // below. Paying 44,000 leaves a difference of 3000.
  const document = { date, payment_method: 'credit', items, ...euros }
  await owner.query('select post_purchase($1)', [{ ...document, id: randomUUID(), supplier_name: 'Torino' }])
  await owner.query('select post_invoice($1)', [{ ...document, id: randomUUID(), customer_name: 'Noor' }])
  const ways = {
    supplier: (id: string) =>
      owner.query('select pay_supplier($1, p_settles => 41000)', [
        { id, supplier_name: 'Torino', date, amount: 44_000, method: 'bank' },
      ]),
    customer: (id: string) =>
      owner.query("select record_customer_payment($1, 'Noor', 44000, 'bank', $2, p_settles => 41000)", [id, date]),
  }
  for (const [party, settle] of Object.entries(ways)) {
    const ids = Array.from({ length: 6 }, () => randomUUID())
    const settled = await Promise.allSettled(ids.map(settle))
    const [paid, ...others] = ids.filter((_, at) => settled[at].status === 'fulfilled')
    expect([party, others]).toEqual([party, []])
    // Promise.all fails on a single refusal, so all six calls must succeed, though one of them
    // does the work.
    await Promise.all(ids.map(() => owner.query('select take_back_payment($1)', [paid])))
    const booked = await owner.query(
      `select abs(amount)::float as amount, abs(difference)::float as difference from cashbox
       where party_kind = $1 and difference <> 0`,
      [party],
    )
    // Two rows are the payment and its one reversal; abs makes them equal. A second reversal would
    // add a third.
    expect(booked).toEqual(Array(2).fill({ amount: 44_000, difference: 3000 }))
  }
})
