import { supabase } from '../../../foundation/backend/client'
import type { PlatformRecurringExpense } from '../../../foundation/backend/schema'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { StepButton } from '../../../foundation/forms/StepButton'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { compactBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { useLanguage } from '../../../foundation/text/language'
import { formatMoney } from '../../../foundation/text/numbers'
import { PLATFORM_EXPENSE_CATEGORIES } from '../expenseCategories'
import { booksChanged, useBookTable } from '../useBooks'
import { expenseText } from './texts'

/** What the operator pays every month; nothing where there is none. */
export function RecurringExpenses() {
  const { lang } = useLanguage()
  const { rows } = useBookTable('platform_recurring_expenses')
  if (rows.length === 0) return null

  async function toggle({ id, active }: PlatformRecurringExpense) {
    const { error } = await supabase.from('platform_recurring_expenses').update({ active: !active }).eq('id', id)
    if (error) tellFailure(error)
    booksChanged(error)
  }

  return (
    <DashCard testId="rec-list" title={expenseText(lang, 'recurring')}>
      <ul>
        {rows.map(expense => (
          <li
            key={expense.id}
            data-testid={`rec-${expense.id}`}
            className="flex flex-wrap items-center gap-x-4 gap-y-1 border-slate-100 border-t py-1.5 text-sm"
          >
            <span className="min-w-40 grow font-medium text-slate-900">
              <bdi>{expense.name}</bdi>
            </span>
            <span className="text-slate-600">
              {PLATFORM_EXPENSE_CATEGORIES[expense.category][lang]} · {expenseText(lang, 'day')} {expense.day_of_month}
            </span>
            <span>{formatMoney(expense.amount)}</span>
            <StepButton
              testId={`rec-toggle-${expense.id}`}
              aria-pressed={expense.active}
              onStep={() => toggle(expense)}
              look={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              {expenseText(lang, expense.active ? 'active' : 'paused')}
            </StepButton>
          </li>
        ))}
      </ul>
    </DashCard>
  )
}
