/*
 * Draws the panel and the card with made-up items and works them as a user would, through clicks
 * and typing. Pages, search and sums are covered for the matrix; for the card, the order of its
 * lines and how often a request goes out.
 */
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { InventoryItem } from '../../foundation/backend/schema'
import { ReorderCard } from './ReorderCard'
import { StockByWarehousePanel } from './StockByWarehousePanel'

/**
 * The cast lets a test leave out fields, which are then undefined rather than null.
 */
const item = (id: string, values: Partial<InventoryItem>) => ({ id, name: id, ...values }) as InventoryItem

test('a long list of stock is shown in parts and found by code', () => {
  const items = Array.from({ length: 150 }, (_, at) => item(`i${at}`, { code: `SKU-${at}`, qty: 2, cost_price: 1.5 }))
  show(<StockByWarehousePanel items={items} defaultWarehouse="Main" />)
  // A function, because the rows must be read afresh after each click or search.
  const rows = () => screen.queryAllByTestId(/^stock-row-/).map(row => row.dataset.testid)
  expect(rows()).toHaveLength(100)
  // The sums take in all 150 items, not the 100 drawn: 150 × 2 = 300 pieces, worth 1.50 each.
  expect([field('stock-total-Main').textContent, field('stock-total-value').textContent]).toEqual([
    '300',
    expect.stringContaining('450.00 SAR'),
  ])
  click('stock-next')
  expect(rows()).toHaveLength(50)
  // Typed on the second page, so the find also shows that a search starts from the first.
  type('stock-search', 'sku-149')
  expect(rows()).toEqual(['stock-row-i149'])
  // They would be taken for those of the found items.
  expect(screen.queryByTestId('stock-total-value')).toBeNull()
})

test('the first of very many items have no sums, and what isn’t among them can exist', () => {
  show(<StockByWarehousePanel items={[item('i1', { qty: 2 })]} partial defaultWarehouse="Main" />)
  field('stock-row-i1')
  expect(screen.queryByTestId('stock-total-value')).toBeNull()
  // No match among partial items must look like loading, not like an answer.
  type('stock-search', 'another')
  expect(field('stock-matrix').querySelector('[aria-busy]')).not.toBeNull()
})

test('the shortest item comes first and is asked for once, and again only after a failure', async () => {
  // Holds the resolver of the latest request, so the test decides when and how it is answered.
  let answer = (_filed: boolean) => {}
  const request = vi.fn(() => new Promise<boolean>(resolve => (answer = resolve)))
  const items = [item('low', { qty: 3 }), item('enough', { qty: 5, min_stock: 2 }), item('out', { qty: 0 })]
  const card = <ReorderCard items={items} count={2} page={0} onPage={() => {}} onRequestReorder={request} />
  const { unmount } = show(card)
  expect(screen.getAllByTestId(/^reorder-suggested-/).map(({ textContent }) => textContent)).toEqual(['6', '3'])

  click('reorder-btn-out')
  // Comes while the first request is still open and must not send another.
  click('reorder-btn-out')
  expect(request).toHaveBeenCalledTimes(1)
  await act(async () => answer(false))
  click('reorder-btn-out')
  await act(async () => answer(true))
  // Mounting the card anew must not forget a request that was filed: the last click adds none to
  // the first and the one after the failure.
  unmount()
  show(card)
  click('reorder-btn-out')
  expect(request).toHaveBeenCalledTimes(2)
})
