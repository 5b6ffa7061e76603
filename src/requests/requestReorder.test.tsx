/*
 * Checks what requestReorder files for an item that runs low, and that it returns false when the
 * insert, replaced here by a spy, gives back null.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { sharedTables } from '../foundation/backend/sharedTables'
import { type TextKey, translate } from '../foundation/text/dictionary'
import { requestReorder } from './requestReorder'

const t = (key: TextKey) => translate('en', key)
const { hr_requests } = sharedTables

afterEach(() => vi.restoreAllMocks())

// The first quantity is 2 × 5 − 2 = 8, and 8 × 3.1 makes 24.8. In the second row there is no
// minimum and 9 are in stock, so 1 is asked for, and without a cost price the amount is 0.
test.each([
  ['up to twice its minimum', { qty: 2, min_stock: 5, cost_price: 3.1 }, 8, 24.8],
  ['at least one', { qty: 9, min_stock: null, cost_price: null }, 1, 0],
])('what runs low is asked for %s', async (_, stock, qty, amount) => {
  const insert = vi.spyOn(hr_requests.actions, 'insertRow').mockResolvedValue(null)
  const item = { code: 'SKU-1', name: 'Milk', ...stock } as Parameters<typeof requestReorder>[0]
  expect(await requestReorder(item, { acting: null, actorName: 'Owner' }, t)).toBe(false)
  expect(insert).toHaveBeenCalledWith(
    expect.objectContaining({
      amount,
      items: [{ description: 'Milk', qty, est_price: stock.cost_price ?? 0 }],
      details: 'Milk (SKU-1)',
    }),
  )
})
