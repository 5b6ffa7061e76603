import { AlarmClock, HandCoins, Percent, Wallet } from 'lucide-react'
import { useMemo } from 'react'
import type { ExpenseRow } from '../../foundation/backend/schema'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import type { KpiItem } from '../../foundation/dashboard/KpiGrid'
import { OneLine } from '../../foundation/kit/OneLine'
import { cardCls } from '../../foundation/kit/theme'
import { useFold } from '../../foundation/kit/useFold'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { formatRiyals, num, SAR } from '../../foundation/text/numbers'
import { expenseDetailColumns } from './expenseColumns'
import { expenseTotals, isOverdueExpense, isUnpaidExpense } from './expenseRules'
import { expenseText } from './texts'

interface ExpenseFiguresProps {
  expenses: ExpenseRow[]
  extended: boolean
  /** The expenses aren't all there. */
  unknown: boolean
  onOpen: (expense: ExpenseRow) => void
}

/** What the listed expenses come to. */
export function ExpenseFigures({ expenses, extended, unknown, onOpen }: ExpenseFiguresProps) {
  const { t, lang } = useLanguage()
  const [charts, toggleCharts] = useFold('charts_expenses')
  const today = todayISO()
  const totals = useMemo(() => expenseTotals(expenses, today), [expenses, today])
  const cols = useMemo(() => expenseDetailColumns(t, lang), [t, lang])

  const card = (id: string, icon: KpiItem['icon'], title: string, amount: number, rows = expenses): KpiItem => ({
    id,
    icon,
    label: title,
    value: unknown ? '—' : SAR(amount),
    detail: { title, cols, rows, onRow: onOpen },
  })
  if (!extended) return <FigureRow items={[card('exp-net', Wallet, t('total_expenses'), totals.net)]} />

  const unpaid = expenses.filter(isUnpaidExpense)
  const overdue = unpaid.filter(expense => isOverdueExpense(expense, today))
  const taxed = expenses.filter(({ vat_amount }) => num(vat_amount) > 0)
  const text = (key: Parameters<typeof expenseText>[1]) => expenseText(lang, key)
  const hasShares = !unknown && expenses.length > 0
  return (
    <>
      <FigureRow
        items={[
          card('exp-net', Wallet, text('c_net'), totals.net),
          card('exp-vat', Percent, text('c_vat'), totals.vat, taxed),
          card('exp-unpaid', HandCoins, text('c_unpaid'), totals.unpaid, unpaid),
          {
            ...card('exp-overdue', AlarmClock, text('c_overdue'), totals.overdue, overdue),
            warn: overdue.length > 0,
          },
        ]}
        charts={hasShares ? { testId: 'exp-charts', open: charts, onToggle: toggleCharts } : undefined}
      />
      {hasShares && charts && <CategoryShares byCategory={totals.byCategory} net={totals.net} />}
    </>
  )
}

interface CategorySharesProps {
  byCategory: Record<string, number>
  net: number
}

/** What most was spent on. */
function CategoryShares({ byCategory, net }: CategorySharesProps) {
  const { lang } = useLanguage()
  const largest = Object.entries(byCategory)
    .sort(([, a], [, b]) => b - a)
    .slice(0, 5)
  if (largest.length === 0) return null
  const title = expenseText(lang, 'by_cat')
  return (
    <section data-testid="exp-breakdown" aria-label={title} className={`${cardCls} px-4 py-2.5`}>
      <h3 className="mb-1 text-slate-600 text-xs leading-5">{title}</h3>
      <ul className="grid gap-x-6 gap-y-2 text-sm sm:grid-cols-5">
        {largest.map(([category, amount]) => (
          <li key={category} className="min-w-0">
            <span className="flex items-baseline gap-2">
              <OneLine text={category} className="grow text-slate-700" />
              <bdi dir="ltr" className="shrink-0 font-semibold">
                {formatRiyals(amount)}
              </bdi>
            </span>
            <span className="mt-0.5 block h-1 overflow-hidden rounded-full bg-slate-100">
              <span
                className="block h-full rounded-full bg-brand"
                style={{ width: `${Math.max(2, (amount / (net || 1)) * 100)}%` }}
              />
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}
