import { expect, test } from 'vitest'
import type { Branch, CostCentre } from '../../foundation/backend/schema'
import { columnTotals } from '../../foundation/lists/table/columns'
import { branchResults, costCentreProfit, isFirstOfCentre } from './costCentreProfit'

const centres = [{ id: 'a' }, { id: 'b' }, { id: 'c' }] as CostCentre[]
const sums = [
  { cost_center_id: 'a', revenue: 900, expenses: 100, payroll: 50 },
  { cost_center_id: 'b', revenue: 100, expenses: 250, payroll: null },
  { cost_center_id: 'deleted', revenue: 10, expenses: 0, payroll: 0 },
  { cost_center_id: null, revenue: 990, expenses: 1, payroll: 0 },
]

test('what no known centre bears is unallocated, and everything adds up', () => {
  const { rows, total } = costCentreProfit(centres, sums)
  expect(rows.map(({ center, net }) => [center?.id, net])).toEqual([
    ['a', 750],
    ['b', -150],
    ['c', 0],
    [undefined, 999],
  ])
  expect(total).toEqual({ revenue: 2000, expenses: 351, payroll: 50, net: 1599 })
})

test('branches share their own revenue; closed ones and those without a centre count nowhere', () => {
  const branch = (id: string, cost_center_id: string | null, active = true) =>
    ({ id, cost_center_id, active }) as Branch
  const branches = [
    branch('small', 'b'),
    branch('idle', 'c'),
    branch('big', 'a'),
    branch('new', 'gone'),
    branch('shut', 'a', false),
    branch('beside', 'a'),
  ]
  const { rows, total, taggedPct, unlinked } = branchResults(branches, centres, sums)
  expect(rows.map(({ branch, marginPct, sharePct }) => [branch.id, marginPct, sharePct])).toEqual([
    ['big', 83.3, 90],
    ['beside', 83.3, 90],
    ['small', -150, 10],
    ['idle', null, 0],
  ])
  // What two of them share counts once, whichever of them is shown.
  expect(total).toEqual({ revenue: 1000, expenses: 350, payroll: 50, net: 600 })
  const columns = [{ key: 'revenue', label: '', type: 'money', total: 'sum' }] as const
  const shown = [rows, rows.slice(1), rows.slice(0, 2)]
  expect(shown.map(listed => columnTotals([...columns], listed, isFirstOfCentre).revenue)).toEqual([1000, 1000, 900])
  expect(taggedPct).toBe(50)
  expect(unlinked.map(({ id }) => id)).toEqual(['new'])
})
