import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import { useLanguage } from '../../foundation/text/language'
import type { ShipmentStatus } from './shippingRules'
import { shipmentStatusText } from './texts'

const SHIPMENT_STATUS_STYLES: Record<ShipmentStatus, BadgeTone> = {
  booked: 'none',
  in_transit: 'info',
  at_port: 'warn',
  customs: 'warn',
  cleared: 'good',
  delivered: 'done',
  cancelled: 'off',
}

export function ShipmentStatusBadge({ status }: { status: ShipmentStatus }) {
  const { lang } = useLanguage()
  return <Badge tone={SHIPMENT_STATUS_STYLES[status]} text={shipmentStatusText(lang, status)} />
}
