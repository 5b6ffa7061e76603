import { expect, test } from 'vitest'
import { creditLimitCheck } from './creditLimit'

test.each([
  ['exactly what is left', [10_000, 4000, 6000], { ok: true, available: 6000, over: 0 }],
  ['a halala more', [10_000, 4000, 6000.01], { ok: false, available: 6000, over: 0.01 }],
  ['nothing more, but over it already', [1000, 1500, 0], { ok: false, available: 0, over: 0 }],
  ['a limit of nothing', [0, 0, 5], { ok: false, limit: 0, over: 5 }],
  ['what binary fractions add', [0.3, 0, 0.1 + 0.2], { ok: true, over: 0 }],
  ['no limit', [null, 5000, 9e9], { ok: true, unlimited: true, available: null, over: 0 }],
  ['a cleared limit', ['', 5000, 1], { ok: true, unlimited: true, limit: null }],
] as const)('credit: %s', (_, [limit, outstanding, amount], expected) => {
  expect(creditLimitCheck({ limit, outstanding, amount })).toMatchObject(expected)
})
