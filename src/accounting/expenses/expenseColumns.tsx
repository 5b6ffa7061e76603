import type { ExpenseRow } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { StatusBadge } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import type { Lang, Translate } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { expenseGross, isLateCost, isOverdueExpense, isUnpaidExpense } from './expenseRules'
import { spentOnColumn } from './spentOnColumn'
import { EXPENSE_STATUSES, expenseText } from './texts'

/** An expense as the register reads it: with the name of its cost centre, if it has one. */
export type ReadExpense = ExpenseRow & { centre: string }

const statusOf = (expense: ExpenseRow): keyof typeof EXPENSE_STATUSES =>
  isOverdueExpense(expense, todayISO()) ? 'overdue' : isUnpaidExpense(expense) ? 'unpaid' : 'paid'

/** What its amount alone doesn't tell: it paid a debt, or is a cost whose payment stands in a closed period. */
const debtText = (lang: Lang, expense: ExpenseRow) =>
  expense.settled ? expenseText(lang, isLateCost(expense) ? 'paid_before' : 'debt_paid') : ''

/**
 * The columns of the register; `extended` where the database keeps VAT, vendors and payments apart, `tagged` where expenses
 * have cost centres. `undone` has the ids of those that were taken back.
 */
export function expenseColumns(
  t: Translate,
  lang: Lang,
  extended: boolean,
  tagged: boolean,
  undone: ReadonlySet<string>,
): ReportColumn<ReadExpense>[] {
  const fateOf = (expense: ExpenseRow) => (undone.has(expense.id) ? 'taken_back' : statusOf(expense))
  const when = (...columns: ReportColumn<ReadExpense>[]) => (extended ? columns : [])
  return [
    {
      key: 'description',
      label: t('statement'),
      strong: true,
      text: expense =>
        [
          expense.description,
          debtText(lang, expense) && `(${debtText(lang, expense)})`,
          expense.non_cash && `(${t('non_cash')})`,
        ]
          .filter(Boolean)
          .join(' '),
      render: expense => (
        <>
          <bdi>{expense.description}</bdi>
          {debtText(lang, expense) && (
            <span data-testid="settled-chip" className="ms-2 font-normal">
              <Badge tone="none" text={debtText(lang, expense)} />
            </span>
          )}
          {expense.non_cash && (
            <span data-testid="noncash-chip" className="ms-2 font-normal">
              <Badge tone="none" text={t('non_cash')} />
            </span>
          )}
        </>
      ),
    },
    ...when(
      { key: 'vendor', label: expenseText(lang, 'vendor'), card: 'none' },
      { key: 'invoice_no', label: expenseText(lang, 'invoice_no'), ltr: true, card: 'none' },
    ),
    { ...spentOnColumn(t, lang), card: 'plain' },
    ...(tagged ? [{ key: 'centre', label: t('cost_center'), card: 'none' } as const] : []),
    { key: 'date', label: t('date'), type: 'date', ltr: true, card: 'plain' },
    {
      key: 'amount',
      label: extended ? expenseText(lang, 'net') : t('amount'),
      type: 'money',
      total: 'sum',
      card: extended ? 'none' : 'figure',
    },
    ...when(
      {
        key: 'vat_amount',
        label: expenseText(lang, 'vat_amt'),
        type: 'money',
        total: 'sum',
        value: ({ vat_amount }) => num(vat_amount),
        card: 'none',
      },
      {
        key: 'gross',
        label: expenseText(lang, 'totalCol'),
        type: 'money',
        total: 'sum',
        strong: true,
        value: expenseGross,
      },
      {
        key: 'status',
        label: expenseText(lang, 'status'),
        text: expense => EXPENSE_STATUSES[fateOf(expense)][lang],
        render: expense => (
          <span data-testid={isUnpaidExpense(expense) ? 'exp-unpaid' : 'exp-paid'}>
            <StatusBadge of={EXPENSE_STATUSES} status={fateOf(expense)} />
          </span>
        ),
      },
    ),
  ]
}

/** What the figures above the register show of their expenses. */
export const expenseDetailColumns = (t: Translate, lang: Lang): ReportColumn<ExpenseRow>[] => [
  { key: 'date', label: t('date'), ltr: true, value: ({ date }) => textOf(date).slice(0, 10) },
  { key: 'category', label: t('category') },
  { key: 'description', label: t('statement') },
  { key: 'gross', label: expenseText(lang, 'totalCol'), type: 'money', value: expenseGross },
]
