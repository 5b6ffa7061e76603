import { randomUUID } from 'node:crypto'
import { testBackend } from '../../backend/testing'
import { companyWithInvoices, fill } from './manyInvoices'
import { median, milliseconds, type Report, timesOf } from './report'

const INVOICES = 100_000
const DOCUMENTS = 30_000

/** The journal of a company whose 100,000 invoices stand in it by 300,000 lines. */
export default async function journal(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client } = await companyWithInvoices(backend, INVOICES)

  const save = () =>
    client
      .rpc('post_invoice', {
        p_invoice: {
          ...{ id: randomUUID(), date: '2026-05-01', customer_name: 'Ali', payment_method: 'cash' },
          items: [1, 2, 3].map(id => ({ id, description: 'Item', qty: '2', unit_price: 10.35, tax_rate: 15 })),
        },
      })
      .throwOnError()
  const times = { enable: [] as number[], disable: [] as number[] }
  // In turns, so that both have the same of whatever else the machine does.
  for (let round = 0; round < 6; round++) {
    for (const how of ['enable', 'disable'] as const) {
      await backend.db.exec(`alter table invoices ${how} trigger journal; alter table cashbox ${how} trigger journal`)
      times[how].push(...(await timesOf(async () => save())))
    }
  }
  const [posted, alone] = [times.enable, times.disable].map(all => median(all.sort((a, b) => a - b)))
  report(
    'Save an invoice with its entry',
    `${(posted / alone).toFixed(2)} times one without (${milliseconds(posted)}, ${milliseconds(alone)})`,
    'at most 1.3 times',
  )

  await backend.db.exec('delete from journal_entries')
  await fill(
    backend,
    `
    insert into journal_entries (tenant_id, created_at, id, entry_date, memo, source, source_id)
    select tenant_id, created_at, 'je-' || id, date, 'فاتورة مبيعات ' || number, 'invoices', id
    from invoices where number like 'INV-%' and created_at < now() - interval '1 minute';
    insert into journal_lines (tenant_id, created_at, entry_id, entry_date, account, debit, credit)
    select tenant_id, created_at, id, entry_date, account, debit, credit
    from journal_entries, (values ('1100', 127.08, 0), ('4000', 0, 110.5), ('2100', 0, 16.58)) as line (account, debit, credit);`,
  )
  const { count } = await client.from('journal_lines').select('*', { count: 'exact', head: true }).throwOnError()
  const measure = async (name: string, procedure: string, args: object, target?: string) => {
    const answers = await timesOf(async () => client.rpc(procedure, args).throwOnError(), 9)
    report(name, milliseconds(median(answers)), target)
  }
  await measure(`Trial balance over ${count} lines`, 'journal_balances', {}, 'under 300 ms')
  await measure('  of a year', 'journal_balances', { p_from: '2026-01-01', p_to: '2026-12-31' }, 'under 300 ms')
  await measure('First page of the journal', 'journal_page', {}, 'under 200 ms')
  await measure('  with what a search finds', 'journal_page', { p_q: '4999' })
  await measure('Cash flow', 'cash_flow_statement', {})
  await measure('Documents against the journal', 'ledger_reconciliation', {})

  await backend.db.exec(`
    delete from journal_entries where id in (select id from journal_entries order by id limit ${DOCUMENTS})`)
  const started = performance.now()
  let done = 0
  for (let step = 1; step > 0; ) {
    const { data } = await client.rpc('backfill_auto_journal', { p_limit: 2000 }).throwOnError()
    step = Object.values(data as Record<string, number>).reduce((sum, documents) => sum + documents, 0)
    done += step
  }
  report(`Post ${done} documents that the journal lacks`, milliseconds(performance.now() - started), 'under 1 min')
  await backend.close()
}
