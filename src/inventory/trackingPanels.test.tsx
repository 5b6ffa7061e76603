import { fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, field, type } from '../../tests/screen'
import type { InventoryItem } from '../foundation/backend/schema'
import { tenantContext } from '../foundation/backend/tenantContext'
import { consumeTrackedStock } from './consumeTrackedStock'
import { LotsPanel } from './LotsPanel'
import { SerialsPanel } from './SerialsPanel'
import { useTrackedItems } from './useTrackedItems'

const TODAY = '2025-02-10'
const item = { code: 'MILK', name: 'Milk', qty: 12, tracking: 'lot', warehouse: 'Riyadh' } as InventoryItem

/** What the backend holds, or the code with which it refuses to tell. */
let rows: object[] | string
let writes: { method: string; body: Record<string, unknown> }[]

beforeEach(() => {
  writes = []
  tenantContext.set({ id: 'tenant', scoped: true, opt: {} })
  vi.stubGlobal('fetch', async (_: string, { method, body }: { method: string; body?: string }) => {
    if (typeof rows === 'string') return Response.json({ code: rows, message: 'refused' }, { status: 400 })
    if (method === 'GET' || method === 'HEAD') return Response.json(rows)
    const record = JSON.parse(body ?? '{}')
    writes.push({ method, body: record })
    return Response.json(method === 'POST' ? record : [record])
  })
})
afterEach(() => vi.unstubAllGlobals())

test('a database without lots says which file makes them', async () => {
  rows = 'PGRST205'
  render(<LotsPanel items={[]} today={TODAY} />)
  expect((await screen.findByTestId('lots-notenabled')).textContent).toContain('20261016200000_inventory_tracking.sql')
})

test.each(['lot', 'serial'] as const)(
  'items with a %s are offered on the first page that is opened',
  async tracking => {
    rows = [item]
    const { result } = renderHook(() => useTrackedItems(tracking))
    await waitFor(() => expect(result.current).toEqual([item]))
  },
)

test('stock is called unassigned only once its lots are known', async () => {
  rows = '42501'
  render(<LotsPanel items={[item]} today={TODAY} />)
  await screen.findByTestId('lots-retry')
  expect(screen.queryByTestId('lots-unassigned')).toBeNull()
  rows = []
  click('lots-retry')
  await screen.findByTestId('lots-unassigned')
})

test('a received lot remembers its first quantity; an edit leaves what sales lower alone', async () => {
  rows = [{ id: 'lot', item_code: 'MILK', item_name: 'Milk', lot_no: 'L1', warehouse: '', qty: 5, received_qty: 9 }]
  render(<LotsPanel items={[item]} today={TODAY} user="Sara" />)
  await screen.findByTestId('lots-row-lot')
  expect(screen.getByTestId('lots-unassigned').textContent).toContain('Milk (7)')

  click('lots-new')
  fireEvent.focus(field('lots-f-item_code'))
  type('lots-f-item_code', 'milk')
  fireEvent.click(await screen.findByRole('option', { name: /MILK/ }))
  type('lots-f-lot_no', 'l1 ')
  type('lots-f-qty', '3')
  click('lots-save')
  expect(screen.getByTestId('lots-error').textContent).toBe('مسجّل مسبقًا لنفس الصنف')
  type('lots-f-lot_no', ' L2 ')
  click('lots-save')
  await waitFor(() => expect(screen.queryByTestId('lots-form')).toBeNull())
  const received = { item_name: 'Milk', lot_no: 'L2', warehouse: '', qty: 3, received_qty: 3, created_by: 'Sara' }
  expect(writes).toMatchObject([{ method: 'POST', body: { ...received, received_date: TODAY } }])

  click('lots-edit-lot')
  type('lots-f-notes', 'Second shelf')
  click('lots-save')
  await waitFor(() => expect(writes).toHaveLength(2))
  expect(writes[1].body).toMatchObject({ p_id: 'lot', p_changes: { notes: 'Second shelf' } })
  expect(writes[1].body).not.toHaveProperty('p_changes.qty')
})

test('what is on record is compared with the stock, too much as well as too little', async () => {
  rows = [{ id: 'lot', item_code: 'MILK', lot_no: 'L1', qty: 9 }]
  const others = ['TEA', 'SOLD OUT'].map((code, at) => ({ ...item, id: code, code, name: code, qty: 5 - 6 * at }))
  render(<LotsPanel items={[{ ...item, id: 'milk', qty: 10 }, ...others]} travelling={new Map([['milk', 3]])} />)
  expect((await screen.findByTestId('lots-surplus')).textContent).toMatch(/: Milk \(2\)$/)
  expect(screen.getByTestId('lots-unassigned').textContent).toMatch(/: TEA \(5\)$/)

  rows = ['in_stock', 'in_stock', 'sold'].map((status, id) => ({ id, item_code: 'PHONE', serial_no: id, status }))
  const phone = { ...item, code: 'PHONE', name: 'Phone', tracking: 'serial', qty: 1 } as const
  render(<SerialsPanel items={[phone, item]} />)
  expect((await screen.findByTestId('units-surplus')).textContent).toMatch(/: Phone \(1\)$/)
  expect(screen.queryByTestId('units-unassigned')).toBeNull()
})

test('the next unit of a delivery asks for its number alone', async () => {
  rows = []
  const phone = { ...item, code: 'PHONE', name: 'Phone', tracking: 'serial' } as const
  render(<SerialsPanel items={[phone]} warehouses={['Riyadh']} today={TODAY} />)
  fireEvent.click(await screen.findByTestId('serials-new'))
  fireEvent.focus(field('serials-f-item_code'))
  type('serials-f-item_code', 'phone')
  fireEvent.click(await screen.findByRole('option', { name: /PHONE/ }))
  type('serials-f-warehouse', 'Riyadh')
  type('serials-f-warranty_months', '12')
  for (const serial of ['SN1', 'SN2']) {
    type('serials-f-serial_no', serial)
    click('serials-save')
    await waitFor(() => expect(screen.queryByTestId('serials-form')).toBeNull())
    click('serials-new')
  }
  const kept = { item_code: 'PHONE', warehouse: 'Riyadh', warranty_months: 12 }
  expect(writes.map(({ body }) => body)).toMatchObject([
    { ...kept, serial_no: 'SN1' },
    { ...kept, serial_no: 'SN2' },
  ])
})

test('lots that are used up stand below what expires next, and warn of nothing', async () => {
  const lot = { item_code: 'MILK', item_name: 'Milk', warehouse: '' }
  rows = [
    { ...lot, id: 'old', lot_no: 'L1', qty: 0, expiry_date: '2025-01-01' },
    { ...lot, id: 'next', lot_no: 'L2', qty: 12, expiry_date: '2025-02-20' },
  ]
  render(<LotsPanel items={[item]} today={TODAY} />)
  await screen.findByTestId('lots-row-old')
  const listed = screen.getAllByTestId(/^lots-row-/).map(row => row.textContent)
  expect(listed).toEqual([expect.stringContaining('تنتهي قريباً'), expect.stringContaining('نفدت')])
})

test('a unit marked sold gets its warranty, and cannot be deleted', async () => {
  const unit = { item_code: 'PHONE', item_name: '', warranty_months: 12 }
  rows = [
    { ...unit, id: 'a', serial_no: 'A', status: 'in_stock' },
    { ...unit, id: 'b', serial_no: 'B', status: 'sold', warranty_until: TODAY },
  ]
  render(<SerialsPanel items={[]} today={TODAY} />)
  await screen.findByTestId('serials-row-a')
  expect(screen.queryByTestId('serials-del-b')).toBeNull()
  click('serials-sell-a')
  await waitFor(() => expect(writes).toHaveLength(1))
  expect(writes[0].body).toEqual({ status: 'sold', sold_date: TODAY, warranty_until: '2026-02-10' })
})

test.each([
  ['no lots yet', 'PGRST202', []],
  ['a refusal', '42501', ['tracking']],
])('after a sale %s means: %s', async (_, code, problems) => {
  rows = code
  const line = { id: 'l', item_code: 'MILK' } as Parameters<typeof consumeTrackedStock>[0]['items'][number]
  expect(await consumeTrackedStock({ id: 'sale', items: [line] }, [item])).toEqual(problems)
})
