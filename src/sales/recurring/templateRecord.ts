import type { Customer, NewRow } from '../../foundation/backend/schema'
import { buyerDetails } from '../../foundation/records/buyerDetails'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num } from '../../foundation/text/numbers'
import type { TemplateEntry } from './templateFields'

/** The lines as every invoice will bear them. */
const linesOf = (items: TemplateEntry['items']): NewRow<'recurring_invoices'>['items'] =>
  items.map((line, place) => ({
    id: line.id || `l${place}`,
    item_code: line.item_code,
    description: line.description,
    qty: num(line.qty),
    unit_price: num(line.unit_price),
    discount_type: 'amount',
    discount_value: 0,
    tax_rate: line.tax_rate ?? VAT_PERCENT,
  }))

/** A template as it is stored, from what was entered and what is known of its customer. */
export function templateRecord<Entry extends TemplateEntry>(entry: Entry, customer: Customer | undefined) {
  const { customer_id, ...record } = entry
  return {
    ...record,
    // What is known of a customer who was deleted since stays.
    ...(customer && {
      customer_id,
      customer_name: customer.name,
      ...buyerDetails(customer),
    }),
    items: linesOf(entry.items),
    credit_days: entry.credit_days ?? 0,
  }
}
