/*
 * Pins down how conditions select rows, how they are printed above a report and how rows are
 * grouped. Two tables try single conditions on an amount and on a text; the tests after them
 * combine several over whole rows.
 */
import { expect, test } from 'vitest'
import type { AnyColumn } from '../table/columns'
import {
  applyConditions,
  conditionFilterLines,
  conditionMatches,
  groupRows,
  type Operator,
  type ReportCondition,
} from './reportOptions'

const name: AnyColumn = { key: 'name', label: 'Name' }
const amount: AnyColumn = { key: 'amount', label: 'Amount', type: 'money' }
const condition = (key: string, op: Operator | '', value = '', value2 = ''): ReportCondition => ({
  key,
  op,
  value,
  value2,
})

// The bounds of `between` may come in either order, and an empty or unreadable one is left open:
// 499 still fails from '500' to 'x'. Amounts are compared to two decimals, so 10.004 equals 10 and
// 10.006 doesn't. A missing amount passes `lte` 5, yet counts as empty, which 0 does not.
test.each<[unknown, Operator, string, string, boolean]>([
  [100, 'between', '500', '100', true],
  [501, 'between', '500', '100', false],
  [501, 'between', '500', '', true],
  [499, 'between', '500', 'x', false],
  [10.004, 'eq', '10', '', true],
  [10.006, 'eq', '10', '', false],
  [1500, 'gte', ' 1,500 ', '', true],
  [1500, 'lte', 'many', '', true],
  ['n/a', 'lte', '5', '', false],
  [null, 'lte', '5', '', true],
  [0, 'empty', '', '', false],
  [null, 'empty', '', '', true],
  [0, 'not_empty', '', '', true],
])('an amount of %j %s %j %j: %s', (value, op, first, second, matches) => {
  expect(conditionMatches({ amount: value }, amount, condition('amount', op, first, second))).toBe(matches)
})

// Case, outer spaces and the hamza on an alef make no difference. A blank wanted text lets every
// row pass.
test.each<[unknown, Operator, string, boolean]>([
  ['Al Noor', 'contains', ' NOOR ', true],
  ['Al Noor', 'not_contains', 'noor', false],
  ['أحمد', 'contains', 'احمد', true],
  [' Al Noor', 'eq', 'al noor', true],
  ['Al Noor', 'eq', 'noor', false],
  ['Al Noor', 'eq', ' ', true],
  ['  ', 'empty', '', true],
])('a text of %j %s %j: %s', (value, op, wanted, matches) => {
  expect(conditionMatches({ name: value }, name, condition('name', op, wanted))).toBe(matches)
})

test('conditions work together, unfinished ones change nothing and are not printed', () => {
  const rows = [
    { name: 'Ali', amount: 5 },
    { name: 'Noor', amount: 50 },
    { name: '', amount: 500 },
  ]
  const unfinished = [condition('', ''), condition('name', 'contains')]
  // The very same array comes back, not a copy.
  expect(applyConditions(rows, [name, amount], unfinished)).toBe(rows)

  const conditions = [...unfinished, condition('name', 'not_empty'), condition('amount', 'between', '10', '1000')]
  // Ali's 5 is below 10, and the row with 500 has no name.
  expect(applyConditions(rows, [name, amount], conditions)).toEqual([rows[1]])
  // With one bound only that one is printed, and a column that no longer exists is called by its
  // key.
  const lines = [...conditions, condition('amount', 'between', '500'), condition('gone', 'eq', 'x')]
  expect(conditionFilterLines(lines, [name, amount], op => `<${op}>`)).toEqual([
    ['Name', '<not_empty>'],
    ['Amount', '<between> 10 – 1000'],
    ['Amount', '<between> 500'],
    ['gone', '<eq> x'],
  ])
})

test('groups follow their first rows, and nothing has a group of its own', () => {
  const rows = [{ name: '' }, { name: 'A' }, {}, { name: 'A' }]
  // An empty and a missing name share one group, which comes first because row 0 is in it.
  expect(groupRows(rows, name)?.map(({ label, rows }) => [label, rows.length])).toEqual([
    ['—', 2],
    ['A', 2],
  ])
  expect(groupRows(rows)).toBeNull()
})
