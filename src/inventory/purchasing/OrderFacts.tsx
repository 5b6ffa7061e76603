import type { PurchaseOrder } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { PO_STATUS_LABELS } from './purchaseRules'

/** When an order was written, when it is expected, and when it came. */
export function OrderDates({ po, received = false }: { po: PurchaseOrder; received?: boolean }) {
  const { t, lang } = useLanguage()
  return (
    <span className="text-slate-600">
      {ltr(po.date)}
      {po.expected_date && ` · ${t('expected_date')}: ${ltr(po.expected_date)}`}
      {received && po.received_date && ` · ${PO_STATUS_LABELS.received[lang]}: ${ltr(po.received_date)}`}
    </span>
  )
}
