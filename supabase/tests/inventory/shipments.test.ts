import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { Shipment, ShipmentCost } from '../../../src/foundation/backend/schema'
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

let count = 0
const draft = (changes: object = {}) => ({
  ...{ id: `shipment-${++count}`, number: `SHP-${count}`, direction: 'import', mode: 'sea', created_by: 'Huda' },
  ...{ eta: '2026-03-01', goods_value: 10_000, currency: 'USD', exchange_rate: 3.75 },
  ...changes,
})
const call = async <Row>(user: User, procedure: string, ...args: unknown[]): Promise<Row> => {
  const places = args.map((_, at) => `$${at + 1}`).join(', ')
  return (await user.query<{ answer: Row }>(`select to_jsonb(${procedure}(${places})) as answer`, args))[0].answer
}
const book = (changes: object = {}, user = owner) => call<Shipment>(user, 'save_shipment', draft(changes))
const move = ({ id }: Pick<Shipment, 'id'>, status: string, declaration = '', user = owner) =>
  call<Shipment>(user, 'advance_shipment', id, status, declaration, 'Huda')
const addCost = (cost: object, user = owner) =>
  call<ShipmentCost>(user, 'save_shipment_cost', { id: `cost-${++count}`, kind: 'freight', amount: '10.005', ...cost })

test('an import goes its way, through customs with its declaration, and each step is noted once', async () => {
  const sent = draft({ status: 'delivered', docs: { packing_list: true }, customs_declaration_no: '1' })
  const booked = await call<Shipment>(owner, 'save_shipment', sent)
  expect(booked).toMatchObject({
    ...{ status: 'booked', docs: {}, customs_declaration_no: null, created_by: 'Huda' },
    events: [{ status: 'booked', date: today, note: '', by: 'Huda' }],
  })

  await move(booked, 'at_port')
  // A lost answer is asked for again.
  expect(await call(owner, 'save_shipment', sent)).toEqual(await move(booked, 'at_port'))
  await expect(move(booked, 'in_transit')).rejects.toThrow('shipment_backwards')
  await expect(move(booked, 'lost')).rejects.toThrow('shipment_backwards')
  await expect(move(booked, 'delivered')).rejects.toThrow('shipment_undeclared')
  await expect(move(booked, 'delivered', '77')).rejects.toThrow('shipment_not_cleared')
  await expect(move(booked, 'cleared', ' ')).rejects.toThrow('shipment_undeclared')

  expect(await move(booked, 'cleared', ' 77 ')).toMatchObject({ status: 'cleared', customs_declaration_no: '77' })
  const delivered = await move(booked, 'delivered')
  expect(delivered).toMatchObject({ delivered_date: today, customs_declaration_no: '77' })
  expect(delivered.events.map(({ status }) => status)).toEqual(['booked', 'at_port', 'cleared', 'delivered'])
  for (const status of ['cancelled', 'booked']) {
    await expect(move(booked, status)).rejects.toThrow('shipment_closed')
  }
})

test('other shipments pass no customs, and each open one can be cancelled', async () => {
  expect(await move(await book({ direction: 'export' }), 'delivered')).toMatchObject({ status: 'delivered' })
  const cancelled = await move(await book(), 'cancelled')
  expect(cancelled).toMatchObject({ status: 'cancelled', delivered_date: null })
  await expect(move(cancelled, 'in_transit')).rejects.toThrow('shipment_closed')
  await expect(call(owner, 'tick_shipment_document', cancelled.id, 'packing_list', true)).rejects.toThrow(
    'shipment_closed',
  )
  // What it cost is still to be paid.
  expect(await addCost({ shipment_id: cancelled.id })).toMatchObject({ amount: 10.01, paid: false, cost_date: today })
})

test('documents are ticked one by one, and only those that there are', async () => {
  const { id } = await book()
  await call(owner, 'tick_shipment_document', id, 'packing_list', true)
  await call(owner, 'tick_shipment_document', id, 'bill_of_lading', true)
  expect(await call(owner, 'tick_shipment_document', id, 'packing_list', false)).toMatchObject({
    docs: { packing_list: false, bill_of_lading: true },
  })
  await expect(call(owner, 'tick_shipment_document', id, 'passport', true)).rejects.toThrow('check')
})

test.each([
  [{ number: ' ' }, 'number'],
  [{ direction: 'up' }, 'direction'],
  [{ etd: '2026-03-02' }, 'check'],
  [{ goods_value: -1 }, 'goods_value'],
  [{ goods_value: 'NaN' }, 'goods_value'],
  [{ exchange_rate: 0 }, 'exchange_rate'],
])('a shipment with %j is refused', async (changes, fault) => {
  await expect(book(changes)).rejects.toThrow(fault)
})

test('a number is used once in a company, however it is written', async () => {
  await book({ number: 'Shp-A' })
  await expect(book({ number: ' sHP-a ' })).rejects.toThrow('shipment_number_taken')
  await book({ number: 'SHP-A' }, await newOwner(db))
})

test('only the warehouse of the company writes, by the steps there are and in its own name', async () => {
  await db.query("insert into app.employees (id, tenant_id, name) values ($1, $2, 'Salem')", [owner.id, owner.id])
  const keeper = await newStaff(db, owner, { staff_id: owner.id, permissions: { approvals: ['warehouse'] } })
  const buyer = await newStaff(db, owner, { permissions: { views: ['scm'], approvals: ['finance'] } })
  const intruder = await newOwner(db)

  const booked = await book({}, keeper)
  expect(booked.created_by).toBe('Salem')
  expect((await move(booked, 'in_transit', '', keeper)).events).toMatchObject([{ by: 'Salem' }, { by: 'Salem' }])

  const cost = await addCost({ shipment_id: booked.id }, keeper)
  await keeper.query('update shipment_costs set paid = true where id = $1', [cost.id])
  for (const forged of [
    "update shipments set status = 'delivered'",
    "update shipments set events = '[]'",
    'delete from shipments',
    'update shipment_costs set amount = 0',
    "insert into shipment_costs (shipment_id, kind, amount) values ('x', 'other', 1)",
  ]) {
    await expect(keeper.query(forged), forged).rejects.toThrow('denied')
  }
  await expect(keeper.query('delete from shipment_costs')).rejects.toThrow('shipment_cost_paid')

  await expect(book({}, buyer)).rejects.toThrow('not_allowed')
  for (const forged of ['update shipment_costs set paid = false', 'delete from shipment_costs']) {
    await expect(buyer.query(forged), forged).rejects.toThrow('not_allowed')
  }
  for (const other of [buyer, intruder]) {
    await expect(move(booked, 'cancelled', '', other)).rejects.toThrow('not_allowed')
    await expect(addCost({ shipment_id: booked.id }, other)).rejects.toThrow('not_allowed')
    await expect(call(other, 'tick_shipment_document', booked.id, 'packing_list', true)).rejects.toThrow('not_allowed')
  }
  expect(await intruder.query('update shipment_costs set paid = false returning id')).toEqual([])
  expect(await intruder.query('delete from shipment_costs returning id')).toEqual([])
  await keeper.query('update shipment_costs set paid = false')
  expect(await keeper.query('delete from shipment_costs returning id')).toEqual([{ id: cost.id }])
})
