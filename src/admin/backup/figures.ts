import type { EcomOrderFin, FixedAsset, MfgOrder, PurchaseReturn } from '../../foundation/backend/schema'
import { stockUnitValue } from '../../foundation/stock'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { sumMoney } from '../../foundation/tax/invoiceMaths'
import { num, roundCents } from '../../foundation/text/numbers'
import { isCancelled } from './sheetSpec'
import type { MainRows } from './tables'
import { isBilled, isCounted, isSentBack, worthSentBack } from './tradeSheets'

const total = (document: object) => functionalAmountOf(document)
const vat = (document: object) => functionalAmountOf(document, 'vat_total')

/** Goods that are neither in stock nor sold: on their way to online buyers, or being made into others. */
export interface GoodsOutside {
  sent: EcomOrderFin[]
  making: MfgOrder[]
}

/** What the company's records come to, in riyals, as its reports say it. Returns are those to suppliers. */
export function backupFigures(
  data: MainRows,
  returns: PurchaseReturn[] = [],
  assets: FixedAsset[] = [],
  { sent, making }: GoodsOutside = { sent: [], making: [] },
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

  // Samples are worth the same on each day, as in the journal (app.stock_on_its_way).
  const costs = new Map(data.inventory.map(item => [item.id, item.id.startsWith('demo-') ? 0 : stockUnitValue(item)]))
  const onTheWay = sent
    .filter(order => !order.invoice_id && order.fulfil_status !== 'cancelled')
    .flatMap(({ goods }) => goods)
  const stock =
    sumMoney(data.inventory, item => num(item.qty) * stockUnitValue(item)) +
    sumMoney(onTheWay, ({ item_id, qty }) => qty * (costs.get(item_id) ?? 0)) +
    sumMoney(
      making.filter(({ status }) => status === 'in_progress'),
      order => order.material_cost,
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
    ['قيمة المخزون (تكلفة) / Stock value', roundCents(stock)],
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
