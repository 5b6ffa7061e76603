import type { PurchaseOrder } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { PO_STATUS_LABELS } from './purchaseRules'

/** When an order was written, when it is expected, and when it came. */
export function OrderDates({ po, received = false }: { po: PurchaseOrder; received?: boolean }) {
  const { t, lang } = useLanguage()
  const day = (date: string) => (
    <bdi dir="ltr" className="whitespace-nowrap">
      {date}
    </bdi>
  )
  return (
    <span className="text-slate-600">
      {day(po.date)}
      {po.expected_date && (
        <>
          {' '}
          · {t('expected_date')}: {day(po.expected_date)}
        </>
      )}
      {received && po.received_date && (
        <>
          {' '}
          · {PO_STATUS_LABELS.received[lang]}: {day(po.received_date)}
        </>
      )}
    </span>
  )
}
