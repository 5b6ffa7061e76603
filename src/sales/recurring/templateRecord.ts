import type { Customer, NewRow } from '../../foundation/backend/schema'
import { num, textOf } from '../../foundation/text/numbers'
import type { Frequency } from './schedule'
import type { TemplateValues } from './templateChecks'

const textOrNull = (value: unknown): string | null => textOf(value).trim() || null

/** The lines as every invoice will bear them. */
const linesOf = (items: unknown): NewRow<'recurring_invoices'>['items'] =>
  (Array.isArray(items) ? items : []).map((line, place) => ({
    id: textOf(line.id) || `l${place}`,
    item_code: textOf(line.item_code),
    description: textOf(line.description),
    qty: num(line.qty),
    unit_price: num(line.unit_price),
    discount_type: 'amount',
    discount_value: 0,
    tax_rate: textOf(line.tax_rate) === '' ? 15 : num(line.tax_rate),
  }))

/** A template as it is stored, from what was entered and what is known of its customer. */
export const templateRecord = (values: TemplateValues, customer: Customer | undefined) => ({
  title: textOf(values.title).trim(),
  customer_name: customer?.name ?? textOf(values.customer_name),
  // What is known of a customer who was deleted since stays.
  ...(customer && {
    customer_id: customer.id,
    customer_code: customer.code || '',
    customer_tax_number: customer.tax_number || '',
    customer_address: customer.national_address || customer.address || '',
  }),
  items: linesOf(values.items),
  frequency: values.frequency as Frequency,
  start_date: textOf(values.start_date),
  end_date: textOrNull(values.end_date),
  max_runs: textOf(values.max_runs) === '' ? null : num(values.max_runs),
  credit_days: num(values.credit_days),
  notes: textOrNull(values.notes),
})
