import { Plus, X } from 'lucide-react'
import { useState } from 'react'
import type { Customer, InventoryItem, PriceList, Quotation } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/kit/AmountInput'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { Form } from '../../foundation/kit/Form'
import { DateInput } from '../../foundation/kit/fields'
import { SuggestInput } from '../../foundation/kit/SuggestInput'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { addDays } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { itemSearch } from '../../inventory/itemSearch'
import { CreditHint } from '../CreditHint'
import { CustomerPicker } from '../CustomerPicker'
import { QuoteTotals } from './QuoteTotals'
import type { NewQuote } from './quotationSteps'
import { type DraftLine, finishedLines, forCustomer, newQuoteLine, quoteTotals, withItem } from './quotations'
import { quotationText } from './texts'

interface QuotationFormProps {
  customers: Customer[]
  items: InventoryItem[]
  priceLists: PriceList[]
  /** The quote as it was saved; null when it wasn't. */
  onSave: (quote: Omit<NewQuote, 'created_by'>) => Promise<Quotation | null>
}

const VALID_DAYS = 30

/** Writes a quote or a sales contract at the customer's own prices. */
export function QuotationForm({ customers, items, priceLists, onSave }: QuotationFormProps) {
  const { t, lang } = useLanguage()
  // It stays from one attempt to save to the next.
  const [id] = useState(uid)
  const [kind, setKind] = useState<Quotation['kind']>('quote')
  const [customerId, setCustomerId] = useState('')
  const [validUntil, setValidUntil] = useState(() => addDays(VALID_DAYS))
  const [lines, setLines] = useState(() => [newQuoteLine()])

  const customer = customers.find(one => one.id === customerId)
  const totals = quoteTotals(lines)
  const stock = itemSearch(items)

  const changeLine = (line: DraftLine, changes: Partial<DraftLine>) =>
    setLines(current => current.map(one => (one.id === line.id ? { ...one, ...changes } : one)))

  function chooseCustomer(chosen: string) {
    const next = customers.find(one => one.id === chosen)
    setCustomerId(chosen)
    setLines(current => forCustomer(current, customer, next, priceLists))
  }

  function describe(line: DraftLine, text: string, chosen: boolean) {
    const item = chosen ? stock.byCode(text) : undefined
    changeLine(line, item ? withItem(line, item, customer, priceLists) : { description: text, item: undefined })
  }

  return (
    <Form
      id="qt"
      saveLabel={t('qt_save')}
      recordName={saved => (saved as Quotation).number}
      incomplete={
        !customer || totals.subtotal <= 0 || lines.some(({ description, qty }) => description.trim() && num(qty) <= 0)
      }
      check={() => (finishedLines(lines).length > 0 ? null : quotationText(lang, 'nothing_offered'))}
      onSave={() =>
        onSave({ id, kind, customer_id: customerId, lines: finishedLines(lines), valid_until: validUntil || null })
      }
    >
      <div className="grid gap-x-4 sm:grid-cols-[10rem_1fr_11rem]">
        <FieldLabel label={t('qt_kind')}>
          <select
            data-testid="qt-kind"
            value={kind}
            onChange={({ target }) => setKind(target.value === 'contract' ? 'contract' : 'quote')}
            className={inputCls}
          >
            <option value="quote">{t('qt_kind_quote')}</option>
            <option value="contract">{t('qt_kind_contract')}</option>
          </select>
        </FieldLabel>
        <FieldLabel label={t('qt_customer')}>
          <CustomerPicker
            required
            data-testid="qt-customer"
            placeholder={t('qt_pick_customer')}
            customers={customers}
            value={customerId}
            onChoose={chooseCustomer}
          />
        </FieldLabel>
        <FieldLabel label={t('qt_valid_until')}>
          <DateInput data-testid="qt-valid" value={validUntil} onChange={({ target }) => setValidUntil(target.value)} />
        </FieldLabel>
      </div>

      <div aria-hidden className="mb-1.5 flex gap-2 font-medium text-slate-600 text-sm max-sm:hidden">
        <span className="min-w-0 grow">{t('qt_desc')}</span>
        <span className="w-24 shrink-0">{t('qt_qty')}</span>
        <span className="w-32 shrink-0">{t('qt_price')}</span>
        <span className="w-8 shrink-0 pointer-coarse:w-10" />
      </div>
      <div className="grid justify-items-start gap-2 max-sm:gap-5">
        {lines.map((line, at) => (
          <div key={line.id} className="flex w-full flex-wrap items-center gap-2 sm:flex-nowrap">
            <div className="min-w-0 grow max-sm:basis-full">
              <SuggestInput
                data-testid={`qt-desc-${at}`}
                aria-label={t('qt_desc')}
                placeholder={t('qt_desc')}
                value={line.description}
                suggest={stock.suggest}
                onText={(text, chosen) => describe(line, text, chosen)}
              />
            </div>
            <div className="w-24 shrink-0 max-sm:flex-1">
              <AmountInput
                data-testid={`qt-qty-${at}`}
                aria-label={t('qt_qty')}
                placeholder={t('qt_qty')}
                value={line.qty}
                onText={qty => changeLine(line, { qty })}
              />
            </div>
            <div className="w-32 shrink-0 max-sm:flex-1">
              <AmountInput
                data-testid={`qt-price-${at}`}
                aria-label={t('qt_price')}
                placeholder={t('qt_price')}
                value={line.price}
                onText={price => changeLine(line, { price })}
              />
            </div>
            <button
              type="button"
              aria-label={quotationText(lang, 'remove_line')}
              disabled={lines.length === 1}
              onClick={() => setLines(lines.filter(other => other !== line))}
              className={iconBtnCls}
            >
              <X aria-hidden className="size-4" />
            </button>
          </div>
        ))}
        <button
          type="button"
          data-testid="qt-add-line"
          onClick={() => setLines([...lines, newQuoteLine()])}
          className={secondaryBtnCls}
        >
          <Plus aria-hidden className="size-4" />
          {quotationText(lang, 'add_line')}
        </button>
      </div>

      <div className="mt-5 grid items-start gap-3 sm:grid-cols-2">
        <div>{customer && <CreditHint testId="qt-credit-hint" customer={customer.name} amount={totals.total} />}</div>
        <div className="rounded-xl bg-slate-50 px-5 py-4">
          <QuoteTotals {...totals} />
        </div>
      </div>
    </Form>
  )
}
