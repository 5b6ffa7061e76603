import type { ExpenseRow } from '../../foundation/backend/schema'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { categoryName } from '../../foundation/reference/expenseCategories'
import { monthLabel } from '../../foundation/text/dates'
import { joinNames } from '../../foundation/text/joinNames'
import type { Lang, Translate } from '../../foundation/text/language'
import { debtOf } from './expenseCategories'
import { expenseText } from './texts'

type Spent = Pick<ExpenseRow, 'category' | 'pays'>

function whoseWages({ category, pays }: Spent, lang: Lang): string {
  if (!pays || debtOf(category) !== 'wages') return ''
  if (pays === 'others') return expenseText(lang, 'off_payroll')
  return joinNames(
    pays.split(', ').map(month => monthLabel(month, lang)),
    lang,
  )
}

/** What something was spent on, and of wages without a name whose they were. */
export const spentOnColumn = <Row extends Spent>(t: Translate, lang: Lang): ReportColumn<Row> => ({
  key: 'category',
  label: t('category'),
  text: spent => [categoryName(spent.category ?? '', lang), whoseWages(spent, lang)].filter(Boolean).join(' — '),
  render: spent => (
    <>
      {categoryName(spent.category ?? '', lang)}
      <span className="block text-slate-500 text-xs">{whoseWages(spent, lang)}</span>
    </>
  ),
})
