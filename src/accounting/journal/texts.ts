import type { Lang } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import { plain } from '../../foundation/text/textSearch'

/** What an entry was made for, by its source. */
const sourceText = moduleTexts({
  manual: ['قيد يدوي', 'Manual'],
  reversal: ['قيد عكسي', 'Reversal'],
  stakeholder: ['حركة شريك', 'Stakeholder movement'],
  opening_balances: ['أرصدة افتتاحية', 'Opening balances'],
  vat_settlement: ['تسوية ضريبة', 'VAT settlement'],
  inventory_valuation: ['تسوية مخزون', 'Stock valuation'],
  year_closing: ['إقفال السنة', 'Year-end closing'],
  invoices: ['فاتورة مبيعات', 'Sales invoice'],
  invoice_notes: ['إشعار', 'Credit or debit note'],
  purchases: ['فاتورة مشتريات', 'Purchase bill'],
  expenses: ['مصروف', 'Expense'],
  payroll: ['رواتب', 'Payroll'],
  fixed_assets: ['أصل ثابت', 'Fixed asset'],
  depreciation_runs: ['إهلاك', 'Depreciation'],
  purchase_returns: ['مرتجع مشتريات', 'Return to supplier'],
  cashbox: ['حركة صندوق أو بنك', 'Cash or bank movement'],
  ecom_order_payments: ['دفعة طلب متجر', 'Payment of a store order'],
  ecom_refunds: ['مسترد طلب متجر', 'Refund of a store order'],
  ecom_settlements: ['تسوية متجر', 'Payout of a gateway or carrier'],
})

const isNamed = (source: string): source is Parameters<typeof sourceText>[1] => Object.hasOwn(sourceText.table, source)

export const sourceName = (lang: Lang, source: string): string => (isNamed(source) ? sourceText(lang, source) : source)

export const journalText = moduleTexts({
  /** Beside the button that takes a mistake back on its own day. */
  reverse_today: ['عكسه بتاريخ اليوم (استحقاق)', 'Reverse as of today (accrual)'],
})

/** The sources whose name holds what somebody typed; entries are stored with the source alone. */
export function sourcesNamed(lang: Lang, typed: string): string[] {
  const sought = plain(typed.trim())
  return Object.keys(sourceText.table).filter(source => sought && plain(sourceName(lang, source)).includes(sought))
}
