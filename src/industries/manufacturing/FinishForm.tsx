import { useState } from 'react'
import type { MfgOrder } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { manufacturingText } from './texts'

interface FinishFormProps {
  order: MfgOrder
  /** Null when nothing was received, which the user was told. */
  onFinish: (good: number, scrap: number, hours: number) => Promise<unknown>
}

/** Tells what came of an order. */
export function FinishForm({ order, onFinish }: FinishFormProps) {
  const { lang } = useLanguage()
  const [entered, setEntered] = useState({ good: String(order.qty_planned), scrap: '0', hours: '' })
  const { good, scrap, hours } = { good: num(entered.good), scrap: num(entered.scrap), hours: num(entered.hours) }
  const text = (key: Parameters<typeof manufacturingText>[1]) => manufacturingText(lang, key)

  return (
    <Form
      id="mo-finish"
      recordName={null}
      final
      saveLabel={text('complete')}
      check={() => {
        if (Math.min(good, scrap, hours) < 0 || good + scrap === 0) return text('production_qty')
        return good === 0 ? text('no_good_output') : null
      }}
      onSave={() => onFinish(good, scrap, hours)}
    >
      {(['good', 'scrap', 'hours'] as const).map(key => (
        <FieldLabel key={key} label={text(key)}>
          <AmountInput
            data-testid={`mo-${key}`}
            value={entered[key]}
            onText={typed => setEntered(current => ({ ...current, [key]: typed }))}
          />
        </FieldLabel>
      ))}
    </Form>
  )
}
