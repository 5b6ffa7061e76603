import { beforeEach, expect, test } from 'vitest'
import type { Customer, InventoryItem } from '../../foundation/backend/schema'
import {
  buildTillSnapshot,
  forgetTillSnapshot,
  getTillTenant,
  loadTillSnapshot,
  saveTillSnapshot,
  setTillTenant,
} from './tillSnapshot'

const shift = { id: 's', number: 'SH-1', cashier_name: 'Sara' }
const item = (code: string, sale_price: number, tracking: 'lot' | 'serial' | null = null) =>
  ({ id: code, code, name: code, sale_price, tracking }) as InventoryItem

beforeEach(() => localStorage.clear())

test('the till knows what it can sell, to whom, and no more', () => {
  const customers = Array.from({ length: 2500 }, (_, place) => ({ id: `${place}`, name: 'x' }) as Customer)
  const snapshot = buildTillSnapshot({
    ...{ tenant: 't', user: 'Sara', shift, customers, maxDiscount: '' },
    items: [item('A', 10), item('FREE', 0), item('PHONE', 999, 'serial')],
    settings: { company_name: 'Shop', address: 'Olaya', logo: 'data:' },
  })
  expect(snapshot).toMatchObject({ skippedSerial: 1, maxDiscount: null, settings: { national_address: 'Olaya' } })
  expect(snapshot.items).toMatchObject([{ code: 'A', sale_price: 10, qty: 0, tracking: 'none', barcode: '' }])
  expect(snapshot.customers).toHaveLength(2000)
  expect(snapshot.settings).not.toHaveProperty('logo')
})

test('a browser without a database keeps the snapshot all the same, but none without a shift', async () => {
  const snapshot = buildTillSnapshot({ tenant: 't', user: 'Sara', shift, maxDiscount: '10' })
  expect(await saveTillSnapshot({ ...snapshot, shift: null })).toBe(false)
  expect(await loadTillSnapshot('t')).toBeNull()
  expect(await saveTillSnapshot(snapshot)).toBe(true)
  expect(await loadTillSnapshot('t')).toMatchObject({ maxDiscount: 10, shift })
  expect(localStorage.getItem('navo-pos-offline:till-snapshot:t')).not.toBeNull()
  // Only the end of its own shift ends it.
  await forgetTillSnapshot('t', 'other')
  expect(await loadTillSnapshot('t')).not.toBeNull()
  await forgetTillSnapshot('t', 's')
  expect(await loadTillSnapshot('t')).toBeNull()
})

test('the till opens for the company that used this device last', () => {
  expect(getTillTenant()).toBe('')
  for (const tenant of ['t', 'u']) setTillTenant(tenant)
  expect(getTillTenant()).toBe('u')
})
