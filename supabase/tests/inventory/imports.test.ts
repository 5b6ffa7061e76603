/*
 * Follows one import in euros from order and advance to bill, payments and receipt, with the books
 * kept in riyals. The steps stand in a table and run in order on one company, each building on the
 * one before. After each, standing() reads what two creditors are owed and three ledger sums, and
 * these must equal the figures beside the step. The cost of the goods is checked at the end, when
 * they arrive.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { PayablesAging } from '../../../src/inventory/jsonColumns'
import { newOwner } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const euros = (exchange_rate: number, date: string) => ({
  ...{ currency_code: 'EUR', functional_currency_code: 'SAR', exchange_rate, exchange_rate_date: date, date },
})
const marble = { id: 'l', item_code: 'M', description: 'Marble', qty: 100, unit_price: 100, tax_rate: 0 }

test('the quarter of an importer: each step leaves what was worked out by hand', async () => {
  const owner = await newOwner(db)
  const id = (name: string) => `${name}-${owner.id}`
  const call = (procedure: string, ...args: unknown[]) =>
    owner.query(`select ${procedure}(${args.map((_, at) => `$${at + 1}`)})`, args)
  // `settles` is the debt that the payment clears when this differs from the money paid; with null
  // no such amount is given. The difference is booked as an exchange gain or loss.
  const pay = (
    name: string,
    supplier_name: string,
    amount: number,
    date: string,
    advance: boolean,
    settles: number | null,
  ) => call('pay_supplier', { id: id(name), supplier_name, amount, date, method: 'bank' }, advance, settles)

  const order = { id: id('order'), supplier_name: 'Torino', items: [marble], freight_cost: 4000 }
  await call('save_purchase_order', { ...order, ...euros(4.1, '2026-04-01') })
  for (const step of ['draft', 'awaiting_approval']) await call('advance_purchase_order', order.id, step)
  const [{ number }] = await owner.query<{ number: string }>('select number from purchase_orders')

  // Suppliers, carrier, bank, 2000, exchange differences.
  const standing = async () => {
    const [{ payables }] = await owner.query<{ payables: PayablesAging }>('select payables()')
    // A supplier who is owed nothing may be absent from the list, which counts as 0.
    const owed = (name: string) => payables.rows.find(({ supplier }) => supplier === name)?.outstanding ?? 0
    // All three are debit minus credit: debts to suppliers are negative, an advance is positive,
    // and an exchange loss is positive where a gain is negative.
    const [balance] = await owner.query<Record<'bank' | 'creditors' | 'rates', number>>(
      `select coalesce(sum(debit - credit) filter (where account = '1010'), 0)::float as bank,
         coalesce(sum(debit - credit) filter (where account = '2000'), 0)::float as creditors,
         coalesce(sum(debit - credit) filter (where account in ('4000', '5000')), 0)::float as rates
       from journal_lines`,
    )
    return [owed('Torino'), owed('Red Sea'), balance.bank, balance.creditors, balance.rates]
  }
  // 10,000 euros at 4.4 are 44,000. Less the advance of 12,300 Torino is owed 31,700, and the
  // freight of 4000 is owed to the carrier. The ledger then stands at 12,300 - 48,000 = -35,700.
  const bill = {
    ...{ ...order, id: id('bill'), po_number: number, payment_method: 'credit', due_date: '2026-06-30' },
    ...{ freight_party_name: 'Red Sea', ...euros(4.4, '2026-05-10') },
  }
  // The actions are functions so that none runs before its turn. Paying 32,000 for a debt of
  // 31,700 loses 300; clearing the last 3700 with no money is a gain of 3700.
  const steps: [string, () => Promise<unknown>, number[]][] = [
    ['an advance', () => pay('advance', 'Torino', 12_300, '2026-04-05', true, null), [0, 0, -12_300, 12_300, 0]],
    ['the bill', () => call('post_purchase', bill), [31_700, 4000, -12_300, -35_700, 0]],
    [
      'the wrong one is paid',
      () => pay('wrong', 'Torino', 4000, '2026-05-20', false, null),
      [27_700, 4000, -16_300, -31_700, 0],
    ],
    ['and it goes back', () => call('take_back_payment', id('wrong')), [31_700, 4000, -12_300, -35_700, 0]],
    ['the carrier', () => pay('carrier', 'Red Sea', 4000, '2026-05-20', false, null), [31_700, 0, -16_300, -31_700, 0]],
    ['the rest, dearer', () => pay('rest', 'Torino', 32_000, '2026-06-20', false, 31_700), [0, 0, -48_300, 0, 300]],
    ['taken back', () => call('take_back_payment', id('rest')), [31_700, 0, -16_300, -31_700, 0]],
    ['nearly all', () => pay('most', 'Torino', 28_000, '2026-06-21', false, null), [3700, 0, -44_300, -3700, 0]],
    [
      'no money for what the rate explains',
      () => pay('rate', 'Torino', 0, '2026-06-21', false, 3700),
      [0, 0, -44_300, 0, -3700],
    ],
  ]
  for (const [step, take, expected] of steps) {
    await take()
    // The step's name is compared along with the figures so that a failure shows where it
    // happened.
    expect([step, await standing()]).toEqual([step, expected])
  }

  // The goods arrive after the bill: 44,000 and 4000 freight over 100 pieces make 480. The order's
  // rate of 4.1 would have given 450.
  await call('advance_purchase_order', order.id, 'dispatched')
  const [stock] = await owner.query(
    "select qty::float, round(cost_price, 2)::float as cost from inventory where code = 'M'",
  )
  expect(stock).toEqual({ qty: 100, cost: 480 }) // as billed, not as ordered
})
