/*
 * Checks which columns a table gives up when it is too wide: `leavingColumns` ranks their places,
 * and `columnsThatLeave` takes from that ranking until the excess is gone.
 */
import { expect, test } from 'vitest'
import type { AnyColumn } from './columns'
import { columnsThatLeave, leavingColumns } from './columnsThatLeave'

// With an excess of 120, places 3, 2 and 1 free 40 + 60 + 100 = 200. Of the 80 to spare, place 2
// takes 60 and comes back.
test.each([
  ['there is room for all', 0, []],
  ['the least important one is enough', 30, [3]],
  ['several must go', 100, [3, 2]],
  ['one comes back that fits beside the others after all', 120, [3, 1]],
  ['even all of them are not enough', 900, [3, 2, 1]],
])('%s', (_, excess, left) => {
  // The first column never leaves.
  expect(columnsThatLeave([3, 2, 1], [80, 100, 60, 40], excess).sort()).toEqual([...left].sort())
})

// Places 1 and 2 free 140, and the spare 40 would otherwise bring place 1 back.
test('of periods none comes back, which would leave a gap', () => {
  expect(columnsThatLeave([1, 2, 3], [80, 40, 100, 100], 100, true)).toEqual([1, 2])
})

test('texts and references leave before dates, and dates before amounts', () => {
  const columns: AnyColumn[] = [
    { key: 'number', label: 'Number', strong: true, ltr: true, card: 'plain' },
    { key: 'customer', label: 'Customer', card: 'name' },
    { key: 'due', label: 'Due', type: 'date' },
    { key: 'net', label: 'Net', type: 'money', card: 'none' },
    { key: 'total', label: 'Total', type: 'money', strong: true },
    { key: 'reference', label: 'Reference', ltr: true },
    { key: 'payment', label: 'Payment', card: 'none' },
    { key: 'open', label: '' },
  ]
  const order = leavingColumns(columns).map(at => columns[at].key)
  // The weights are 0, 1, 1.5, 2 and 2; at a tie the later place leaves first.
  expect(order).toEqual(['payment', 'reference', 'net', 'due', 'number'])
})
