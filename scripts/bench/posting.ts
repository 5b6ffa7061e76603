/*
 * Measures how long the database takes to save a cash invoice of 3, 30 and 300 lines in a company
 * that already has ten years of books.
 */
import { randomUUID } from 'node:crypto'
import { ITEMS } from './company/lastQuarter'
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** Saving a sales invoice with its money, its goods and its entry, after ten years. */
export default async function posting(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  for (const lines of [3, 30, 300]) {
    const times = await timesOf(async () => {
      // Ids are made anew in each run, as every run saves another invoice. Multiplying by 7919
      // scatters the lines over the items instead of taking neighbours, and the remainder plus 1
      // stays within 1 to `ITEMS`. The first line is 'SKU-1'.
      const items = Array.from({ length: lines }, (_, at) => ({
        id: randomUUID(),
        item_code: `SKU-${1 + ((at * 7919) % ITEMS)}`,
        description: 'Item',
        qty: '2',
        unit_price: 10.35,
        discount_type: 'percent',
        discount_value: 5,
        tax_rate: 15,
      }))
      const invoice = {
        id: randomUUID(),
        date: new Date().toISOString().slice(0, 10),
        customer_name: 'Ali',
        items,
        discount_type: 'amount',
        discount_value: 1,
        payment_method: 'cash',
        payment_ref: '',
      }
      await client.rpc('post_invoice', { p_invoice: invoice }).throwOnError()
    })
    // Only the invoice of 3 lines has a target; the larger ones show how the time grows.
    report(`Save an invoice of ${lines} lines`, usualAndLongest(times), lines === 3 ? 'under 10 ms' : undefined)
  }
  await backend.close()
}
