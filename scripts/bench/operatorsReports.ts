/*
 * Measures how long the operator's yearly reports and the accounting check take over a database
 * filled beforehand. It first writes a matched bank line for each platform payment, directly
 * through `db`, so that the books it asks about have a bank side. The procedures are then called
 * through `client`, one after another, and each result goes to `report` beside its target.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import type { PGlite } from '../../backend/database'
import { PUBLISHER_DEFAULTS } from '../../src/foundation/reference/publisherDefaults'
import { type Report, timesOf, usualAndLongest } from './report'

/** Every payment stands on a statement too. */
async function matchPayments(db: PGlite): Promise<void> {
  // In the replica role ordinary triggers and foreign key checks don't fire, so the copy costs
  // only the plain inserts. The role is set back at the end, since it holds for the whole session.
  // Each line takes the payment's own id as its id and hash, which keeps both unique.
  await db.exec(`
    set session_replication_role = replica;
    insert into platform_bank_statements (id, account_label, mapping) values ('all', 'Main bank', '{}');
    insert into platform_bank_lines
      (id, created_at, statement_id, line_date, amount, hash, status, matched_kind, matched_id)
    select id, created_at, 'all', date, amount, id, 'matched', 'revenue', id from platform_revenue;
    set session_replication_role = origin`)
  // Stands in a call of its own because Postgres refuses to vacuum inside a transaction, which
  // several statements sent together form.
  await db.exec('vacuum analyze platform_bank_lines')
}

/** The reports of a year, and whether the books agree with each other. */
export async function measureReports(report: Report, db: PGlite, client: SupabaseClient): Promise<void> {
  await matchPayments(db)
  // Last year is over, so its twelve months can all hold entries.
  const year = new Date().getFullYear() - 1
  const p_vat_effective = PUBLISHER_DEFAULTS.vat_effective
  const days = { p_from: `${year}-01-01`, p_to: `${year}-12-31` }
  const measure = async (name: string, target: string, procedure: string, args: object) => {
    const ask = async () => {
      await client.rpc(procedure, args).throwOnError()
    }
    report(name, usualAndLongest(await timesOf(ask)), target)
  }
  await measure('  the sales of a year', 'under 1 s', 'platform_sales_sums', days)
  await measure('  its trial balance', 'under 1 s', 'platform_journal_sums', { ...days, p_vat_effective })
  await measure('  a month of the journal', 'under 1 s', 'platform_journal', {
    p_from: `${year}-05-01`,
    p_to: `${year}-05-31`,
    p_vat_effective,
  })
  await measure('  a page of its sales register', 'under 1 s', 'platform_register_page', { ...days, p_kind: 'invoice' })
  await measure('  its profit, shared', 'under 1 s', 'platform_profit_preview', {
    ...days,
    p_reserve_percent: 10,
    p_vat_effective,
  })
  await measure('  the eleven checks', 'under 2 s', 'platform_accounting_check', { p_vat_effective })
}
