import { useState } from 'react'
import type { Shipment } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { ShipmentSteps } from './shipmentSteps'
import { newShipmentDefaults, type ShipmentDraft, validateShipment } from './shipments'
import { shipmentFaultText, shippingText } from './texts'

interface ShipmentFormProps {
  shipments: Shipment[]
  user: string
  onSave: ShipmentSteps['saveShipment']
}

const DIRECTIONS = ['import', 'export', 'domestic'] as const
/** Of a row; half of it on a phone. */
const THIRD = 'col-span-3 sm:col-span-2'
const MODES = ['sea', 'air', 'land', 'courier'] as const

/** Books a shipment. */
export function ShipmentForm({ shipments, user, onSave }: ShipmentFormProps) {
  const { lang } = useLanguage()
  const [id] = useState(uid)
  const [typed, setTyped] = useState<Partial<ShipmentDraft>>({})
  // Until another number is typed, the proposed one follows what colleagues book meanwhile.
  const draft: ShipmentDraft = { ...newShipmentDefaults(shipments.length), ...typed }
  const change = (changes: Partial<ShipmentDraft>) => setTyped(current => ({ ...current, ...changes }))

  const field = (key: keyof ShipmentDraft, dir?: 'ltr', width = THIRD) => (
    <FieldLabel label={shippingText(lang, key)} className={width}>
      <input
        data-testid={`ship-f-${key}`}
        dir={dir}
        value={draft[key]}
        onChange={({ target }) => change({ [key]: target.value })}
        className={inputCls}
      />
    </FieldLabel>
  )
  const choice = <Key extends 'direction' | 'mode'>(key: Key, options: readonly (ShipmentDraft[Key] & string)[]) => (
    <FieldLabel label={shippingText(lang, key)} className={THIRD}>
      <select
        data-testid={`ship-f-${key}`}
        value={draft[key]}
        onChange={({ target }) => change({ [key]: target.value })}
        className={inputCls}
      >
        {options.map(option => (
          <option key={option} value={option}>
            {shippingText(lang, option as 'import')}
          </option>
        ))}
      </select>
    </FieldLabel>
  )
  const date = (key: 'etd' | 'eta') => (
    <FieldLabel label={shippingText(lang, key)} className={THIRD}>
      <DateInput
        data-testid={`ship-f-${key}`}
        value={draft[key]}
        onChange={({ target }) => change({ [key]: target.value })}
      />
    </FieldLabel>
  )
  const amount = (key: 'goods_value' | 'exchange_rate', width = THIRD) => (
    <FieldLabel label={shippingText(lang, key)} className={width}>
      <AmountInput data-testid={`ship-f-${key}`} value={draft[key]} onText={text => change({ [key]: text })} />
    </FieldLabel>
  )

  return (
    <Form
      id="ship-f"
      saveTestId="ship-save"
      recordName={saved => (saved as Shipment).number}
      check={() => {
        const [fault] = validateShipment(draft, shipments)
        return fault && shipmentFaultText(lang, fault)
      }}
      onSave={() => {
        const { direction, ...entered } = draft
        return (
          direction &&
          onSave({
            ...entered,
            id,
            direction,
            created_by: user,
            number: draft.number.trim(),
            etd: draft.etd || null,
            eta: draft.eta || null,
            goods_value: num(draft.goods_value),
            currency: draft.currency.trim() || 'SAR',
            exchange_rate: num(draft.exchange_rate) || 1,
          })
        )
      }}
    >
      <div className="grid grid-cols-6 items-end gap-x-4">
        {field('number', undefined, 'col-span-6 sm:col-span-2')}
        {choice('direction', DIRECTIONS)}
        {choice('mode', MODES)}
        {field('party_name', undefined, 'col-span-6 sm:col-span-4')}
        {field('po_number', 'ltr')}
        {field('carrier')}
        {field('tracking_no', 'ltr')}
        {field('bl_no', 'ltr')}
        {field('container_no', 'ltr', 'col-span-3')}
        {field('incoterm', 'ltr', 'col-span-3')}
        {field('origin')}
        {field('destination')}
        {field('port_of_entry')}
        {field('hs_code', 'ltr')}
        {date('etd')}
        {date('eta')}
        {amount('goods_value', 'col-span-6 sm:col-span-2')}
        {field('currency', 'ltr')}
        {amount('exchange_rate')}
      </div>
    </Form>
  )
}
