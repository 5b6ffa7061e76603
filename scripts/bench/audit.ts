/*
 * Measures what the audit triggers cost when something is written, and how long searches of the
 * log take. Each kind of write runs in turns with the triggers on and off, and the two medians are
 * compared. The searches follow on the company of ten years, whose log is long. `logSwitch` turns
 * the triggers on and off for the whole database.
 */
import { randomUUID } from 'node:crypto'
import type { TestBackend } from '../../backend/testing'
import { newCompany, openCompany } from './company/openCompany'
import { median, milliseconds, type Report, timesOf } from './report'

const ITEMS = 500

/** What the audit log adds to a write, and how quickly it is searched after years. */
export default async function audit(report: Report): Promise<void> {
  // `bench.ts` finds this call in the text of the file, and therefore measures it only once the
  // company is made.
  const { backend, client } = await openCompany()
  const newcomer = await newCompany(backend)
  const date = new Date().toISOString().slice(0, 10)
  // Gives back the function to be timed. Each run makes a new id, so each saves another invoice.
  const invoice = (lines: number) => async () => {
    const items = Array.from({ length: lines }, (_, id) => ({
      id,
      item_code: `SKU-${1 + id}`,
      description: 'Item',
      qty: '2',
      unit_price: 10.35,
      tax_rate: 15,
    }))
    const p_invoice = { id: randomUUID(), date, customer_name: 'Ali', payment_method: 'cash', items }
    await client.rpc('post_invoice', { p_invoice }).throwOnError()
  }
  const writes: [string, () => Promise<unknown>, target?: string][] = [
    ['Save an invoice of 3 lines with its log', invoice(3), 'at most 1.1 times'],
    ['  of 30 lines', invoice(30), 'at most 1.1 times'],
    [
      '  500 imported customers',
      async () =>
        newcomer.client
          .from('customers')
          .insert(Array.from({ length: 500 }, (_, n) => ({ name: `Customer ${n}`, phone: '0500000000' })))
          .select()
          .throwOnError(),
    ],
    [
      `  ${ITEMS} corrected quantities`,
      async () =>
        client
          .rpc('inventory_apply', {
            p_changes: Array.from({ length: ITEMS }, (_, n) => ({ id: `item${n + 1}`, qty: 1 })),
          })
          .throwOnError(),
    ],
  ]
  const switchLog = await logSwitch(backend)
  for (const [name, write, target] of writes) {
    const times = { enable: [] as number[], disable: [] as number[] }
    // In turns, so that both have the same of whatever else the machine does.
    for (let round = 0; round < (target ? 4 : 2); round++) {
      // Each round ends with the triggers off, and so does the loop. The searches below only need
      // what is already in the log.
      for (const how of ['enable', 'disable'] as const) {
        await switchLog(how)
        times[how].push(...(await timesOf(write, 10)))
      }
    }
    // The rounds are joined one after the other, so the times have to be sorted again. With 11 ms
    // logged and 10 ms alone the report says 1.10 times, just within the target.
    const [logged, alone] = [times.enable, times.disable].map(all => median(all.sort((a, b) => a - b)))
    report(
      name,
      `${(logged / alone).toFixed(2)} times one without (${milliseconds(logged)}, ${milliseconds(alone)})`,
      target,
    )
  }

  const measure = async (name: string, procedure: string, args: object) => {
    const times = await timesOf(async () => client.rpc(procedure, args).throwOnError(), 9)
    report(name, milliseconds(median(times)), 'under 200 ms')
  }
  await measure('By what they can be searched', 'audit_summary', {})
  await measure('The latest ones', 'audit_page', {})
  await measure('  where a price was changed', 'audit_page', { p_field: 'sale_price' })
  await measure('  which somebody deleted', 'audit_page', { p_action: 'DELETE' })
  await measure('  after a million others', 'audit_page', { p_offset: 1_000_000, p_limit: 1000 })
  await backend.close()
}

async function logSwitch({ db }: TestBackend) {
  // The backslash makes the underscore a plain character; in `like` it would otherwise stand for
  // any one. It is doubled because the template string takes one away.
  const { rows } = await db.query<{ place: string; name: string }>(
    `select tgrelid::regclass::text as place, tgname as name from pg_trigger where tgname like 'audit\\_%'`,
  )
  // All triggers change in a single call, outside the times that are measured.
  return (how: 'enable' | 'disable') =>
    db.exec(rows.map(({ place, name }) => `alter table ${place} ${how} trigger ${name}`).join(';'))
}
