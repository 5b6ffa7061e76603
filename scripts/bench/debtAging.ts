import { testBackend } from '../../backend/testing'
import { companyWithInvoices, fill } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const INVOICES = 50_000

/** Who owes money to a company whose customers pay half of what they buy on credit. */
export default async function debtAging(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client } = await companyWithInvoices(backend, INVOICES)
  await fill(
    backend,
    `
    insert into cashbox (tenant_id, description, amount, method, date)
    select tenant_id, 'تحصيل من العميل: ' || customer_name, total, 'bank', date + 20
    from invoices where payment_method = 'credit' and date < current_date - 125;`,
  )
  const times = await timesOf(async () => client.rpc('customer_debts').throwOnError())
  const shown = usualAndLongest(times)
  report(`Ages of debts over ${INVOICES} invoices`, shown, 'under 300 ms')
  await backend.close()
}
