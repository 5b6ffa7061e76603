import { fireEvent, screen, waitFor, within } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { click, show, type } from '../../tests/screen'
import { branchScope } from '../foundation/access/scopes'
import { supabase } from '../foundation/backend/client'
import type { InventoryItem, Warehouse } from '../foundation/backend/schema'
import { tenantContext } from '../foundation/backend/tenantContext'
import { MAIN_WAREHOUSE } from '../foundation/text/storedNames'
import { InventoryRegister } from './InventoryRegister'
import type { ItemLabelDialog } from './ItemLabelDialog'

type LabelDialogProps = ComponentProps<typeof ItemLabelDialog>
let labelDialog: LabelDialogProps
vi.mock('./ItemLabelDialog', () => ({
  ItemLabelDialog: (props: LabelDialogProps) => {
    labelDialog = props
    return null
  },
}))

const item = (changes: Partial<InventoryItem>): InventoryItem => ({
  id: 'milk',
  tenant_id: 'tenant',
  created_at: '2025-01-01T00:00:00Z',
  code: 'SKU-001',
  name: 'Milk',
  qty: 10,
  stock_by_warehouse: null,
  warehouse: 'Riyadh',
  uom: 'Piece',
  sale_price: 6,
  cost_price: 4,
  manufacturing_cost: null,
  margin_type: 'percentage',
  margin_value: null,
  min_stock: null,
  asset_category: null,
  barcode: '111',
  purchase_price: null,
  cost: null,
  tracking: null,
  shelf_life_days: null,
  ...changes,
})

const rice = item({ id: 'rice', code: 'SKU-002', name: 'Rice', qty: -2, barcode: null, tracking: 'lot' })

function open(items = [item({}), rice], props: Partial<ComponentProps<typeof InventoryRegister>> = {}) {
  const calls = {
    addItem: vi.fn(async (): Promise<unknown> => ({})),
    updateItem: vi.fn(async () => true),
    addStock: vi.fn(async () => true),
    deleteItem: vi.fn(async () => true),
    onRequestReorder: vi.fn(async () => true),
    latestItem: async (shown: InventoryItem) => shown,
  }
  show(<InventoryRegister items={items} {...calls} {...props} />)
  return calls
}

const row = (id: string) => within(screen.getByTestId(`stock-items-row-${id}`))
const textOf = (id: string) => screen.getByTestId(id).textContent
const isOpen = (id: string) => screen.queryByTestId(id) !== null

test('the code of a new item follows its category until somebody types one', () => {
  open([item({ code: 'SKU-RAW-007' }), rice], { formerCodes: ['sku-002', 'sku-par-011'] })
  click('inv-new')
  const code = () => screen.getByTestId<HTMLInputElement>('item-code').value
  expect(code()).toBe('SKU-003')
  type('item-category', 'Raw material')
  expect(code()).toBe('SKU-RAW-008')
  type('item-category', 'Parts')
  expect(code()).toBe('SKU-PAR-012')
  type('item-code', 'MINE')
  type('item-category', 'Spare parts')
  expect(code()).toBe('MINE')
})

test('a list that shows the quantity of all warehouses says how much lies where', () => {
  const sent = item({ id: 'tea', name: 'Tea', stock_by_warehouse: { Riyadh: 7, Port: 0 } })
  open([item({ stock_by_warehouse: { Riyadh: 6, Port: 4 } }), rice, sent], { travelling: new Map([['tea', 3]]) })
  for (const place of [/^Riyadh: 6/, /^Port: 4/]) expect(row('milk').getByText(place)).toBeTruthy()
  expect(row('tea').getByText(/^Riyadh: 7/)).toBeTruthy()
  expect(row('rice').getByText('Riyadh')).toBeTruthy()
})

test('a new item lies in a warehouse of the branch that its user is kept to', () => {
  const warehouses = ['riyadh', 'jeddah'].map(
    branch_id =>
      ({ id: branch_id, name: branch_id, branch_id, active: true, is_default: branch_id === 'riyadh' }) as Warehouse,
  )
  branchScope.set({ ids: ['jeddah'] })
  onTestFinished(() => branchScope.set({ ids: [] }))
  open([], { warehouses })
  click('inv-new')
  expect(screen.getByTestId<HTMLInputElement>('item-warehouse').value).toBe('jeddah')
})

test('a new item stays with the others of the first shop when only the second has a warehouse', () => {
  const warehouses = [{ id: 'j', name: 'Jeddah', branch_id: 'jeddah', active: true, is_default: false } as Warehouse]
  open([item({ warehouse: null })], { warehouses })
  click('inv-new')
  expect(screen.getByTestId<HTMLInputElement>('item-warehouse').value).toBe(MAIN_WAREHOUSE)
})

test('a new item is stored as typed, and the form stays until it is', async () => {
  const { addItem } = open()
  addItem.mockResolvedValueOnce(null)
  click('inv-new')
  type('item-name', 'Coffee')
  type('item-cost', '20')
  type('item-margin-value', '25')
  click('item-use-suggested')
  expect(textOf('item-margin')).toMatch(/^Profit margin: .*5\.00 SAR.* \(20\.0%\)$/)
  click('item-save')
  await waitFor(() => expect(screen.getByTestId<HTMLButtonElement>('item-save').disabled).toBe(false))
  expect(screen.getByTestId<HTMLInputElement>('item-name').value).toBe('Coffee')

  click('item-save')
  await waitFor(() => expect(isOpen('item-form')).toBe(false))
  expect(addItem).toHaveBeenLastCalledWith({
    code: 'SKU-003',
    name: 'Coffee',
    qty: 0,
    uom: 'Piece',
    warehouse: 'Riyadh',
    cost_price: 20,
    manufacturing_cost: 0,
    asset_category: '',
    margin_type: 'percentage',
    margin_value: 25,
    sale_price: 25,
    min_stock: 3,
  })
})

test.each([
  ['item-code', ' sku-002 ', 'item-code-err'],
  ['inv-barcode', ' 111 ', 'inv-barcode-err'],
])('two items never share what %s holds', async (field, taken, fault) => {
  const { addItem } = open()
  click('inv-new')
  type('item-name', 'Coffee')
  type(field, taken)
  expect(isOpen(fault)).toBe(true)
  fireEvent.submit(screen.getByTestId('item-form'))
  expect(addItem).not.toHaveBeenCalled()
})

test('editing sends what was changed, and a quantity as its difference from what is stored by now', async () => {
  const { updateItem, addStock } = open([rice], { latestItem: async shown => ({ ...shown, qty: 0.1 }) })
  fireEvent.click(row('rice').getByTestId('inv-edit-btn'))
  await screen.findByTestId('item-form')
  expect(screen.getByTestId<HTMLInputElement>('item-cost').disabled).toBe(true)
  type('item-qty', '0.3')
  type('inv-tracking', 'none')
  click('item-save')
  await waitFor(() => expect(isOpen('item-form')).toBe(false))
  expect(updateItem.mock.calls).toEqual([['rice', { tracking: 'none' }]])
  expect(addStock.mock.calls).toEqual([[expect.any(String), 'rice', 0.2]])
})

test('what was bought costs what was paid, until its unit changes', async () => {
  const { updateItem } = open([rice], { wasBought: async () => true })
  const cost = () => screen.getByTestId<HTMLInputElement>('item-cost')
  const edit = async () => {
    fireEvent.click(row('rice').getByTestId('inv-edit-btn'))
    await screen.findByTestId('item-form')
    type('item-uom', 'Carton')
    type('item-cost', '48')
  }
  await edit()
  click('item-save')
  await waitFor(() => expect(isOpen('item-form')).toBe(false))
  expect(updateItem).toHaveBeenLastCalledWith('rice', { uom: 'Carton', cost_price: 48 })

  await edit()
  type('item-uom', 'Piece')
  expect([cost().disabled, cost().value]).toEqual([true, '4.00'])
  type('item-min-stock', '9')
  click('item-save')
  await waitFor(() => expect(isOpen('item-form')).toBe(false))
  expect(updateItem).toHaveBeenLastCalledWith('rice', { min_stock: 9 })

  fireEvent.click(row('rice').getByText('Rice'))
  await screen.findByTestId('record-mode')
  click('record-mode')
  expect(isOpen('record-f-cost_price')).toBe(false)
  type('record-f-uom', 'Bag')
  expect(isOpen('record-f-cost_price')).toBe(true)
})

test('a count whose answer was lost is not added a second time', async () => {
  let stored = { ...rice, qty: 10 }
  const { addStock } = open([rice], { latestItem: async () => stored })
  fireEvent.click(row('rice').getByTestId('inv-edit-btn'))
  await screen.findByTestId('item-form')
  type('item-qty', '12')
  addStock.mockImplementationOnce(async () => {
    stored = { ...rice, qty: 12 }
    return false
  })
  click('item-save')
  await waitFor(() => expect(screen.getByTestId<HTMLButtonElement>('item-save').disabled).toBe(false))
  click('item-save')
  await waitFor(() => expect(isOpen('item-form')).toBe(false))
  expect(addStock.mock.calls).toEqual([
    [expect.any(String), 'rice', 2],
    [expect.any(String), 'rice', 0],
  ])
})

test('the record view saves what was changed, numbers as numbers, and checks a new code', async () => {
  const { updateItem, addStock } = open()
  fireEvent.click(row('milk').getByText('Milk'))
  await screen.findByTestId('record-mode')
  expect(textOf('record-sale_price')).toContain('6.00 SAR')
  expect(textOf('record-stock_by_warehouse')).toBe('Riyadh: 10')
  click('record-mode')
  type('record-f-sale_price', '6.5')
  type('record-f-code', 'SKU-002')
  expect(isOpen('record-code-err')).toBe(true)
  click('record-save')
  expect(updateItem).not.toHaveBeenCalled()

  type('record-f-code', ' SKU-009 ')
  updateItem.mockResolvedValueOnce(false)
  click('record-save')
  await waitFor(() => expect(updateItem).toHaveBeenCalledWith('milk', { code: 'SKU-009', sale_price: 6.5 }))
  await waitFor(() => expect(screen.getByTestId<HTMLButtonElement>('record-save').disabled).toBe(false))
  expect(screen.getByTestId<HTMLInputElement>('record-f-sale_price').value).toBe('6.5')

  click('record-save')
  await waitFor(() => expect(isOpen('record-mode')).toBe(false))
  expect(addStock).not.toHaveBeenCalled()
})

test('items that could not be read are asked for again', () => {
  const onRetry = vi.fn()
  open([], { onRetry })
  click('inv-retry')
  expect(onRetry).toHaveBeenCalledTimes(1)
})

test('an item is deleted only after asking', () => {
  const { deleteItem } = open()
  click('inv-del-milk')
  expect(deleteItem).not.toHaveBeenCalled()
  click('inv-delconfirm-milk')
  expect(deleteItem).toHaveBeenCalledWith('milk')
})

test('the label printer hears whether a barcode was saved', async () => {
  const { updateItem } = open()
  fireEvent.click(row('rice').getByTestId('inv-label-btn'))
  expect(labelDialog.items).toEqual([rice])
  updateItem.mockResolvedValueOnce(false)
  expect(await labelDialog.onSaveBarcode('rice', '2000000000008')).toBe(false)
  expect(await labelDialog.onSaveBarcode('rice', '2000000000008')).toBe(true)
  expect(updateItem).toHaveBeenCalledWith('rice', { barcode: '2000000000008' })
})

test('what runs low is asked for once, whatever is searched', async () => {
  const { onRequestReorder } = open()
  click('inv-low-fold')
  type('inv-search', 'Mil')
  await waitFor(() => expect(isOpen('stock-items-row-rice')).toBe(false))
  expect(textOf('inv-low-rice')).toContain('Rice — Qty remaining: -2 / Minimum stock: 3')
  expect(isOpen('inv-low-milk')).toBe(false)
  click('inv-reorder-rice')
  click('inv-reorder-rice')
  await waitFor(() => expect(onRequestReorder).toHaveBeenCalledTimes(1))
})

test('a figure above the items leads to the item behind it', async () => {
  open()
  click('dash-kpi-low')
  expect(textOf('kpi-detail')).toContain('Rice')
  expect(textOf('kpi-detail')).not.toContain('Milk')
  click('kpi-detail-open')
  await screen.findByTestId('record-mode')
  expect(textOf('record-code')).toBe('SKU-002')
})

test('what is sold and never lies in stock takes nothing off its value', async () => {
  const asked = vi.spyOn(supabase, 'rpc').mockResolvedValue({ data: ['rice'], error: null } as never)
  tenantContext.set({ id: 'cafe', scoped: true })
  onTestFinished(() => {
    asked.mockRestore()
    tenantContext.set({ id: null, scoped: null })
  })
  open()
  await waitFor(() => expect(textOf('dash-kpi-value')).toContain('40.00'))
  expect(row('rice').queryByText(/-8\.00/)).toBeNull()
})

test('figures are shown only over all items', () => {
  open(undefined, { capped: true })
  expect(isOpen('inventory-dashboard')).toBe(false)
})

test('the first items of many are there at once, and nothing is concluded from them', async () => {
  open([], { early: [item({}), rice], loading: true })
  expect(isOpen('stock-items-row-milk')).toBe(true)
  const ids = ['inventory-dashboard', 'stock-items-totals', 'inv-low-fold', 'stock-items-options']
  expect(ids.filter(isOpen)).toEqual([])
  expect(screen.getByTestId<HTMLButtonElement>('stock-items-xlsx').disabled).toBe(true)

  type('inv-search', 'Sugar')
  await waitFor(() => expect(isOpen('stock-items-row-milk')).toBe(false))
  expect(document.querySelector('[aria-busy=true]')).not.toBeNull()

  click('inv-new')
  expect(screen.getByTestId<HTMLInputElement>('item-code').value).toBe('')
  expect(screen.getByTestId<HTMLButtonElement>('item-save').disabled).toBe(true)
})
