import { useState } from 'react'
import type { PurchaseRequisition, Rfq, RfqQuote, Supplier } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { PartyNameInput } from '../../foundation/records/PartyNameInput'
import type { People } from '../../foundation/records/peopleFinder'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { quoteLinesFromPrices, rfqQuoteTotal } from './quotes'
import type { SourcingSteps } from './sourcingSteps'
import { sourcingText } from './texts'

interface QuoteFormProps {
  rfq: Rfq
  requisition: PurchaseRequisition
  suppliers: People<Supplier>
  onSave: SourcingSteps['saveQuote']
}

/** What a supplier asks for the lines of a requisition. */
export function QuoteForm({ rfq, requisition, suppliers, onSave }: QuoteFormProps) {
  const { lang } = useLanguage()
  const [id] = useState(uid)
  const [supplier, setSupplier] = useState({ id: '', name: '' })
  const [days, setDays] = useState('')
  const [prices, setPrices] = useState<Record<string, string>>({})
  const lines = quoteLinesFromPrices(requisition.lines, prices)
  const total = rfqQuoteTotal(lines)

  return (
    <Form
      id="quote"
      recordName={saved => (saved as RfqQuote).supplier_name}
      check={() => (supplier.name.trim() && total > 0 ? null : sourcingText(lang, 'quote_wrong'))}
      onSave={() =>
        onSave({
          id,
          rfq_id: rfq.id,
          supplier_id: supplier.id || null,
          supplier_name: supplier.name.trim(),
          lines,
          total,
          delivery_days: days === '' ? null : num(days),
        })
      }
    >
      <div className="grid gap-x-4 sm:grid-cols-[1fr_10rem]">
        <FieldLabel label={sourcingText(lang, 'supplier')}>
          <PartyNameInput
            required
            data-testid="quote-supplier"
            people={suppliers}
            value={supplier.name}
            onParty={(name, id) => setSupplier({ id, name })}
          />
        </FieldLabel>
        <FieldLabel label={sourcingText(lang, 'lead_time')}>
          <AmountInput data-testid="quote-days" pattern="\d+" value={days} onText={setDays} />
        </FieldLabel>
      </div>
      <ul className="divide-y divide-slate-100 border-y border-slate-200">
        {requisition.lines.map(({ id: line, description, item_code, qty }) => (
          <li key={line} className="flex items-center gap-3 py-2 text-sm">
            <span className="min-w-0 grow break-words">
              <bdi>{description || item_code}</bdi> × {formatInt(qty)}
            </span>
            <span className="w-32 shrink-0">
              <AmountInput
                data-testid="quote-price"
                aria-label={`${sourcingText(lang, 'unit_price')}: ${description || item_code}`}
                placeholder={sourcingText(lang, 'unit_price')}
                value={prices[line]}
                onText={price => setPrices(current => ({ ...current, [line]: price }))}
              />
            </span>
          </li>
        ))}
      </ul>
      <p className="flex justify-between gap-3 pt-3 text-sm text-slate-600">
        {sourcingText(lang, 'total')}
        <strong data-testid="quote-total" className="font-semibold text-slate-900">
          {SAR(total)}
        </strong>
      </p>
    </Form>
  )
}
