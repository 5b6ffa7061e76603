/*
 * Runs a table of database procedures with their arguments against one opened company, each row
 * timed by itself and held to the same limit. An indented name is a variation of the question
 * above it.
 */
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** The instalment plans and the orders of ten years, and the invoice that a plan is made from. */
export default async function installments(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  for (const [name, procedure, question] of [
    ['A page of 10,000 instalment plans', 'installment_plans_page', { p_sums: false }],
    ['  what they come to', 'installment_plans_page', { p_sums: true }],
    ['  the largest first', 'installment_plans_page', { p_sums: false, p_sort: 'total', p_dir: 'desc' }],
    ['  those of a customer', 'installment_plans_page', { p_q: 'رقم 77' }],
    ['  what is to be collected', 'installments_page', {}],
    ['The latest invoices to spread', 'invoices_to_spread', { p_q: '' }],
    ['  those of a customer', 'invoices_to_spread', { p_q: 'رقم 77' }],
    ['A page of 14,000 sales orders', 'sales_orders_page', {}],
    ['  those of a customer', 'sales_orders_page', { p_q: 'رقم 77' }],
  ] as const) {
    // A Supabase query is sent only when it is awaited, which the async function brings about. A
    // failing procedure throws and ends the run, so an error is not timed as an answer.
    const times = await timesOf(async () => client.rpc(procedure, question).throwOnError())
    report(name, usualAndLongest(times), 'under 300 ms')
  }
  await backend.close()
}
