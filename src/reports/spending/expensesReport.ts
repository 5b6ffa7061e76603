import { expenseTitle, memoIn } from '../../accounting/storedWords'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import type { ReportSection } from '../../foundation/paper/reportSpec'
import { categoryKey, categoryName } from '../../foundation/reference/expenseCategories'
import { fillCounts } from '../../foundation/text/fillCounts'
import { formatInt, roundCents } from '../../foundation/text/numbers'
import type { ExpensesFigures, ReportedExpense } from '../jsonColumns'
import type { BuiltReport, ReportHead } from '../reportHead'
import { spendingText } from './texts'

interface CategoryRow {
  category: string
  count: number
  amount: number
  share: number
}

const CATEGORY_COLUMNS: ReportColumn<CategoryRow>[] = [
  { key: 'category', label: { ar: 'التصنيف', en: 'Category' }, strong: true },
  { key: 'count', label: { ar: 'العدد', en: 'Count' }, type: 'num' },
  { key: 'amount', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money', total: 'sum', strong: true },
  { key: 'share', label: { ar: 'النسبة %', en: 'Share %' }, type: 'pct' },
]

const DETAIL_COLUMNS: ReportColumn<ReportedExpense>[] = [
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, type: 'date', ltr: true, card: 'plain' },
  { key: 'description', label: { ar: 'البيان', en: 'Description' }, card: 'name' },
  { key: 'category', label: { ar: 'التصنيف', en: 'Category' }, card: 'plain' },
  { key: 'method', label: { ar: 'الطريقة', en: 'Method' }, card: 'plain' },
  { key: 'amount', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money', total: 'sum' },
]

interface ExpensesReport extends ReportHead, ExpensesFigures {
  /** What a stored category or a way to pay is called. */
  nameOf?: (stored: string) => string
}

/** What each category comes to, however it was spelled and in whichever language it was saved; the largest first. */
function mergeCategories(categories: ExpensesFigures['categories']): ExpensesFigures['categories'] {
  const merged = new Map<string, ExpensesFigures['categories'][number]>()
  for (const one of categories) {
    const key = categoryKey(one.category)
    const { category, count, amount } = merged.get(key) ?? { category: one.category, count: 0, amount: 0 }
    merged.set(key, { category, count: count + one.count, amount: amount + one.amount })
  }
  return [...merged.values()].sort((a, b) => b.amount - a.amount)
}

/** What was spent in a period, by category, and each expense. */
export function expensesReport(report: ExpensesReport): BuiltReport {
  const { lang, settings, from, to, filters, rows, nameOf = name => name } = report
  const categories = mergeCategories(report.categories)
  const text = (key: Parameters<typeof spendingText>[1]) => spendingText(lang, key)
  const total = roundCents(categories.reduce((sum, { amount }) => sum + amount, 0))
  const count = categories.reduce((sum, one) => sum + one.count, 0)
  const partly = rows.length < count

  const byCategory: ReportSection<CategoryRow> = {
    title: text('by_category'),
    index: true,
    columns: CATEGORY_COLUMNS,
    rows: categories.map(({ category, count, amount }) => ({
      category: nameOf(categoryName(category, lang)),
      count,
      amount: roundCents(amount),
      share: total ? roundCents((amount / total) * 100) : 0,
    })),
  }
  const detail: ReportSection<ReportedExpense> = {
    title: text('detail'),
    index: true,
    columns: DETAIL_COLUMNS,
    rows: rows.map(expense => ({
      ...expense,
      // The server describes depreciation, and what makes up for another expense.
      description:
        expense.method === 'non_cash' || expense.amount < 0
          ? memoIn(lang, expense.description, 'expenses')
          : expenseTitle(lang, expense.description),
      category: nameOf(categoryName(expense.category || '—', lang)),
      method: expense.method && nameOf(expense.method),
    })),
    // A part of the expenses must not look like all of them.
    totals: partly ? false : undefined,
  }
  return {
    title: text('expenses'),
    subtitle: text('expenses_sub'),
    lang,
    settings,
    period: { from, to },
    filters,
    orientation: 'landscape',
    kpis: [
      { label: text('count'), value: count },
      { label: text('total'), value: total.toFixed(2) },
      { label: text('categories'), value: categories.length },
    ],
    sections: [byCategory, detail],
    notes: [
      text('before_vat'),
      ...(partly
        ? [fillCounts(text('partly_listed'), { count: formatInt(count), listed: formatInt(rows.length) })]
        : []),
    ],
  }
}
