import { expect, test } from 'vitest'
import { addCartLine, emptyCart, type SaleItem } from './cart'
import { findItemByCode, searchItems, stockShortfall } from './items'

const item = (id: string, code: string | null, barcode: string | null, qty = 5): SaleItem => ({
  id,
  code,
  name: `شاي ${id}`,
  barcode,
  sale_price: 10,
  qty,
  tracking: 'none',
  asset_category: id === 'c' ? 'hot' : null,
})
const ITEMS = [item('a', '111', null), item('b', 'B-2', ' 111 '), item('c', 'b-2', null), item('d', null, null)]

test.each([
  ['a barcode before an earlier item with the same code', '111', 'b'],
  ['the first of two codes, however it was typed', ' b-2 ', 'b'],
  ['nothing for no text', '  ', undefined],
  ['nothing for a part of a code', '11', undefined],
])('a scan finds %s', (_, text, id) => {
  expect(findItemByCode(ITEMS, text)?.id).toBe(id)
})

test.each([
  ['', '', 'abcd'],
  ['B-2', '', 'bc'],
  ['شاى', '', 'abcd'],
  ['', 'hot', 'c'],
  ['nothing', '', ''],
])('the search for "%s" in "%s"', (text, category, ids) => {
  expect(
    searchItems(ITEMS, text, category)
      .map(found => found.id)
      .join(''),
  ).toBe(ids)
})

test('a cart is compared with the stock by code, over all of its lines', () => {
  const dearer = { ...ITEMS[0], sale_price: 11 }
  const gone = item('x', 'X', null)
  const cart = [ITEMS[0], dearer, ITEMS[1], gone].reduce((all, sold) => addCartLine(all, sold, 3), emptyCart())
  expect(stockShortfall(cart, ITEMS)).toEqual([
    { code: '111', q: 6, have: 5 },
    { code: 'X', q: 3, have: 0 },
  ])
})
