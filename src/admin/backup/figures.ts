import type { FixedAsset, PurchaseReturn } from '../../foundation/backend/schema'
import { stockUnitValue } from '../../foundation/stock'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { sumMoney } from '../../foundation/tax/invoiceMaths'
import { num, roundCents } from '../../foundation/text/numbers'
import { isCancelled } from './sheetSpec'
import type { MainRows } from './tables'
import { isBilled, isCounted, isSentBack, worthSentBack } from './tradeSheets'

const total = (document: object) => functionalAmountOf(document)
const vat = (document: object) => functionalAmountOf(document, 'vat_total')

/** What the company's records come to, in riyals, as its reports say it. Returns are those to suppliers. */
export function backupFigures(
  data: MainRows,
  returns: PurchaseReturn[] = [],
  assets: FixedAsset[] = [],
): [label: string, value: number][] {
  const invoices = data.invoices.filter(isCounted)
  const credits = data.invoiceNotes.filter(note => note.type === 'credit' && !isCancelled(note))
  const debits = data.invoiceNotes.filter(({ type }) => type !== 'credit')
  const bills = data.purchases.filter(isBilled)
  const sentBack = returns.filter(isSentBack)
  const money = (method: string) =>
    sumMoney(
      data.cashbox.filter(row => row.method === method),
      row => row.amount,
    )

  const sales = sumMoney(invoices, total)
  const returned = sumMoney(credits, total)
  const outputVat = sumMoney(invoices, vat)
  return [
    ['المبيعات (فواتير نشطة) / Sales', sales],
    ['ضريبة المخرجات / Output VAT', outputVat],
    ['المرتجعات (إشعارات دائنة) / Credit notes', -returned],
    ['صافي المبيعات بعد الإشعارات / Net sales', roundCents(sales - returned + sumMoney(debits, total))],
    ['صافي ضريبة المخرجات / Net output VAT', roundCents(outputVat - sumMoney(credits, vat) + sumMoney(debits, vat))],
    ['المشتريات / Purchases', roundCents(sumMoney(bills, total) - sumMoney(sentBack, worthSentBack))],
    [
      'ضريبة المدخلات / Input VAT',
      roundCents(
        sumMoney(bills, vat) +
          sumMoney(data.expenses, row => row.vat_amount) +
          // Earlier books deducted that of assets which the opening balances hold.
          sumMoney(assets, asset => (asset.opened_on || asset.status === 'cancelled' ? 0 : asset.vat_amount)) -
          sumMoney(sentBack, row => row.vat_total),
      ),
    ],
    ['المصروفات / Expenses', sumMoney(data.expenses, row => row.amount)],
    ['رصيد الصندوق النقدي / Cash balance', money('cash')],
    ['رصيد البنك / Bank balance', money('bank')],
    ['قيمة المخزون (تكلفة) / Stock value', sumMoney(data.inventory, item => num(item.qty) * stockUnitValue(item))],
    ['إجمالي الرواتب المعتمدة / Payroll', sumMoney(data.payroll, row => row.total + row.advances)],
  ]
}

export const backupCounts = (data: MainRows): [label: string, count: number][] => [
  ['الموظفون / Employees', data.employees.length],
  ['العملاء / Customers', data.customers.length],
  ['الموردون / Suppliers', data.suppliers.length],
  ['الأصناف / Items', data.inventory.length],
  ['الفواتير / Invoices', data.invoices.length],
]
