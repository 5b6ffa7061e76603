/*
 * Measures what the journal's triggers add to saving an invoice, then times the reports that read
 * the journal, and at last removes entries and times posting them again. The removal comes after
 * the reports, because it changes what they would read.
 */
import { randomUUID } from 'node:crypto'
import { openCompany } from './company/openCompany'
import { median, milliseconds, type Report, timesOf } from './report'

const DOCUMENTS = 10_000

/** The journal of ten years: 900,000 lines. */
export default async function journal(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const date = new Date().toISOString().slice(0, 10)
  // A new id at each call makes every run save another invoice.
  const save = () =>
    client
      .rpc('post_invoice', {
        p_invoice: {
          id: randomUUID(),
          date,
          customer_name: 'Ali',
          payment_method: 'cash',
          items: [1, 2, 3].map(id => ({ id, description: 'Item', qty: '2', unit_price: 10.35, tax_rate: 15 })),
        },
      })
      .throwOnError()
  const times = { enable: [] as number[], disable: [] as number[] }
  // In turns, so that both have the same of whatever else the machine does.
  for (let round = 0; round < 4; round++) {
    // Enabling comes second, so the triggers are on again when the loop ends and the rest runs
    // with them.
    for (const how of ['disable', 'enable'] as const) {
      await backend.db.exec(`alter table invoices ${how} trigger journal; alter table cashbox ${how} trigger journal`)
      times[how].push(...(await timesOf(async () => save())))
    }
  }
  // The four batches are joined, so they are sorted as one list. Without the comparison function,
  // sort would order numbers as text, 10 before 9.
  const [posted, alone] = [times.enable, times.disable].map(all => median(all.sort((a, b) => a - b)))
  report(
    'Save an invoice with its entry',
    `${(posted / alone).toFixed(2)} times one without (${milliseconds(posted)}, ${milliseconds(alone)})`,
    'at most 1.3 times',
  )

  const last = new Date().getFullYear() - 1
  // Takes the median of nine runs; a question without a target is reported without a limit.
  const measure = async (name: string, procedure: string, args: object, target?: string) => {
    const answers = await timesOf(async () => client.rpc(procedure, args).throwOnError(), 9)
    report(name, milliseconds(median(answers)), target)
  }
  await measure('Trial balance over ten years', 'journal_balances', {}, 'under 300 ms')
  await measure('  of a year', 'journal_balances', { p_from: `${last}-01-01`, p_to: `${last}-12-31` }, 'under 300 ms')
  await measure('First page of the journal', 'journal_page', { p_sums: false }, 'under 50 ms')
  await measure('  how many entries there are', 'journal_page', { p_sums: true }, 'under 300 ms')
  await measure('  with what a search finds', 'journal_page', { p_q: '4999', p_sums: false })
  await measure('Cash flow', 'cash_flow_statement', {})
  await measure('Documents against the journal', 'ledger_reconciliation', {}, 'under 1 s')
  await measure('How many documents it lacks', 'unposted_documents', {}, 'under 1 s')
  // The hosted service ends a statement after 8 s.
  await measure('What closing a year comes to', 'year_close_preview', { p_year: last }, 'under 2 s')

  await backend.db.exec(`
    delete from journal_entries where id in (
      select id from journal_entries where source = 'invoices' order by created_at desc limit ${DOCUMENTS})`)
  const started = performance.now()
  let done = 0
  // The 1 only lets the loop begin. It ends with a call that posts nothing, and the time of that
  // call is part of the result.
  for (let step = 1; step > 0; ) {
    const { data } = await client.rpc('backfill_auto_journal', { p_limit: 2000 }).throwOnError()
    // The answer holds several counts, and only when their sum is 0 is nothing left: counts of 3
    // and 0 make a step of 3, so another call follows.
    step = Object.values(data as Record<string, number>).reduce((sum, documents) => sum + documents, 0)
    done += step
  }
  report(`Post ${done} documents that the journal lacks`, milliseconds(performance.now() - started), 'under 20 s')
  await backend.close()
}
