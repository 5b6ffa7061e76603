import type { CompanySettings, ExpenseRow } from '../../foundation/backend/schema'
import { formatValue } from '../../foundation/lists/table/columns'
import { type PrintedDocument, printDocument } from '../../foundation/paper/printDocument'
import { categoryName } from '../../foundation/reference/expenseCategories'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { num, SAR } from '../../foundation/text/numbers'
import { paperNumber } from '../paperNumber'
import { expenseGross, isLateCost, isUnpaidExpense } from './expenseRules'
import { EXPENSE_STATUSES, expenseText } from './texts'

// The form is Arabic in both languages, and so is what it says.
const t = (key: TextKey) => translate('ar', key)
const text = (key: Parameters<typeof expenseText>[1]) => expenseText('ar', key)

/** An expense on paper: a payment voucher once it is paid, unless another one tells of its payment. */
export function expensePaper(expense: ExpenseRow, settings: Partial<CompanySettings> | null): PrintedDocument {
  const { id, date, description, invoice_no, vendor, method, due_date, vat_rate } = expense
  const category = categoryName(expense.category ?? '', 'ar')
  const unpaid = isUnpaidExpense(expense)
  const isLate = isLateCost(expense)
  const details: [string, unknown][] = [
    [text('status'), EXPENSE_STATUSES[unpaid ? 'unpaid' : 'paid'].ar],
    [text('invoice_no'), invoice_no],
    [text('reference'), expense.reference],
    [text('due'), unpaid && due_date],
    [text('vat_rate'), num(vat_rate) !== 0 && `${vat_rate}%`],
    [text('subcategory'), expense.subcategory],
  ]
  return {
    settings,
    title: text('expense'),
    docKind: unpaid ? EXPENSE_STATUSES.unpaid.ar : isLate ? text('paid_before') : t('payment_voucher'),
    docNumber: paperNumber(id),
    date,
    partyLabel: vendor ? text('vendor') : t('category'),
    partyName: vendor || category,
    columns: [
      { key: 'description', label: t('statement') },
      { key: 'category', label: t('category') },
      { key: 'net', label: text('net') },
      { key: 'vat', label: text('vat_amt') },
      { key: 'method', label: t('method') },
    ],
    rows: [
      {
        description: invoice_no ? `${description} — ${invoice_no}` : description,
        category,
        net: formatValue('money', num(expense.amount) + (isLate ? 0 : num(expense.settled))),
        vat: formatValue('money', num(expense.vat_amount)),
        // How it will be paid is known once it is.
        method: unpaid ? '' : t(method === 'cash' || method === 'non_cash' ? method : 'bank'),
      },
    ],
    extraRows: details.filter(([, value]) => value),
    notes: [expense.notes ?? '', expense.tags ? `${text('tags')}: ${expense.tags}` : ''].filter(Boolean),
    total: `${text(unpaid || isLate ? 'totalCol' : 'total')}: ${SAR(isLate ? num(expense.amount) : expenseGross(expense))}`,
  }
}

export const printExpenseVoucher = (expense: ExpenseRow, settings: Partial<CompanySettings> | null): void =>
  printDocument(expensePaper(expense, settings))
