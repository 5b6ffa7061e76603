import type { Branch, CostCentre } from '../../foundation/backend/schema'
import { percentOf } from '../../foundation/charts/series'
import { roundMoney } from '../../foundation/text/numbers'

/** What the database sums for a centre, before VAT; null stands for what no centre bears. */
export interface CentreSums {
  cost_center_id: string | null
  revenue: number | null
  expenses: number | null
  payroll: number | null
}

export interface Result {
  revenue: number
  expenses: number
  payroll: number
  net: number
}

export interface CentreResult extends Result {
  /** Null for what is booked on none of the given centres. */
  center: CostCentre | null
}

function resultOf(sums: Partial<CentreSums>[]): Result {
  const total = (part: 'revenue' | 'expenses' | 'payroll') => sums.reduce((sum, centre) => sum + (centre[part] ?? 0), 0)
  const [revenue, expenses, payroll] = [total('revenue'), total('expenses'), total('payroll')]
  return {
    revenue: roundMoney(revenue),
    expenses: roundMoney(expenses),
    payroll: roundMoney(payroll),
    net: roundMoney(revenue - expenses - payroll),
  }
}

/** What each of the centres earned, in their order, then what is booked on none of them. */
export function costCentreProfit(centers: CostCentre[], sums: CentreSums[]): { rows: CentreResult[]; total: Result } {
  const known = new Set(centers.map(({ id }) => id))
  const rows = [
    ...centers.map(center => ({
      center,
      ...resultOf(sums.filter(({ cost_center_id }) => cost_center_id === center.id)),
    })),
    { center: null, ...resultOf(sums.filter(({ cost_center_id }) => !known.has(cost_center_id ?? ''))) },
  ]
  return { rows, total: resultOf(rows) }
}

export interface BranchResult extends Result {
  branch: Branch
  /** Percent with one decimal; null without revenue. */
  marginPct: number | null
  sharePct: number | null
}

/** Branches that share a cost centre each show what it earned, which sums have once. */
export const isFirstOfCentre = (row: { branch: Branch }, at: number, rows: { branch: Branch }[]): boolean =>
  rows.findIndex(({ branch }) => branch.cost_center_id === row.branch.cost_center_id) === at

/** What the branches earned through their cost centres, the largest revenue first. */
export function branchResults(branches: Branch[], centers: CostCentre[], sums: CentreSums[]) {
  const centres = costCentreProfit(centers, sums)
  const active = branches.filter(({ active }) => active !== false)
  const resultsOf = (branch: Branch) =>
    centres.rows.find(({ center }) => center !== null && center.id === branch.cost_center_id)

  const linked = active.flatMap(branch => {
    const result = resultsOf(branch)
    if (!result) return []
    const { center, ...amounts } = result
    return [{ branch, ...amounts }]
  })
  const total = resultOf(linked.filter(isFirstOfCentre))
  const rows: BranchResult[] = linked
    .map(row => ({
      ...row,
      marginPct: percentOf(row.net, row.revenue),
      sharePct: percentOf(row.revenue, total.revenue),
    }))
    .sort((a, b) => b.revenue - a.revenue)
  return {
    rows,
    total,
    /** How much of the company's revenue the branches account for. */
    taggedPct: percentOf(total.revenue, centres.total.revenue),
    unlinked: active.filter(branch => !resultsOf(branch)),
  }
}
