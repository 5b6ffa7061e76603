import { randomUUID } from 'node:crypto'
import { type TestBackend, testBackend } from '../../backend/testing'
import { fill, newCompany } from './manyInvoices'
import { median, milliseconds, type Report, timesOf } from './report'

const ITEMS = 500
const ENTRIES = 1_000_000

/** What the audit log adds to a write, and how quickly it is searched after years. */
export default async function audit(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `insert into inventory (tenant_id, id, code, name, qty) select '${owner}', n, 'SKU-' || n, 'Item', 1000
     from generate_series(1, ${ITEMS}) as n;`,
  )

  const invoice = (lines: number) => async () => {
    const items = Array.from({ length: lines }, (_, id) => ({
      ...{ id, item_code: `SKU-${1 + id}`, description: 'Item', qty: '2', unit_price: 10.35, tax_rate: 15 },
    }))
    const p_invoice = { id: randomUUID(), date: '2026-05-01', customer_name: 'Ali', payment_method: 'cash', items }
    await client.rpc('post_invoice', { p_invoice }).throwOnError()
  }
  const writes: [string, () => Promise<unknown>, target?: string][] = [
    ['Save an invoice of 3 lines with its log', invoice(3), 'at most 1.1 times'],
    ['  of 30 lines', invoice(30), 'at most 1.1 times'],
    [
      '  500 imported customers',
      async () =>
        client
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
            p_changes: Array.from({ length: ITEMS }, (_, n) => ({ id: String(n + 1), qty: 1 })),
          })
          .throwOnError(),
    ],
  ]
  const switchLog = await logSwitch(backend)
  for (const [name, write, target] of writes) {
    const times = { enable: [] as number[], disable: [] as number[] }
    // In turns, so that both have the same of whatever else the machine does.
    for (let round = 0; round < 8; round++) {
      for (const how of ['enable', 'disable'] as const) {
        await switchLog(how)
        times[how].push(...(await timesOf(write, 10)))
      }
    }
    const [logged, alone] = [times.enable, times.disable].map(all => median(all.sort((a, b) => a - b)))
    report(
      name,
      `${(logged / alone).toFixed(2)} times one without (${milliseconds(logged)}, ${milliseconds(alone)})`,
      target,
    )
  }

  await fill(
    backend,
    `truncate audit_log;
     insert into audit_log (tenant_id, created_at, table_name, row_id, row_name, action, changed_fields, old_values,
       new_values, actor_email)
     select '${owner}', now() - n * interval '100 seconds', table_name, n, 'Item ' || n % 900, action, changed_fields,
       case action when 'UPDATE' then '{"qty": 5}'::jsonb end, case action when 'UPDATE' then '{"qty": 4}'::jsonb end,
       'clerk' || n % 12 || '@company.test'
     from generate_series(1, ${ENTRIES}) as n cross join lateral (
       select case when n % 5000 = 0 then 'settings' when n % 2 = 0 then 'inventory' else 'invoices' end as table_name,
         case when n % 900 = 0 then 'DELETE' when n % 2 = 0 then 'UPDATE' else 'INSERT' end as action) as kind
     cross join lateral (
       select case when action <> 'UPDATE' then null when n % 7000 = 0 then '{sale_price}'::text[] else '{qty}' end
         as changed_fields) as changes;`,
  )
  const counted = performance.now()
  await backend.db.exec('select app.count_audit_days()')
  report(`Count the days of ${ENTRIES} entries, once`, milliseconds(performance.now() - counted))
  const measure = async (name: string, procedure: string, args: object) => {
    const times = await timesOf(async () => client.rpc(procedure, args).throwOnError(), 9)
    report(name, milliseconds(median(times)), 'under 200 ms')
  }
  await measure('By what they can be searched', 'audit_summary', {})
  await measure('The latest ones', 'audit_page', {})
  await measure('  where a price was changed', 'audit_page', { p_field: 'sale_price' })
  await measure('  which somebody deleted', 'audit_page', { p_action: 'DELETE', p_actor: 'clerk0@company.test' })
  await measure('  after 500,000 others', 'audit_page', { p_offset: ENTRIES / 2, p_limit: 1000 })
  await backend.close()
}

async function logSwitch({ db }: TestBackend) {
  const { rows } = await db.query<{ place: string; name: string }>(
    `select tgrelid::regclass::text as place, tgname as name from pg_trigger where tgname like 'audit\\_%'`,
  )
  return (how: 'enable' | 'disable') =>
    db.exec(rows.map(({ place, name }) => `alter table ${place} ${how} trigger ${name}`).join(';'))
}
