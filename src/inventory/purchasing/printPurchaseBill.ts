import type { CompanySettings, PurchaseBill } from '../../foundation/backend/schema'
import { printDocument } from '../../foundation/paper/printDocument'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { formatInt, formatMoney } from '../../foundation/text/numbers'

// The form is Arabic in both languages, and so is what it says.
const t = (key: TextKey) => translate('ar', key)

export function printPurchaseBill(bill: PurchaseBill, settings: Partial<CompanySettings> | null): void {
  const inItsCurrency = (amount: unknown) => formatMoney(amount, bill.currency_code ?? undefined)
  printDocument({
    settings,
    title: t('purchase_number'),
    // One on credit takes no money yet.
    docKind: bill.payment_method === 'credit' ? undefined : t('payment_voucher'),
    currency: bill.currency_code,
    docNumber: bill.number,
    date: bill.date,
    partyLabel: t('supplier'),
    partyName: bill.supplier_name,
    columns: (['description', 'qty', 'unit_price'] as const).map(key => ({ key, label: t(key) })),
    rows: bill.items.map(({ description, qty, unit_price }) => ({
      description,
      qty: formatInt(qty),
      unit_price: inItsCurrency(unit_price),
    })),
    total: `${t('total_due')}: ${inItsCurrency(bill.total)}`,
  })
}
