/*
 * Gathers the kind, customer, last day and lines of a new quote in local state and hands them to
 * onSave once the form lets them through. Totals and prices are derived on each render, so they
 * follow the lines and the customer without state of their own. Choosing another customer prices
 * the lines again. The author is missing from what onSave gets, so the caller must add created_by.
 */
import { useState } from 'react'
import type { Customer, InventoryItem, PriceList, Quotation } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import { CreditHint } from '../../foundation/records/CreditHint'
import { PersonInput } from '../../foundation/records/PersonInput'
import { type People, peopleFinder } from '../../foundation/records/peopleFinder'
import { addDays } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { Items } from '../../inventory/itemSearch'
import { priceFor } from '../../sales/invoiceForm/draft'
import { SaleLineFields } from '../../sales/SaleLineFields'
import { repriced } from '../../sales/saleLines'
import { QuoteTotals } from './QuoteTotals'
import type { NewQuote } from './quotationSteps'
import { finishedLines, newQuoteLine, quoteTotals } from './quotations'
import { quotationText } from './texts'

interface QuotationFormProps {
  customers: People<Customer>
  items: Items
  priceLists: PriceList[]
  /** The quote as it was saved; null when it wasn't. */
  onSave: (quote: Omit<NewQuote, 'created_by'>) => Promise<Quotation | null>
}

/**
 * Only the date the form starts with; the user may change or clear it.
 */
const VALID_DAYS = 30

/** Writes a quote or a sales contract at the customer's own prices. */
export function QuotationForm({ customers, items, priceLists, onSave }: QuotationFormProps) {
  const { t, lang } = useLanguage()
  // It stays from one attempt to save to the next.
  const [id] = useState(uid)
  // A select gives back a plain string, so its handler takes anything but 'contract' as 'quote'
  // and the state keeps to the two kinds on offer.
  const [kind, setKind] = useState<Quotation['kind']>('quote')
  const [customerId, setCustomerId] = useState('')
  // The function runs on the first render only. A cleared date is '' here and is saved as null,
  // which means a quote without a last day that never counts as lapsed.
  const [validUntil, setValidUntil] = useState(() => addDays(VALID_DAYS))
  // Starts with one blank line to write in. It is built in a function because newQuoteLine draws a
  // new id at each call.
  const [lines, setLines] = useState(() => [newQuoteLine()])

  const customer = peopleFinder(customers).byId(customerId)
  const totals = quoteTotals(lines.map(({ qty, unit_price }) => ({ qty, price: unit_price })))
  // Takes a buyer and returns the function that prices an item for that buyer. Only the buyer is
  // passed as the list of customers, so another customer of the same name can't come into it.
  // Without a buyer both the name and the list are empty.
  const pricesOf = (buyer?: Customer) => (item: InventoryItem) =>
    priceFor(buyer?.name ?? '', item, buyer ? [buyer] : [], priceLists)

  function chooseCustomer(chosen: string) {
    // The new customer is looked up here because the customer above belongs to the current render
    // and still is the previous one. That is what repriced needs: the prices that applied until
    // now, then those of the next customer.
    const next = peopleFinder(customers).byId(chosen)
    setCustomerId(chosen)
    setLines(repriced(lines, pricesOf(customer), pricesOf(next)))
  }

  // Saving is held back without a customer, with a subtotal of 0, or when a described line has no
  // quantity: "Pen" with 0 blocks it, while a line without a description does not. The check then
  // refuses when finishedLines leaves nothing, as with a price but no description. The name of the
  // saved record is read from its number, so recordName must be given a stored quote, not null.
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
          <PersonInput
            kind="customer"
            required
            data-testid="qt-customer"
            placeholder={t('qt_pick_customer')}
            among={customers}
            value={customerId}
            onChoose={chooseCustomer}
          />
        </FieldLabel>
        <FieldLabel label={t('qt_valid_until')}>
          <DateInput data-testid="qt-valid" value={validUntil} onChange={({ target }) => setValidUntil(target.value)} />
        </FieldLabel>
      </div>

      <SaleLineFields
        lines={lines}
        onChange={setLines}
        newLine={newQuoteLine}
        items={items}
        priceOf={pricesOf(customer)}
        testId={(field, at) => `qt-${field}-${at}`}
        addTestId="qt-add-line"
      />

      <div className="mt-5 grid items-start gap-3 sm:grid-cols-2">
        <div>{customer && <CreditHint testId="qt-credit-hint" customer={customer.name} amount={totals.total} />}</div>
        <div className="rounded-xl bg-slate-50 px-5 py-4">
          <QuoteTotals {...totals} />
        </div>
      </div>
    </Form>
  )
}
