import { Repeat } from 'lucide-react'
import { useMemo, useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { pagesOf } from '../../../foundation/backend/serverPages'
import { FigureRow } from '../../../foundation/dashboard/FigureRow'
import { StepButton } from '../../../foundation/forms/StepButton'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Badge } from '../../../foundation/kit/Badge'
import { BriefNotices, Notice } from '../../../foundation/kit/notices/Notice'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { PageHeading } from '../../../foundation/kit/screens/PageHeading'
import { TwoLines } from '../../../foundation/kit/TwoLines'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { PagedList } from '../../../foundation/lists/pages/PagedList'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { fillCounts } from '../../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { apart } from '../../../foundation/text/ltr'
import { formatInt, formatMoney } from '../../../foundation/text/numbers'
import { PLATFORM_EXPENSE_CATEGORIES, spentOn } from '../expenseCategories'
import type { ListedExpense } from '../reports/jsonColumns'
import { bookText } from '../texts'
import { booksChanged, ownerAudit, useBookFigures, useBooksVersion } from '../useBooks'
import { ExpenseForm } from './ExpenseForm'
import { RecurringExpenseForm } from './RecurringExpenseForm'
import { RecurringExpenses } from './RecurringExpenses'
import { expenseText } from './texts'

const EVERYTHING = {}
const CATEGORIES = Object.entries(PLATFORM_EXPENSE_CATEGORIES)

/** What the operator spends, once and every month. */
export function ExpensesTab() {
  const { lang } = useLanguage()
  const [category, setCategory] = useState('')
  const [adding, setAdding] = useState<'expense' | 'recurring'>()
  const version = useBooksVersion()
  const pages = useMemo(
    () =>
      pagesOf('platform_expenses_page', ({ p_q }: { p_q: string | null }) => ({ p_category: category || null, p_q })),
    [category],
  )
  const columns = useMemo(() => columnsIn(lang), [lang])

  async function remove({ id }: ListedExpense) {
    const { error } = await supabase.from('platform_expenses').delete().eq('id', id)
    if (error) tellFailure(error)
    else {
      ownerAudit('expense_delete', id)
      showToast(expenseText(lang, 'deleted'), 'success')
    }
    booksChanged(error)
    return !error
  }

  return (
    <div data-testid="acc-expenses" className="grid grid-cols-1 gap-1.5">
      <PageHeading
        actions={
          <button
            type="button"
            data-testid="exp-new-tpl"
            onClick={() => setAdding('recurring')}
            className={secondaryBtnCls}
          >
            <Repeat aria-hidden className="size-4" />
            {expenseText(lang, 'new_recurring')}
          </button>
        }
      />
      <MonthOfExpenses />
      <div data-testid="exp-table">
        <PagedList
          id="exp"
          title={bookText(lang, 'tab_expenses')}
          pages={pages}
          version={version}
          columns={columns}
          onDelete={remove}
          rowProps={({ id }) => ({ 'data-testid': `exp-${id}` })}
          searchHint={expenseText(lang, 'search')}
          filters={
            <select
              data-testid="exp-filter"
              aria-label={expenseText(lang, 'category')}
              value={category}
              onChange={({ target }) => setCategory(target.value)}
              className={`${inputCls} w-auto!`}
            >
              <option value="">{expenseText(lang, 'all_categories')}</option>
              {CATEGORIES.map(([key, names]) => (
                <option key={key} value={key}>
                  {names[lang]}
                </option>
              ))}
            </select>
          }
          isFiltered={category !== ''}
          empty={expenseText(lang, 'none')}
          onNew={() => setAdding('expense')}
          newLabel={expenseText(lang, 'new')}
        />
      </div>
      <RecurringExpenses />
      {adding === 'expense' && <ExpenseForm onClose={() => setAdding(undefined)} />}
      {adding === 'recurring' && <RecurringExpenseForm onClose={() => setAdding(undefined)} />}
    </div>
  )
}

/** What this month came to, and what of it is still to be written down. */
function MonthOfExpenses() {
  const { lang } = useLanguage()
  const { figures } = useBookFigures('platform_expense_figures', EVERYTHING)
  const due = figures?.due ?? []
  const dueMonths = due.reduce((sum, { months }) => sum + months, 0)

  async function record() {
    const { data, error } = await supabase.rpc('platform_record_recurring', {})
    if (error) tellFailure(error)
    // None are left when an answer got lost: then they were added before.
    else showToast(fillCounts(expenseText(lang, 'recorded'), { n: formatInt(data || dueMonths) }), 'success')
    booksChanged(error)
  }

  return (
    <>
      <FigureRow
        items={[
          { testId: 'ek-month', label: expenseText(lang, 'month'), value: figures ? formatMoney(figures.month) : '…' },
          { testId: 'ek-vat', label: expenseText(lang, 'month_vat'), value: figures ? formatMoney(figures.vat) : '…' },
          {
            testId: 'ek-recurring',
            label: expenseText(lang, 'active_recurring'),
            value: figures ? formatInt(figures.recurring) : '…',
          },
        ]}
      />
      {due.length > 0 && (
        <BriefNotices value>
          <Notice
            tone="warn"
            testId="exp-due"
            action={
              <StepButton
                testId="exp-generate"
                onStep={record}
                look={`${secondaryBtnCls} ${compactBtnCls} shrink-0 self-center`}
              >
                {expenseText(lang, 'record_now')}
              </StepButton>
            }
          >
            <strong className="font-semibold">
              {fillCounts(expenseText(lang, 'due'), { n: formatInt(dueMonths) })}
            </strong>{' '}
            {due
              .map(
                ({ name, months, amount }) => `${apart(name)}${months > 1 ? ` ×${months}` : ''} ${formatMoney(amount)}`,
              )
              .join(' · ')}
            <br />
            {expenseText(lang, 'due_hint')}
          </Notice>
        </BriefNotices>
      )}
    </>
  )
}

const columnsIn = (lang: Lang): ReportColumn<ListedExpense>[] => {
  const columns: ReportColumn<ListedExpense>[] = [
    { key: 'date', label: expenseText(lang, 'date'), type: 'date' },
    {
      key: 'category',
      label: expenseText(lang, 'category'),
      text: expense => spentOn(expense, lang),
      render: expense => (
        <span className="inline-flex flex-wrap items-center gap-2">
          {spentOn(expense, lang)}
          {expense.recurring_id && <Badge tone="info" text={expenseText(lang, 'recurs')} />}
        </span>
      ),
    },
    {
      key: 'vendor',
      label: expenseText(lang, 'vendor_description'),
      strong: true,
      card: 'name',
      text: ({ vendor, description }) => [vendor || '—', description].filter(Boolean).join(' · '),
      render: ({ vendor, description }) => <TwoLines main={vendor || '—'} more={description ?? ''} />,
    },
    { key: 'net', label: expenseText(lang, 'net'), type: 'money' },
    { key: 'vat_amount', label: expenseText(lang, 'vat'), type: 'money', value: ({ vat_amount }) => vat_amount ?? 0 },
    { key: 'amount', label: expenseText(lang, 'total'), type: 'money', strong: true },
  ]
  return columns.map(column => ({ ...column, noSort: true }))
}
