/*
 * Measures the sales report of the tills over a month, a year and ten years that end today, each
 * by the median of its times.
 */
import { addDays, todayISO } from '../../src/foundation/text/dates'
import { openCompany } from './company/openCompany'
import { median, milliseconds, type Report, timesOf } from './report'

/** What tills sold, of a million lines in ten years. */
export default async function posReport(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const timeOf = async (days: number) => {
    // The days count back from today, so 29 stands for a month: with today itself they make 30.
    const period = { p_from: addDays(-days), p_to: todayISO() }
    return milliseconds(median(await timesOf(async () => client.rpc('pos_report', period).throwOnError(), 5)))
  }
  report('Sales of tills in a month', await timeOf(29), 'under 500 ms')
  report('  in a year', await timeOf(364), 'under 500 ms')
  report('  in ten years', await timeOf(3650), 'under 2 s')
  await backend.close()
}
