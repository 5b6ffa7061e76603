import { fireEvent, screen } from '@testing-library/react'
import { createRef } from 'react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { DEFAULT_POS_HOTKEYS } from '../devices/hotkeys'
import { type GridItem, ProductGrid } from './ProductGrid'

const item = (code: string, more: Partial<GridItem> = {}): GridItem => ({
  id: code,
  code,
  name: `Item ${code}`,
  barcode: null,
  sale_price: 10,
  qty: 3,
  min_stock: null,
  tracking: null,
  asset_category: null,
  ...more,
})

function open(items: GridItem[], lowStock?: number) {
  const onPick = vi.fn()
  const keys = { ...DEFAULT_POS_HOTKEYS, focus: 'F12' }
  show(<ProductGrid items={items} onPick={onPick} searchRef={createRef()} lowStock={lowStock} keys={keys} />)
  return onPick
}
const tiles = () => screen.queryAllByTestId(/^pos-item-/).length
const enter = (text: string) => {
  type('pos-search', text)
  fireEvent.keyDown(field('pos-search'), { key: 'Enter' })
}

test.each([
  ['a barcode that other items contain', '6281', 'tea'],
  ['a code, whatever its case', ' TEA ', 'tea'],
  ['a part of one name', 'printer', 'paper'],
])('Enter picks the item of %s', (_, text, code) => {
  const items = [item('6281-old'), item('tea', { barcode: '6281' }), item('paper', { name: 'Printer paper' })]
  const onPick = open(items)
  enter(text)
  expect(onPick).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ code }))
  expect(field('pos-search').value).toBe('')
})

test('Enter tells of a text that says no item, and leaves it there', () => {
  const onPick = open([item('A1'), item('A2')])
  enter('item')
  expect(onPick).toHaveBeenCalledExactlyOnceWith(null, 'item')
  expect(field('pos-search').value).toBe('item')
  enter(' ')
  expect(onPick).toHaveBeenCalledTimes(1)
})

test('many items come sixty at a time, from the start after each change', () => {
  open(Array.from({ length: 150 }, (_, n) => item(`A${n}`, { asset_category: n % 2 ? 'Odd' : '' })))
  expect(tiles()).toBe(60)
  expect(field('pos-more').textContent).toBe('Show more (90)')
  click('pos-more')
  expect([tiles(), field('pos-more').textContent]).toEqual([120, 'Show more (30)'])
  type('pos-search', 'a')
  expect(tiles()).toBe(60)
  click('pos-category-Odd')
  expect([tiles(), field('pos-more').textContent]).toEqual([60, 'Show more (15)'])
  type('pos-search', 'nothing')
  expect(field('pos-products').textContent).toContain('No matching items.')
})

test.each([
  ['below its minimum', { qty: 3, min_stock: 5 }, 0, '3', 'amber'],
  ['without a minimum', { qty: 3 }, 0, '3', 'emerald'],
  ['below what counts as low without a minimum', { qty: 3 }, 4, '3', 'amber'],
  ['that is sold out', { qty: 0 }, 0, 'Out', 'rose'],
])('the stock of an item %s', (_, stock, lowStock, text, colour) => {
  open([item('A', stock)], lowStock)
  const badge = field('pos-item-A').querySelector('[data-badge]')
  expect(badge?.textContent).toBe(text)
  expect(badge?.className).toContain(colour)
})

test('arrow keys lead from the search to the items and back', () => {
  open([item('A'), item('B')])
  expect(field('pos-search').placeholder).toContain('(F12)')
  const press = (key: string) => fireEvent.keyDown(document.activeElement!, { key })
  press('ArrowDown')
  press('ArrowRight')
  expect(document.activeElement).toBe(field('pos-item-B'))
  press('ArrowUp')
  expect(document.activeElement).toBe(field('pos-search'))
})
