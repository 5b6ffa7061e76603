/*
 * Times the advice on what to order, first as the database works it out and then as the page shows
 * it. SQL fills the company before anyone signs in. The steps on the page follow one another,
 * since they click what earlier ones have opened, up to the drafts that are confirmed and then
 * counted in the database.
 */
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany, openCompanyApp } from './company/openCompany'
import { pausesAfter, shownAfter } from './pauses'
import { median, milliseconds, type Report, timesOf } from './report'

const ITEMS = 20_000
const INVOICES = 100_000
const ORDERS = 20_000

/** What to order next, in a company that sells 300 times a day. */
export default async function supplyPlan(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const { client, email, owner } = await newCompany(app.backend)
  // This SQL stands inside a select that has a row n, and picks item codes by it: for n = 1 the
  // three lines of an invoice take A-38, A-131 and A-286, with quantities 2, 3 and 4. Invoices and
  // purchase orders share it.
  const lines = (count: number, qty: number) => `(
    select jsonb_agg(jsonb_build_object('id', line, 'item_code', 'A-' || (n * 7 + line * line * 31) % ${ITEMS},
      'description', 'صنف', 'qty', ${qty} + line, 'unit_price', 10, 'tax_rate', 15))
    from generate_series(1, ${count}) as line)`
  // Sold items and credit notes are read from the invoices, and supply parameters from the
  // inventory, so those must be written first. One invoice in ten, with a number that ends in 7,
  // gets a credit note. The 400 newest purchase orders are still on their way; the others came 0
  // to 11 days after their date, where 7 were expected.
  await fill(
    app.backend,
    `
    insert into inventory (tenant_id, created_at, code, name, qty, cost_price, sale_price)
    select '${owner}', now() - n * interval '1 minute', 'A-' || n, 'صنف رقم ' || n, n % 60, 1 + n % 300, 2 + n % 400
    from generate_series(1, ${ITEMS}) as n;
    insert into invoices (tenant_id, created_at, number, date, customer_name, items, total)
    select '${owner}', now() - n * interval '5 minutes', 'INV-' || n, current_date - n / 300, 'عميل', ${lines(3, 1)}, 100
    from generate_series(1, ${INVOICES}) as n;
    insert into app.sold_items (tenant_id, invoice_id, date, code, name, qty, value)
    select tenant_id, invoices.id, date, item_code, description, qty, qty * unit_price
    from invoices cross join jsonb_to_recordset(items) as line (item_code text, description text, qty numeric, unit_price numeric)
    where tenant_id = '${owner}';
    insert into invoice_notes (tenant_id, invoice_id, number, type, date, reason, items, total)
    select tenant_id, id, 'CN-' || number, 'credit', date, 'Returned', '[]', total from invoices where tenant_id = '${owner}' and number like '%7';
    insert into purchase_orders (tenant_id, created_at, number, date, expected_date, received_date, supplier_name, status,
      subtotal, vat_total, total, items)
    select '${owner}', now() - n * interval '30 minutes', 'PO-' || n, current_date - n / 48, current_date - n / 48 + 7,
      case when n > 400 then current_date - n / 48 + n % 12 end, 'المورد رقم ' || n % 300,
      case when n > 400 then 'received' else 'dispatched' end, 0, 0, 100, ${lines(4, 20)}
    from generate_series(1, ${ORDERS}) as n;
    insert into supply_params (tenant_id, item_code, lead_time_days, safety_days, min_order_qty, supplier_name)
    select tenant_id, code, 10, 5, 12, 'المورد رقم ' || qty * 5 from inventory where tenant_id = '${owner}' and qty > 0;`,
  )

  const times = await timesOf(async () => client.rpc('supply_figures').throwOnError(), 10)
  report(`Demand and orders of ${ITEMS} items`, milliseconds(median(times)), 'under 500 ms')

  const page = await app.open()
  await app.signIn(page, email, login.password)
  await openView(page, 'navgrp_purchasing', 'scm')
  const open = async (name: string, target: string, testId: string, shown: string) => {
    const [waited] = await shownAfter(page, testId, `[data-testid^=${shown}]`)
    report(name, milliseconds(waited), target)
  }
  await open('  open their control tower', 'under 3 s', 'procurement-workspace-branch-plan', 'sc-k-value')
  await open('  then their plan', 'under 500 ms', 'procurement-workspace-tab-replenish', 'sc-row-')
  const sorts = ['suggested', 'item', 'daysOfCover', 'status'].map((key): [string] => [`sc-plan-table-sort-${key}`])
  report('  sort it', await pausesAfter(page, sorts), 'under 100 ms')
  await open('  what it comes to', 'under 300 ms', 'sc-create-drafts', 'sc-draft')
  const started = performance.now()
  await page.getByTestId('sc-confirm').click()
  await page.getByTestId('sc-confirm').waitFor({ state: 'detached' })
  // The seeded orders are all received or dispatched, so a draft can only come from the
  // confirmation above. Reading the drafts back counts towards the reported time.
  const { data } = await client.from('purchase_orders').select('items').eq('status', 'draft').throwOnError()
  const drafted = data.reduce((sum, { items }) => sum + items.length, 0)
  report(`  draft ${data.length} orders of ${drafted} items`, milliseconds(performance.now() - started), 'under 5 s')
  await app.close()
}
