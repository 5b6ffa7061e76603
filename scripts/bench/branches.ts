/*
 * Measures the queries behind the branch and vehicle views on about ten years of data. It fills a
 * new company in a backend of its own, then calls each procedure several times through the
 * company's client, as the app would, and reports the times beside their targets.
 */
import { testBackend } from '../../backend/testing'
import { fill, newCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** A company of 50 branches with ten years of sales, bills and trips. */
export default async function branches(report: Report): Promise<void> {
  // Needs no company of ten years, so `bench.ts` can measure this file while that one is being
  // made.
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  // In Postgres `+` and `%` bind tighter than `||`, so 'centre' || 1 + n % 50 runs from centre1 to
  // centre50. Sales and expenses reach a branch only through its cost centre. With 55 invoices a
  // day, 200,000 go back 3,636 days. Services take their kind from n / 250, which grows by one at
  // each turn of a van, so every van gets all four; n % 4 would give it only two. The closing
  // `analyze` tells the planner about the new rows.
  await fill(
    backend,
    `
    insert into public.cost_centers (id, tenant_id, name, kind)
    select 'centre' || n, '${owner}', 'فرع ' || n, 'branch' from generate_series(1, 50) as n;
    insert into public.branches (id, tenant_id, code, name, cost_center_id)
    select 'branch' || n, '${owner}', 'BR' || lpad(n::text, 2, '0'), 'فرع ' || n, 'centre' || n
    from generate_series(1, 50) as n;
    insert into public.invoices
      (tenant_id, created_at, number, date, customer_name, total, vat_total, payment_method, items, cost_center_id)
    select '${owner}', now() - n * interval '26 minutes', 'INV-' || n, current_date - n / 55, 'عميل ' || n % 900, 115, 15,
      'cash', '[]', 'centre' || 1 + n % 50
    from generate_series(1, 200000) as n;
    insert into public.expenses (tenant_id, created_at, description, amount, date, cost_center_id)
    select '${owner}', now() - n * interval '2 hours', 'إيجار', 50, current_date - n / 12, 'centre' || 1 + n % 50
    from generate_series(1, 40000) as n;
    insert into app.employees (tenant_id, name, salary, branch_id)
    select '${owner}', 'موظف ' || n, 5000, 'branch' || 1 + n % 50 from generate_series(1, 1500) as n;
    insert into public.branch_documents (tenant_id, branch_id, title, expiry_date, status)
    select '${owner}', 'branch' || 1 + n % 50, 'رخصة ' || n, current_date + 365 - n / 10,
      case when n <= 400 then 'active' else 'renewed' end
    from generate_series(1, 4000) as n;
    insert into public.branch_obligations (tenant_id, branch_id, title, amount, next_due)
    select '${owner}', 'branch' || 1 + n % 50, 'فاتورة ' || n, 500, current_date + n % 30 - 2
    from generate_series(1, 300) as n;
    insert into public.vehicles (id, tenant_id, branch_id, plate_no, odometer)
    select 'van' || n, '${owner}', 'branch' || 1 + n % 50, 'ABC ' || n, 300000 from generate_series(1, 250) as n;
    insert into public.vehicle_maintenance (tenant_id, vehicle_id, kind, done_on, next_due_km)
    select '${owner}', 'van' || 1 + n % 250, (array['oil', 'tyres', 'brakes', 'service'])[1 + n / 250 % 4],
      current_date - n / 4, 300000 + n
    from generate_series(1, 15000) as n;
    insert into public.vehicle_trips
      (tenant_id, created_at, vehicle_id, branch_id, trip_date, driver_name, from_place, to_place, km_start, km_end)
    select '${owner}', now() - n * interval '26 minutes', 'van' || 1 + n % 250, 'branch' || 1 + n % 50,
      current_date - n / 55, 'سائق ' || n % 300, 'المستودع', 'عميل ' || n % 900, 300000 - n, 300040 - n
    from generate_series(1, 200000) as n;
    analyze;`,
  )

  const today = new Date().toISOString().slice(0, 10)
  // From the first of this month until today, so on the first it is a single day.
  const month = { p_from: `${today.slice(0, 8)}01`, p_to: today }
  // In the question over a year, `p_from` stands after the spread and so replaces that of the
  // month. Driver 77 has 667 of the 200,000 trips, one in 300.
  for (const [name, procedure, question, target] of [
    ['The dashboard of 50 branches', 'branch_dashboard', month, 'under 500 ms'],
    ['  over a year', 'branch_dashboard', { ...month, p_from: `${today.slice(0, 4)}-01-01` }, 'under 500 ms'],
    ['A page of 200,000 trips, and all their km', 'vehicle_trips_page', {}, 'under 200 ms'],
    ['  the trips of a driver', 'vehicle_trips_page', { p_q: 'سائق 77' }, 'under 500 ms'],
    ['A page of 15,000 services, and all their cost', 'vehicle_maintenance_page', {}, 'under 200 ms'],
    ['  what 250 vehicles need next', 'latest_vehicle_services', {}, 'under 200 ms'],
  ] as const) {
    // The client sends a call only when it is awaited, which returning it from an async function
    // does. Without `throwOnError` a failed call would be timed like a good one.
    const times = await timesOf(async () => client.rpc(procedure, question).throwOnError())
    report(name, usualAndLongest(times), target)
  }
  await backend.close()
}
