import { useState } from 'react'
import type { Figure } from '../../foundation/backend/jsonColumns'
import type { SalesDelivery } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { Form } from '../../foundation/forms/Form'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { ListedOrder } from './jsonColumns'
import type { NewDelivery } from './salesOrderSteps'
import { deliveredQtyByLine, remainingQtyByLine, validateDelivery } from './salesOrders'
import { orderText } from './texts'

interface DeliveryFormProps {
  order: ListedOrder
  /** Who hands over. */
  actor: string
  /** The delivery as it was saved; null when it wasn't. */
  onSave: (delivery: NewDelivery) => Promise<SalesDelivery | null>
}

/** Records what is handed over of an order; all that remains, unless the user says less. */
export function DeliveryForm({ order, actor, onSave }: DeliveryFormProps) {
  const { lang } = useLanguage()
  const [id] = useState(uid)
  const remaining = remainingQtyByLine(order, order.deliveries)
  const delivered = deliveredQtyByLine(order, order.deliveries)
  const [wanted, setWanted] = useState<Record<string, Figure>>(() => Object.fromEntries(remaining))
  const { lines, error } = validateDelivery(remaining, wanted)

  return (
    <Form
      id="delivery"
      saveLabel={orderText(lang, 'save_delivery')}
      recordName={null}
      check={() => error && orderText(lang, error)}
      onSave={() => onSave({ id, order_id: order.id, lines, delivered_by: actor || null })}
    >
      <ul className="divide-y divide-slate-100 border-slate-200 border-y text-sm">
        {order.lines.map(({ id, description, qty }) => (
          <li key={id} className="flex items-center gap-4 py-2.5">
            <div className="min-w-0 grow">
              <p className="break-words font-medium text-slate-900">
                <bdi>{description}</bdi>
              </p>
              <span className="text-slate-600 text-xs">
                <bdi dir="ltr">
                  ({formatInt(delivered.get(id))}/{formatInt(qty)})
                </bdi>{' '}
                {orderText(lang, 'remaining')}: {formatInt(remaining.get(id))}
              </span>
            </div>
            <div className="w-28 shrink-0">
              <AmountInput
                data-testid="delivery-qty"
                aria-label={`${orderText(lang, 'qty')}: ${description}`}
                disabled={!remaining.get(id)}
                value={wanted[id]}
                onText={typed => setWanted({ ...wanted, [id]: typed })}
              />
            </div>
          </li>
        ))}
      </ul>
    </Form>
  )
}
