import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { CheckFinding } from '../../../src/owner/books/check/jsonColumns'
import { newOperator, type User } from '../../callers'

let db: PGlite
let operator: User
beforeAll(async () => {
  db = await testDatabase()
  operator = await newOperator(db)
})
afterAll(() => db.close())

/** Books in order: an invoiced payment, partly credited, and an expense, both found on the bank's statement; a closed period. */
const BOOKS = `
  insert into platform_revenue (id, date, amount, invoice_net) values ('pay', '2026-03-01', 1150, 1000);
  insert into platform_expenses (id, date, category, amount, vat_amount) values ('cloud', '2026-03-02', 'cloud', 230, 30);
  insert into platform_invoices
    (id, number, kind, status, issue_date, description, vat_percent, net, vat, total, revenue_id, original_id)
  values ('inv', 'INV-1', 'invoice', 'paid', '2026-03-01', 'Service', 15, 1000, 150, 1150, 'pay', null),
    ('void', 'INV-2', 'invoice', 'void', '2025-03-01', 'Service', 15, 1000, 150, 1150, null, null),
    ('note', 'CN-1', 'credit_note', 'issued', '2026-03-05', 'Refund', 15, 100, 15, 115, null, 'inv');
  insert into platform_bank_statements (id, account_label, mapping) values ('may', 'Main bank', '{}');
  insert into platform_bank_lines
    (id, created_at, statement_id, line_date, amount, fee, hash, status, matched_kind, matched_id)
  values ('in', now(), 'may', '2026-03-01', 1140, 10, 'in', 'matched', 'revenue', 'pay'),
    ('out', now(), 'may', '2026-03-02', -230, 0, 'out', 'matched', 'expense', 'cloud'),
    ('own', now(), 'may', '2026-03-02', -77, 0, 'own', 'ignored', null, null);
  insert into platform_partners (id, name, share_percent, active)
  values ('a', 'Ali', 60, true), ('b', 'Badr', 40, true), ('c', 'Omar', 50, false);
  insert into platform_profit_periods (id, label, period_from, period_to, revenue_net, expenses_net, profit, reserve_amount,
    distributable, split, status)
  select id, id, day, day, 900, 200, 700, 0, 700, '[{"partner_id": "a", "amount": 420}, {"partner_id": "b", "amount": 280}]',
    status
  from (values ('march', date '2026-03-31', 'closed'), ('april', date '2026-04-30', 'draft')) as period (id, day, status);
  insert into platform_partner_ledger (id, partner_id, entry_date, kind, amount, period_id)
  values ('a', 'a', '2026-03-31', 'profit_share', 420, 'march'), ('b', 'b', '2026-03-31', 'profit_share', 280, 'march'),
    ('w', 'b', '2026-03-31', 'withdrawal', -280, null)`

/** What each check is to find, and how its fault comes about behind the guards. */
const FAULTS: [found: string, sql: string][] = [
  ['error paid_invoice_without_revenue 1 1150', "update platform_invoices set revenue_id = null where id = 'inv'"],
  ['error paid_invoice_amount_differs 1 0.01', "update platform_invoices set total = 1150.01 where id = 'inv'"],
  ['error credit_exceeds_invoice 1 0.5', "update platform_invoices set total = 1150.5 where id = 'note'"],
  ['error credit_exceeds_invoice 1 115', "update platform_invoices set original_id = 'void' where id = 'note'"],
  ['error vat_before_effective_date 1 15', "update platform_invoices set issue_date = '2026-01-31' where id = 'note'"],
  ['warn payments_without_invoice 1 50', "insert into platform_revenue (date, amount) values ('2026-01-01', 50)"],
  [
    'error matched_line_entry_missing 1 230',
    "delete from platform_expenses where id = 'cloud'; update platform_bank_lines set fee = 1 where id = 'out'",
  ],
  ['warn matched_line_amount_differs 1 5', "update platform_bank_lines set fee = 5 where id = 'in'"],
  ['warn matched_line_amount_differs 1 1', "update platform_expenses set amount = 231 where id = 'cloud'"],
  ['warn bank_lines_unmatched 1 77', "update platform_bank_lines set status = 'unmatched' where id = 'own'"],
  ['warn partner_shares_not_100 1 0', "update platform_partners set active = true where id = 'c'"],
  ['error closed_period_vs_ledger 1 20', "update platform_partner_ledger set amount = 400 where id = 'a'"],
  ['error closed_period_vs_ledger 1 560', "update platform_partner_ledger set partner_id = 'c' where id = 'b'"],
  ['error expense_vat_above_amount 1 20', "update platform_expenses set vat_amount = 250 where id = 'cloud'"],
]

/** What the checks find once something was changed; the books stay as they were. */
async function foundAfter(change: string, vatSince = '2026-02-01'): Promise<string[]> {
  await db.exec(`begin; ${change}`)
  await db.query("select set_config('request.jwt.claims', $1, true)", [JSON.stringify(operator.caller.claims)])
  const { rows } = await db.query<{ it: CheckFinding[] }>('select platform_accounting_check($1) as it', [vatSince])
  await db.exec('rollback')
  expect(rows[0].it).toHaveLength(11)
  return rows[0].it
    .filter(({ n }) => n > 0)
    .map(({ severity, check_key, n, amount }) => `${severity} ${check_key} ${n} ${amount}`)
}

test('each check of the books finds its own fault and no other', async () => {
  const tables = ['revenue', 'expenses', 'invoices', 'bank_lines', 'partners', 'partner_ledger', 'profit_periods']
  for (const table of tables) await db.exec(`alter table platform_${table} disable trigger user`)
  await db.exec(`alter table platform_expenses drop constraint vat_within_amount; ${BOOKS}`)
  expect(await foundAfter('')).toEqual([])
  expect(await foundAfter("update platform_invoices set issue_date = '2020-01-01'", '')).toEqual([])

  expect(new Set(FAULTS.map(([found]) => found.split(' ')[1])).size).toBe(11)
  for (const [found, change] of FAULTS) expect(await foundAfter(change)).toEqual([found])
})
