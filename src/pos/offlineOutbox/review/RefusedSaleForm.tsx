import { useRef, useState } from 'react'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { DateInput } from '../../../foundation/forms/fields'
import { SuggestInput } from '../../../foundation/forms/SuggestInput'
import { MAX_SUGGESTIONS } from '../../../foundation/forms/suggestNames'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { Segments } from '../../../foundation/kit/Segments'
import { DecisionForm } from '../../../foundation/records/DecisionForm'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { MIN_REASON_LENGTH } from '../../pieces/texts'
import type { SaleItem } from '../cart'
import { findItemByCode, searchItems } from '../items'
import { checkoutFailure } from '../messages'
import type { OutboxEntry } from '../outbox'
import type { PosCheckoutResult } from '../syncOutbox'
import { bookRefused, hasWrongDate, linesWithoutItem, writeOff } from './refusedSales'
import { reviewText } from './texts'

export interface RefusedSaleFormProps {
  tenant: string
  sale: OutboxEntry
  items: readonly SaleItem[]
  /** With what was booked; null for a sale that was given up. */
  onDecided: (booked: PosCheckoutResult | null) => void
  onCancel: () => void
}

/** Where a manager decides what becomes of one refused sale. */
export function RefusedSaleForm({ tenant, sale, items, onDecided, onCancel }: RefusedSaleFormProps) {
  const { lang } = useLanguage()
  const [decision, setDecision] = useState<'sell' | 'write_off'>('sell')
  const [date, setDate] = useState(hasWrongDate(sale) ? '' : sale.payload.business_date)
  const [codes, setCodes] = useState<Record<string, string>>({})
  const booked = useRef<PosCheckoutResult | null>(null)

  const suggestItems = (text: string) =>
    searchItems(items, text)
      .slice(0, MAX_SUGGESTIONS)
      .map(({ code, name }) => ({ value: code ?? '', label: name }))

  async function save(reason: string) {
    const { data, error } = await (decision === 'sell'
      ? bookRefused(tenant, sale, { date, codes }, reason)
      : writeOff(tenant, sale, reason))
    if (error) {
      showToast(checkoutFailure(error, lang))
      return false
    }
    const number = ltr(data?.invoice.number ?? sale.provisional_no)
    showToast(fillTemplate(reviewText(lang, data ? 'booked' : 'written_off'), { number }), 'success')
    booked.current = data ?? null
  }

  return (
    <DecisionForm
      id="pos-review"
      decisions={[{ key: 'save', label: reviewText(lang, decision), danger: decision === 'write_off' }]}
      shortest={MIN_REASON_LENGTH}
      onDecide={save}
      onClose={() => onDecided(booked.current)}
      onCancel={onCancel}
      className="mt-4"
    >
      <Segments
        testId="pos-review"
        options={(['sell', 'write_off'] as const).map(key => ({ key, label: reviewText(lang, key) }))}
        selected={decision}
        onSelect={setDecision}
      />
      <p className="mt-2 mb-4 text-slate-600 text-sm leading-6">{reviewText(lang, `${decision}_hint`)}</p>
      {decision === 'sell' && hasWrongDate(sale) && (
        <FieldLabel label={reviewText(lang, 'date')}>
          <DateInput
            data-testid="pos-review-date"
            required
            value={date}
            onChange={({ target }) => setDate(target.value)}
          />
        </FieldLabel>
      )}
      {decision === 'sell' &&
        linesWithoutItem(sale, items).map(line => (
          <FieldLabel
            key={line.id}
            label={fillTemplate(reviewText(lang, 'item'), { name: line.description })}
            hint={reviewText(lang, 'item_hint')}
            error={codes[line.id] && !findItemByCode(items, codes[line.id]) && reviewText(lang, 'item_unknown')}
          >
            <SuggestInput
              data-testid={`pos-review-item-${line.item_code}`}
              required
              dir="ltr"
              value={codes[line.id] ?? ''}
              suggest={suggestItems}
              onText={code => setCodes({ ...codes, [line.id]: code })}
            />
          </FieldLabel>
        ))}
    </DecisionForm>
  )
}
