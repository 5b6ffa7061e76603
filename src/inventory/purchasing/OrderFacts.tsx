import type { PurchaseOrder } from '../../foundation/backend/schema'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { PO_STATUS_LABELS, type PoStatus } from './purchaseRules'

const TONES: Record<PoStatus, BadgeTone> = {
  draft: 'none',
  awaiting_approval: 'warn',
  dispatched: 'info',
  received: 'good',
}

export function OrderStatus({ status }: { status: PoStatus }) {
  const { t } = useLanguage()
  return <Badge tone={TONES[status]} text={t(PO_STATUS_LABELS[status])} />
}

/** When an order was written, when it is expected, and when it came. */
export function OrderDates({ po, received = false }: { po: PurchaseOrder; received?: boolean }) {
  const { t } = useLanguage()
  return (
    <span className="text-slate-600">
      {ltr(po.date)}
      {po.expected_date && ` · ${t('expected_date')}: ${ltr(po.expected_date)}`}
      {received && po.received_date && ` · ${t('po_status_received')}: ${ltr(po.received_date)}`}
    </span>
  )
}
