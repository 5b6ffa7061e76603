/*
 * Checks the choice of columns against fixed widths, comparing sorted places so that order doesn't
 * matter.
 */
import { expect, test } from 'vitest'
import { columnsThatLeave } from './columnsThatLeave'

// With 120 over, 40, 60 and 100 go; the 60 returns, as 140 still suffices.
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
