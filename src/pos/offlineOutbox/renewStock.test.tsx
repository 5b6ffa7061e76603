import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { supabase } from '../../foundation/backend/client'
import type { InventoryItem } from '../../foundation/backend/schema'
import { enqueueSale, removeBooked, soldSinceCopy } from './outbox'
import type { PosCheckoutPayload } from './posInvoice'
import { renewStock } from './renewStock'
import { buildTillSnapshot, saveTillSnapshot } from './tillSnapshot'

const item = (code: string, sale_price = 10) => ({ id: code, code, name: code, sale_price, qty: 5 }) as InventoryItem

let stored: InventoryItem[]
/** What was written since the till asked last. */
let changed: InventoryItem[]
let readWhole: number
let meanwhile: () => unknown

beforeEach(() => {
  localStorage.clear()
  stored = [item('TEA'), item('CUP')]
  changed = []
  readWhole = 0
  meanwhile = () => {}
  vi.spyOn(supabase.auth, 'getSession').mockResolvedValue({ data: { session: { user: { id: 't' } } } } as never)
  vi.stubGlobal('fetch', async (url: string) => {
    await meanwhile()
    if (url.includes('/table_changes')) {
      return Response.json({ moment: '1', tables: [{ count: stored.length, rows: changed.splice(0), ids: null }] })
    }
    readWhole++
    return Response.json(stored)
  })
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('a till that stays open asks for what changed, and keeps a new copy only then', async () => {
  const shift = { id: 's', number: 'SH-1', cashier_name: 'Sara' }
  let copy = { ...buildTillSnapshot({ tenant: 't', user: 'Sara', shift }), savedAt: '2026-01-01' }
  await saveTillSnapshot(copy)
  /** The codes and prices of a new copy. */
  async function renew() {
    const renewed = await renewStock(copy)
    copy = renewed ?? copy
    return renewed?.items.map(({ code, sale_price }) => `${code} ${sale_price}`).join(', ')
  }
  const change = (...items: InventoryItem[]) => {
    changed = items
    stored = [...items, ...stored.filter(({ id }) => items.every(other => other.id !== id))]
  }
  expect([await renew(), await renew()]).toEqual(['TEA 10, CUP 10', undefined])
  change(item('CUP', 12))
  expect([await renew(), readWhole]).toEqual(['TEA 10, CUP 12', 1])

  // Its goods may be off what was read, and would come off once more.
  change(item('TEA', 11))
  meanwhile = () => {
    const sale = { idem_key: 'k', invoice: { items: [] }, receipt: { timestamp: new Date().toISOString() } }
    return enqueueSale('t', sale as unknown as PosCheckoutPayload, 'OFF-1')
  }
  expect(await renew()).toBeUndefined()
  meanwhile = () => {}
  await new Promise(resolve => setTimeout(resolve, 2))
  expect([await renew(), readWhole]).toEqual(['TEA 11, CUP 12', 1])

  stored = [item('TEA', 11)]
  expect([await renew(), readWhole]).toEqual(['TEA 11', 2])
})

test('what was sold and came back within a minute can be sold again', async () => {
  const shift = { id: 's', number: 'SH-1', cashier_name: 'Sara' }
  const first = buildTillSnapshot({ tenant: 'u', user: 'Sara', shift })
  await saveTillSnapshot(first)
  vi.spyOn(supabase.auth, 'getSession').mockResolvedValue({ data: { session: { user: { id: 'u' } } } } as never)
  const copy = (await renewStock(first)) ?? first
  const sale = {
    idem_key: 'k',
    invoice: { items: [{ item_code: 'CUP', qty: 1 }] },
    receipt: { timestamp: new Date().toISOString() },
  }
  await enqueueSale('u', sale as unknown as PosCheckoutPayload, 'OFF-1')
  await removeBooked('u', 'k')
  expect(soldSinceCopy('u').get('CUP')).toBe(1)
  await new Promise(resolve => setTimeout(resolve, 2))
  await renewStock(copy)
  expect(soldSinceCopy('u').get('CUP')).toBeUndefined()
})
