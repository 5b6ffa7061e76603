import { useState } from 'react'
import type { RestOrder } from '../../foundation/backend/schema'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls } from '../../foundation/kit/theme'
import { recall, remember } from '../../foundation/remember'
import { ON_THE_SPOT } from '../../foundation/tax/paymentMethods'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { OrderedDishes } from './RestaurantOrderDetails'
import { restaurantText } from './texts'

/** Where the kitchen of this device takes its ingredients from. */
const KITCHEN_KEY = 'restaurant_kitchen'

interface PayFormProps {
  order: RestOrder
  warehouses: string[]
  /** Gives the order as it is by then: still open where it came to another total. Null when nothing was paid. */
  onPay: (order: RestOrder, method: string, warehouse: string) => Promise<RestOrder | null>
}

/** Takes the payment of an order. */
export function PayForm({ order: opened, warehouses, onPay }: PayFormProps) {
  const { lang } = useLanguage()
  const [order, setOrder] = useState(opened)
  const [method, setMethod] = useState<keyof typeof ON_THE_SPOT>('cash')
  const [kitchen, setKitchen] = useState(() => recall(KITCHEN_KEY))
  const warehouse = warehouses.find(name => name === kitchen) ?? warehouses[0]
  const text = (key: Parameters<typeof restaurantText>[1]) => restaurantText(lang, key)

  /** What was only proposed isn't remembered: goods can lie elsewhere by the next order. */
  function choose(name: string) {
    setKitchen(name)
    remember(KITCHEN_KEY, name)
  }

  async function pay() {
    const latest = await onPay(order, method, warehouse)
    if (latest?.status !== 'open') return latest
    setOrder(latest)
    return false
  }
  return (
    <Form id="ro-pay" recordName={null} saveLabel={text('pay')} saveTestId="ro-pay-confirm" onSave={pay}>
      {order !== opened && (
        <Notice tone="warn" role="alert" testId="ro-pay-changed" className="mb-4">
          {text('total_changed')}
        </Notice>
      )}
      <OrderedDishes withVat lines={order.lines} />
      <p data-testid="ro-pay-total" className="my-4 font-semibold text-lg text-slate-900">
        {text('total')}: <bdi>{SAR(order.total)}</bdi>
      </p>
      <FieldLabel label={text('method')}>
        <ChoiceSelect data-testid="ro-method" choices={ON_THE_SPOT} value={method} onChoose={setMethod} />
      </FieldLabel>
      <FieldLabel label={text('warehouse')}>
        <select
          data-testid="ro-wh"
          value={warehouse}
          onChange={({ target }) => choose(target.value)}
          className={inputCls}
        >
          {warehouses.map(name => (
            <option key={name} value={name}>
              {shownName(name)}
            </option>
          ))}
        </select>
      </FieldLabel>
    </Form>
  )
}
