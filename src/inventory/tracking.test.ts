import { expect, test } from 'vitest'
import type { SerialUnit, StockLot } from '../foundation/backend/schema'
import { expiryStatus, lotCoverage, lotError, lotSummary, pickLotsFefo } from './lots'
import { serialError, warrantyStatus, warrantyUntil } from './serialUnits'

const TODAY = '2025-02-10'

const lot = (changes: Partial<StockLot> = {}): StockLot => ({
  id: 'lot',
  tenant_id: 'tenant',
  created_at: '2025-01-01T00:00:00Z',
  item_code: 'MILK',
  item_name: 'Milk',
  supplier_id: null,
  lot_no: 'L1',
  warehouse: '',
  qty: 5,
  received_qty: 5,
  received_date: null,
  expiry_date: null,
  unit_cost: null,
  supplier_name: null,
  notes: null,
  created_by: null,
  ...changes,
})

test.each([
  ['2025-02-09', 'expired'],
  ['2025-02-10', 'critical'],
  ['2025-03-12', 'critical'],
  ['2025-03-13', 'warning'],
  ['2025-05-11', 'warning'],
  ['2025-05-12', 'ok'],
  [null, 'none'],
])('a lot that expires on %s is %s on the 10th of February', (expiry_date, status) => {
  expect(expiryStatus({ expiry_date }, TODAY)).toBe(status)
})

const a = lot({ id: 'a', expiry_date: '2025-03-01', received_date: '2025-01-10' })
const b = lot({ id: 'b', expiry_date: '2025-03-01', received_date: '2025-01-05' })
const c = lot({ id: 'c' })
const d = lot({ id: 'd', expiry_date: '2025-02-09', warehouse: 'Jeddah' })
const stock = [a, b, c, d, lot({ id: 'empty', qty: 0 }), lot({ id: 'other', item_code: 'milk' })]

test.each<[string, number | string, Partial<Parameters<typeof pickLotsFefo>[3]>, Record<string, number>, number]>([
  ['first what expires first, then what came first', 7, {}, { b: 5, a: 2 }, 0],
  ['all of it, and what is missing', '16.5', {}, { b: 5, a: 5, c: 5 }, 1.5],
  ['what has expired, when that is allowed', 6, { allowExpired: true }, { d: 5, b: 1 }, 0],
  ['one warehouse alone', 6, { allowExpired: true, warehouse: 'Jeddah' }, { d: 5 }, 1],
  ['nothing asked for', 0, {}, {}, 0],
])('a pick takes %s', (_, qty, options, taken, shortage) => {
  const result = pickLotsFefo(stock, 'MILK', qty, { today: TODAY, ...options })
  expect(result.picks.map(pick => [pick.lot_id, pick.take])).toEqual(Object.entries(taken))
  expect(result).toMatchObject({ shortage, ok: shortage === 0 })
})

test('thousandths add up', () => {
  const tenths = [0.1, 0.2].map((qty, at) => lot({ id: String(at), qty }))
  expect(lotCoverage({ code: 'MILK', qty: 0.301 }, tenths)).toEqual({ inLots: 0.3, unassigned: 0.001 })
  expect(pickLotsFefo(tenths, 'MILK', 0.3, { today: TODAY })).toMatchObject({ shortage: 0, ok: true })
})

test('only lots with something in them are counted', () => {
  expect(lotSummary(stock, TODAY)).toEqual({
    lots: 5,
    units: 25,
    expired: 1,
    critical: 2,
    warning: 0,
    ok: 0,
    none: 2,
  })
})

test.each([
  [{ item_code: ' ' }, 'item'],
  [{ lot_no: '' }, 'lot_no'],
  [{ qty: '' }, 'qty'],
  [{ qty: '-1' }, 'qty'],
  [{ qty: '0' }, undefined],
  [{ received_date: '2025-02-02', expiry_date: '2025-02-01' }, 'expiry_before_receipt'],
  [{ lot_no: ' l1 ', warehouse: null }, 'duplicate'],
  [{ lot_no: 'l1', warehouse: 'Jeddah' }, undefined],
])('a lot with %j: %s', (changes, fault) => {
  const typed = { item_code: 'MILK', lot_no: 'L2', qty: '1', ...changes }
  expect(lotError(typed, [lot()])).toBe(fault)
})

test('a record is no duplicate of itself', () => {
  expect(lotError(lot(), [lot()], 'lot')).toBeUndefined()
})

const unit = (changes: Partial<SerialUnit> = {}): SerialUnit => ({
  id: 'unit',
  tenant_id: 'tenant',
  created_at: '2025-01-01T00:00:00Z',
  item_code: 'PHONE',
  item_name: 'Phone',
  serial_no: 'SN1',
  lot_no: null,
  warehouse: 'Riyadh',
  warranty_months: 12,
  received_date: null,
  status: 'in_stock',
  sold_date: null,
  invoice_number: null,
  customer_id: null,
  customer_name: null,
  warranty_until: null,
  notes: null,
  created_by: null,
  ...changes,
})

test.each([
  [{ item_code: '' }, 'item'],
  [{ serial_no: ' ' }, 'serial_no'],
  [{ serial_no: 'sn1 ', warehouse: 'Jeddah' }, 'duplicate'],
  [{ serial_no: 'SN1', item_code: 'TABLET' }, undefined],
])('a unit with %j: %s', (changes, fault) => {
  expect(serialError({ item_code: 'PHONE', serial_no: 'SN2', ...changes }, [unit()])).toBe(fault)
})

test.each([
  ['2024-02-29', 12, '2025-02-28'],
  ['2024-01-31', '1', '2024-02-29'],
  ['2024-01-31', 'long', '2024-01-31'],
  ['2024-01-31', '', null],
  [null, 12, null],
])('a unit sold on %s with %s months of warranty has it until %s', (soldOn, months, until) => {
  expect(warrantyUntil(soldOn, months)).toBe(until)
})

test.each([
  ['sold', '2025-02-09', 'expired'],
  ['sold', '2025-03-12', 'ending'],
  ['sold', '2025-03-13', 'active'],
  ['sold', null, 'na'],
  ['returned', '2025-03-13', 'na'],
] as const)('the warranty of a %s unit until %s is %s', (status, warranty_until, expected) => {
  expect(warrantyStatus({ status, warranty_until }, TODAY)).toBe(expected)
})
