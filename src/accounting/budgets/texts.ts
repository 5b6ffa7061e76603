import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import type { BudgetStatus } from './budgetRows'

export const budgetText = moduleTexts({
  tot: ['إجمالي الموازنة', 'Total budget'],
  act: ['المصروف الفعلي', 'Actual'],
  pct: ['نسبة الاستهلاك', 'Used'],
  over: ['بنود متجاوزة / مهددة', 'Over / at risk'],
  unbudgeted: ['مصروفات بلا موازنة هذه السنة: ', 'Unbudgeted spend this year: '],
  year: ['السنة', 'Year'],
})

/** What is wrong with a budget as it was entered. */
export const BUDGET_ERRORS = {
  category: { ar: 'اختر بند المصروف', en: 'Choose the expense category' },
  amount: { ar: 'أدخل مبلغًا أكبر من صفر', en: 'Enter an amount above zero' },
  year: { ar: 'سنة غير صحيحة', en: 'Invalid year' },
  duplicate: {
    ar: 'توجد موازنة لهذا البند والسنة ومركز التكلفة',
    en: 'A budget already exists for this category, year and cost centre',
  },
}

export const BUDGET_STATUSES: StatusTable<BudgetStatus> = {
  over: { ar: 'تجاوز الموازنة', en: 'Over budget', tone: 'risk' },
  at_risk: { ar: 'متوقع التجاوز', en: 'Likely to exceed', tone: 'warn' },
  warn: { ar: 'اقترب من الحد', en: 'Near limit', tone: 'warn' },
  ok: { ar: 'ضمن الموازنة', en: 'On track', tone: 'good' },
}
