import { expect, test } from 'vitest'
import { niceTicks } from './niceTicks'

const EMPTY = [0, 1, 2, 3, 4]

test.each([
  ['from 0 up', [0, 950], [0, 250, 500, 750, 1000]],
  ['a loss among gains', [-120, 480], [-200, 0, 200, 400, 600]],
  ['only losses end at 0', [-50], [-60, -40, -20, 0]],
  ['one value', [7], [0, 2, 4, 6, 8]],
  ['halalas', [0, 0.03], [0, 0.01, 0.02, 0.03]],
  ['a single halala shows no tick twice', [0.01], [0, 0.01]],
  ['nothing', [], EMPTY],
  ['what is no number', [Number.NaN, Number.POSITIVE_INFINITY, undefined, null], EMPTY],
])('%s', (_, values, ticks) => {
  expect(niceTicks(values)).toEqual({ domain: [ticks[0], ticks[ticks.length - 1]], ticks })
})
