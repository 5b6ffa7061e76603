import type { PurchaseReturn } from '../../foundation/backend/schema'
import { roundCents } from '../../foundation/charts/series'
import { stockUnitValue } from '../../foundation/stock'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num } from '../../foundation/text/numbers'
import { isCancelled } from './sheetSpec'
import type { MainRows } from './tables'
import { isBilled, isCounted, isSentBack, worthSentBack } from './tradeSheets'

/** The sum in whole halalas. */
const sum = <Row>(rows: Row[], amount: (row: Row) => unknown): number =>
  fromHalalas(rows.reduce((halalas, row) => halalas + toHalalas(amount(row)), 0))

const total = (document: object) => functionalAmountOf(document)
const vat = (document: object) => functionalAmountOf(document, 'vat_total')

/** What the company's records come to, in riyals, as its reports say it. Returns are those to suppliers. */
export function backupFigures(data: MainRows, returns: PurchaseReturn[] = []): [label: string, value: number][] {
  const invoices = data.invoices.filter(isCounted)
  const credits = data.invoiceNotes.filter(note => note.type === 'credit' && !isCancelled(note))
  const debits = data.invoiceNotes.filter(({ type }) => type !== 'credit')
  const bills = data.purchases.filter(isBilled)
  const sentBack = returns.filter(isSentBack)
  const money = (method: string) =>
    sum(
      data.cashbox.filter(row => row.method === method),
      row => row.amount,
    )

  const sales = sum(invoices, total)
  const returned = sum(credits, total)
  const outputVat = sum(invoices, vat)
  return [
    ['المبيعات (فواتير نشطة) / Sales', sales],
    ['ضريبة المخرجات / Output VAT', outputVat],
    ['المرتجعات (إشعارات دائنة) / Credit notes', -returned],
    ['صافي المبيعات بعد الإشعارات / Net sales', roundCents(sales - returned + sum(debits, total))],
    ['صافي ضريبة المخرجات / Net output VAT', roundCents(outputVat - sum(credits, vat) + sum(debits, vat))],
    ['المشتريات / Purchases', roundCents(sum(bills, total) - sum(sentBack, worthSentBack))],
    [
      'ضريبة المدخلات / Input VAT',
      roundCents(sum(bills, vat) + sum(data.expenses, row => row.vat_amount) - sum(sentBack, row => row.vat_total)),
    ],
    ['المصروفات / Expenses', sum(data.expenses, row => row.amount)],
    ['رصيد الصندوق النقدي / Cash balance', money('cash')],
    ['رصيد البنك / Bank balance', money('bank')],
    ['قيمة المخزون (تكلفة) / Stock value', sum(data.inventory, item => num(item.qty) * stockUnitValue(item))],
    ['إجمالي الرواتب المعتمدة / Payroll', sum(data.payroll, row => row.total)],
  ]
}

export const backupCounts = (data: MainRows): [label: string, count: number][] => [
  ['الموظفون / Employees', data.employees.length],
  ['العملاء / Customers', data.customers.length],
  ['الموردون / Suppliers', data.suppliers.length],
  ['الأصناف / Items', data.inventory.length],
  ['الفواتير / Invoices', data.invoices.length],
]
