import type { Budget } from '../../foundation/backend/schema'
import { categoryKey } from '../../foundation/reference/expenseCategories'
import { diffDays } from '../../foundation/text/dates'
import { num, roundCents, textOf } from '../../foundation/text/numbers'

/** What was spent on a category for a cost centre in a year, before VAT. */
export interface CategorySpending {
  category: string | null
  cost_center_id: string | null
  amount: number
  /** What of it paid suppliers, VAT or loans, and was no new spending; missing where the database is older than the page. */
  debts?: number
}

export type BudgetStatus = 'over' | 'at_risk' | 'warn' | 'ok'

/** A budget beside what was spent. */
export interface BudgetRow extends Budget {
  actual: number
  remaining: number
  /** Of the budget, in whole percents. */
  pct: number
  /** What the year comes to if it goes on like this. */
  forecast: number
  status: BudgetStatus
}

const percentOf = (part: number, whole: number): number => Math.round((part / whole) * 100)

/** How much of a year has passed, today included. */
export function yearElapsedFraction(year: number, today: string): number {
  const passed = diffDays(`${year}-01-01`, today) + 1
  return Math.min(1, Math.max(0, passed / diffDays(`${year}-01-01`, `${year + 1}-01-01`)))
}

function statusOf({ amount, pct, forecast }: Pick<BudgetRow, 'amount' | 'pct' | 'forecast'>): BudgetStatus {
  if (pct >= 100) return 'over'
  if (forecast > amount && amount > 0 && pct >= 50) return 'at_risk'
  return pct >= 80 ? 'warn' : 'ok'
}

/** The budgets of a year beside that year's spending. One without a cost centre counts the spending of all of them. */
export function budgetRows(
  budgets: readonly Budget[],
  spending: readonly CategorySpending[],
  { year, today }: { year: number; today: string },
): BudgetRow[] {
  const elapsed = yearElapsedFraction(year, today)
  return budgets
    .filter(budget => budget.year === year)
    .map(budget => {
      const spent = spending.filter(
        ({ category, cost_center_id }) =>
          categoryKey(category) === categoryKey(budget.category) &&
          (!budget.cost_center_id || cost_center_id === budget.cost_center_id),
      )
      const amount = num(budget.amount)
      const actual = roundCents(spent.reduce((sum, one) => sum + num(one.amount), 0))
      const pct = amount > 0 ? percentOf(actual, amount) : actual > 0 ? 999 : 0
      const forecast = elapsed > 0 ? roundCents(actual / elapsed) : actual
      const remaining = roundCents(amount - actual)
      return { ...budget, amount, actual, remaining, pct, forecast, status: statusOf({ amount, pct, forecast }) }
    })
}

export function budgetTotals(rows: readonly BudgetRow[]) {
  const sum = (key: 'amount' | 'actual') => roundCents(rows.reduce((total, row) => total + row[key], 0))
  const [total, actual] = [sum('amount'), sum('actual')]
  const count = (...statuses: BudgetStatus[]) => rows.filter(({ status }) => statuses.includes(status)).length
  return {
    total,
    actual,
    remaining: roundCents(total - actual),
    pct: total ? percentOf(actual, total) : 0,
    over: count('over'),
    atRisk: count('at_risk', 'warn'),
    count: rows.length,
  }
}

/**
 * What a year spent on categories without any budget, the largest first. What was taken back whole is none, nor is what was owed
 * before.
 */
export function unbudgetedSpend(budgets: readonly Budget[], spending: readonly CategorySpending[], year: number) {
  const budgeted = new Set(budgets.filter(budget => budget.year === year).map(({ category }) => categoryKey(category)))
  const sums = new Map<string, { category: string; actual: number }>()
  for (const { category, amount, debts } of spending) {
    const key = categoryKey(category)
    if (budgeted.has(key)) continue
    const before = sums.get(key) ?? { category: category || '—', actual: 0 }
    sums.set(key, { ...before, actual: roundCents(before.actual + num(amount) - num(debts)) })
  }
  return [...sums.values()].filter(({ actual }) => actual > 0).sort((a, b) => b.actual - a.actual)
}

export type BudgetFault = 'category' | 'amount' | 'year' | 'duplicate'

/** What is wrong with a budget as it was entered, the first fault; null when it can be saved. */
export function validateBudget(
  values: Record<string, unknown>,
  budgets: readonly Budget[],
  excludeId?: string,
): BudgetFault | null {
  const year = num(values.year)
  if (!categoryKey(values.category)) return 'category'
  if (!(num(values.amount) > 0)) return 'amount'
  if (!(year >= 2000 && year <= 2100)) return 'year'
  const isTaken = budgets.some(
    other =>
      other.id !== excludeId &&
      other.year === year &&
      categoryKey(other.category) === categoryKey(values.category) &&
      textOf(other.cost_center_id) === textOf(values.cost_center_id),
  )
  return isTaken ? 'duplicate' : null
}
