import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** Who owes money to the company, and for how long. */
export default async function debtAging(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const times = await timesOf(async () => client.rpc('customer_debts').throwOnError())
  report('Ages of debts after ten years', usualAndLongest(times), 'under 300 ms')
  await backend.close()
}
