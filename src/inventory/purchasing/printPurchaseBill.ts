import type { CompanySettings, PurchaseBill } from '../../foundation/backend/schema'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { type PrintedDocument, printDocument } from '../../foundation/paper/printDocument'
import { vatName } from '../../foundation/tax/documentWords'
import { storedTotals } from '../../foundation/tax/invoiceMaths'
import { paymentMethodName } from '../../foundation/tax/paymentMethods'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { formatMoney } from '../../foundation/text/numbers'
import { purchasingText } from './texts'

// The form is Arabic in both languages, and so is what it says.
const t = (key: TextKey) => translate('ar', key)

/** A supplier's bill with what each line costs, in its own currency. */
export function billPaper(bill: PurchaseBill, settings: Partial<CompanySettings> | null): PrintedDocument {
  const { number, date, supplier_name, supplier_tax_number, payment_method, due_date, total, currency_code } = bill
  return {
    settings,
    title: purchasingText('ar', 'bill'),
    currency: currency_code,
    docNumber: number,
    date,
    partyLabel: t('supplier'),
    partyName: supplier_name,
    extraRows: [
      [t('supplier_tax_number'), supplier_tax_number],
      [t('payment_method'), paymentMethodName(payment_method, 'ar')],
      [t('due_date'), payment_method === 'credit' ? due_date : ''],
    ],
    columns: [
      { key: 'description', label: t('description') },
      quantityColumn('qty', t('qty')),
      { key: 'unit_price', label: t('unit_price'), type: 'money' },
      { key: 'taxed', label: t('col_tax_rate') },
      { key: 'taxAmount', label: t('col_tax_amount'), type: 'money', total: 'sum' },
      { key: 'totalWithTax', label: t('col_total_incl'), type: 'money', total: 'sum' },
    ],
    rows: storedTotals(bill).lines.map(line => ({ ...line, taxed: vatName(line.vat_category, line.tax_rate, t) })),
    total: `${t('total_due')}: ${formatMoney(total, currency_code ?? undefined)}`,
  }
}

export const printPurchaseBill = (bill: PurchaseBill, settings: Partial<CompanySettings> | null): void =>
  printDocument(billPaper(bill, settings))
