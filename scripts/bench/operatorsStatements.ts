/*
 * Measures taking in a bank statement of 10,000 lines and matching it to payments. It first frees
 * the latest 12,000 payments from their bank lines, so the payments and bank lines must be there
 * already. From those payments it derives the statement, imports it, and reads suggestions, a page
 * and the nearest entries for one line. The suggestions found on the way supply both that line and
 * the matches stored at the end.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import type { PGlite } from '../../backend/database'
import type { StatementLine } from '../../src/owner/books/bank/readStatement'
import { suggestMatches, WINDOW_DAYS } from '../../src/owner/books/bank/suggestMatches'
import { median, milliseconds, type Report, timesOf } from './report'

const LINES = 10_000

/** The operator takes in a statement when all payments before it stand on others. All customers pay one of three prices. */
export async function measureStatements(report: Report, db: PGlite, client: SupabaseClient): Promise<void> {
  // Ordering by id within a date makes the choice repeatable. The update below changes neither
  // column, so the later uses pick the same 12,000 payments.
  const latest = 'select * from platform_revenue order by date desc, id limit 12000'
  // The first character of the id picks the price: 'a' is 97, 97 % 3 is 1, so element 2 of the
  // array, 230. With so few prices the amount alone can't tell payments apart.
  await db.exec(`
    update platform_revenue set amount = (array[115, 230, 2300])[1 + ascii(id) % 3], reference = 'PAY-' || left(id, 8)
    where id in (select id from (${latest}) as latest);
    delete from platform_bank_lines where matched_id in (select id from (${latest}) as latest)`)

  const { rows } = await db.query<StatementLine>(
    `select (date + (n % 3)::integer)::text as line_date, amount::float, n::text as hash, 0 as fee, null as balance,
       case n % 4 when 0 then reference else 'TRF' || n end as reference,
       case n % 5 when 0 then 'Transfer of ' || split_part(tenant_email, '@', 1) else 'Incoming transfer' end as description
     from (select *, row_number() over (order by date, id) as n from (${latest}) as latest) as paid where n <= ${LINES}`,
  )
  const statement = { id: 'march', source: 'bank', account_label: 'Main bank', file_name: 'march.csv', mapping: {} }
  let began = performance.now()
  await client.rpc('platform_bank_import', { p_statement: statement, p_lines: rows }).throwOnError()
  report(`Importing a statement of ${LINES} lines`, milliseconds(performance.now() - began))

  const suggest = async () => {
    const asked = { p_statement: 'march', p_days: WINDOW_DAYS }
    return suggestMatches((await client.rpc('platform_bank_candidates', asked).throwOnError()).data)
  }
  // Asked once outside the timing, because the count, the line looked up below and the matches all
  // come from this answer.
  const suggestions = await suggest()
  report(`  its ${suggestions.size} suggestions`, milliseconds(median(await timesOf(suggest, 5))), 'under 1 s')
  const page = async () => {
    await client.rpc('platform_bank_lines_page', { p_statement: 'march' }).throwOnError()
  }
  report('  a page of its lines, with its sums', milliseconds(median(await timesOf(page, 5))))
  const nearest = async () => {
    await client.rpc('platform_bank_nearest', { p_line: [...suggestions.keys()][0] }).throwOnError()
  }
  report('  what one of them could be', milliseconds(median(await timesOf(nearest, 5))))
  const p_matches = [...suggestions].map(([line, { entry }]) => ({ line, entry: entry.id }))
  began = performance.now()
  // Comes last and is timed once, since it changes the lines that the reads above need unmatched.
  const { data } = await client.rpc('platform_bank_match', { p_matches }).throwOnError()
  report(`  matching ${data.matched} of them at once`, milliseconds(performance.now() - began), 'under 2 s')
}
