/*
 * Checks how a line takes over an item by its code and how the inventory is merged into existing
 * lines.
 */
import { expect, test } from 'vitest'
import type { InventoryItem } from '../../foundation/backend/schema'
import { newPriceLine, type PriceLine, withCode, withInventory } from './priceLines'

const item = (code: string | null, sale_price: number | null) =>
  ({ code, name: `Item ${code}`, sale_price }) as InventoryItem
const line = (changes: Partial<PriceLine>) => ({ ...newPriceLine(), ...changes })

test.each([
  ['brings the item’s own price', '', item('A1', 5), 5],
  ['leaves a price that stands there', '3', item('A1', 5), '3'],
  ['leaves it open where the item has none', '', item('A1', null), ''],
])('the code of an item %s', (_, price, found, expected) => {
  // 'a1' was typed, yet the line gets the item's own spelling, 'A1'.
  const named = withCode(line({ code: 'old', price }), 'a1', found)
  expect(named).toMatchObject({ code: 'A1', name: 'Item A1', price: expected })
})

test('the inventory fills in what is missing, once', () => {
  const lines = [line({ code: ' A1 ', price: 3 }), line({ name: 'Nothing yet' })]
  const inventory = [item('A1', 5), item('B', null), item(null, 7), item('C', 9)]
  const filled = withInventory(lines, inventory)
  // The line without a code is dropped, A1 keeps 3 over the item's 5, B without a price gets 0,
  // and the item without a code is left out.
  expect(filled.map(({ code, price }) => [code.trim(), price])).toEqual([
    ['A1', 3],
    ['B', 0],
    ['C', 9],
  ])
  // A second run adds nothing, as the codes are known by then.
  expect(withInventory(filled, inventory)).toEqual(filled)
})
