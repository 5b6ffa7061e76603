import type { Customer, InventoryItem, PriceList, SalesInvoice } from '../../foundation/backend/schema'
import { type People, peopleFinder } from '../../foundation/records/peopleFinder'
import { activePriceList, priceListPrice } from '../../foundation/reference/priceLists'
import { emptyFxState, type FxFormState } from '../../foundation/tax/currency'
import { newInvoiceLine } from '../../foundation/tax/invoiceMaths'
import { asPaymentMethod, type PaymentMethod } from '../../foundation/tax/paymentMethods'
import { vatDigits } from '../../foundation/tax/taxDataIssues'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { todayISO } from '../../foundation/text/dates'
import { num, textOf } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { isBlankLine } from '../../inventory/documentLines/documentLines'

/** An invoice as it is being written: every field as the form shows it. */
export interface InvoiceDraft {
  /** The id of the invoice to be. It stays from one attempt to save to the next. */
  id: string
  customer_name: string
  customer_tax_number: string
  customer_code: string
  customer_address: string
  salesperson: string
  date: string
  cost_center_id: string
  items: SalesInvoice['items']
  discount_type: 'amount' | 'percent'
  discount_value: number | string
  payment_method: PaymentMethod
  payment_ref: string
  /** Empty until it is typed; `dueDateOf` tells it. */
  due_date: string
  fx: FxFormState
}

export function newDraft(initial: SalesInvoice | null, salesperson: string | null): InvoiceDraft {
  return {
    id: uid(),
    customer_name: initial?.customer_name ?? '',
    customer_tax_number: initial?.customer_tax_number ?? '',
    customer_code: initial?.customer_code ?? '',
    customer_address: initial?.customer_address ?? '',
    salesperson: initial?.salesperson ?? salesperson ?? '',
    date: initial?.date ?? todayISO(),
    cost_center_id: initial?.cost_center_id ?? '',
    items: initial?.items.map(line => ({ ...line, tax_rate: line.tax_rate ?? VAT_PERCENT })) ?? [newInvoiceLine()],
    discount_type: initial?.discount_type ?? 'amount',
    discount_value: initial?.discount_value ?? 0,
    payment_method: asPaymentMethod(initial?.payment_method) ?? 'cash',
    payment_ref: initial?.payment_ref ?? '',
    due_date: initial?.due_date ?? '',
    fx: emptyFxState(),
  }
}

/** Whether leaving would lose something. */
export const isDirty = (draft: InvoiceDraft): boolean =>
  [draft.customer_name, draft.customer_tax_number, draft.customer_code, draft.customer_address, draft.payment_ref].some(
    text => text.trim(),
  ) || !draft.items.every(isBlankLine)

/** Whether more is taken off the invoice than its lines come to. */
export const isDiscountAbove = ({ discount_type, discount_value }: InvoiceDraft, subtotal: number): boolean =>
  num(discount_value) > (discount_type === 'percent' ? 100 : subtotal)

/**
 * Names the buyer. A customer of that name brings code and VAT number along, and takes them away again when the name
 * becomes another one.
 */
export function nameCustomer(draft: InvoiceDraft, name: string, customers: People<Customer>): InvoiceDraft {
  const known = peopleFinder(customers)
  const named = known.named(name)
  const before = known.named(draft.customer_name)
  const follow = (current: string, of: (customer: Customer) => string) =>
    named ? of(named) : before && current === of(before) ? '' : current
  return {
    ...draft,
    customer_name: name,
    customer_code: follow(draft.customer_code, ({ code }) => textOf(code)),
    customer_tax_number: follow(draft.customer_tax_number, ({ tax_number }) => vatDigits(tax_number)),
  }
}

/** What a customer pays for an item today: by the customer's price list, else the item's own price. */
export function priceFor(
  customerName: string,
  item: InventoryItem,
  customers: People<Customer>,
  priceLists: readonly PriceList[],
): number {
  const customer = peopleFinder(customers).named(customerName)
  return priceListPrice(activePriceList(customer, priceLists, todayISO()), item.code) ?? num(item.sale_price)
}
