import { expect, test } from 'vitest'
import { tabsThatFit } from './tabsThatFit'

test.each([
  ['all, to the last pixel', 400, 0, [0, 1, 2, 3]],
  ['the first ones, beside the way to the others', 399, 0, [0, 1, 2]],
  ['the selected one in place of another', 399, 3, [0, 1, 3]],
  ['the selected one alone', 90, 2, [2]],
  ['none selected', 300, -1, [0, 1]],
])('%s', (_, room, selected, shown) => {
  expect(tabsThatFit([100, 100, 100, 100], room, selected)).toEqual(shown)
})

test('a number of what waits in the other tabs takes room, too', () => {
  expect(tabsThatFit([100, 100, 100, 100], 399, 0, true)).toEqual([0, 1])
})
