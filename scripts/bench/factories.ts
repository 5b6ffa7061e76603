/*
 * Fills one company with bills of materials, production orders, a menu and restaurant orders, then
 * measures in three stages. First come database calls that read pages and figures, then calls that
 * save, start or pay something, and last the presses on a dish in the browser. The writing stage
 * relies on items, bills and dishes from the SQL and uses fresh ids from `next`, so its runs don't
 * meet the rows of the fill or of each other.
 */
import { startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { milliseconds, type Report, timesOf, usualAndLongest } from './report'

/**
 * Used in the reported name alone. The depth itself comes from the blocks of 62 in the SQL, where
 * 500 / 62 gives 8, so the two have to be changed together.
 */
const LEVELS = 8

/** A factory with many bills of materials, and a restaurant with years of orders. */
export default async function factories(report: Report): Promise<void> {
  const app = await startApp()
  const { client, email, owner } = await newCompany(app.backend)
  await fill(
    app.backend,
    `
    insert into public.inventory (id, tenant_id, created_at, code, name, qty, cost_price)
    select 'i' || n, '${owner}', now() - n * interval '1 second', 'I' || n, 'صنف ' || n, 1000000, n % 90 + 0.5
    from generate_series(1, 50000) as n;
    insert into public.mfg_boms (id, tenant_id, created_at, product_code, product_name, version, output_qty, status)
    select 'b' || n, '${owner}', now() - n * interval '1 minute', 'I' || n, 'صنف ' || n, 1, 10, 'active'
    from generate_series(1, 500) as n;
    -- The products of one level are the components of the next.
    insert into public.mfg_bom_lines (tenant_id, created_at, bom_id, component_code, qty)
    select '${owner}', now() + line * interval '1 microsecond', 'b' || n,
      'I' || case when line <= 6 and n <= 500 - 62 then (n / 62 + 1) * 62 + (n * 7 + line * 11) % 62 else 1000 + n * 20 + line end, line
    from generate_series(1, 500) as n, generate_series(1, 20) as line;
    insert into public.mfg_orders (
      id, tenant_id, created_at, number, bom_id, product_code, product_name, qty_planned, due_date, status, qty_good,
      qty_scrap, total_cost, completed_at)
    select 'm' || n, '${owner}', now() - n * interval '1 hour', 'MO-' || n, 'b' || 1 + n % 500, 'I' || 1 + n % 500, 'صنف',
      10, current_date - n / 24, case when n < 60 then 'draft' else 'completed' end, 9, 1, 500, now() - n * interval '1 hour'
    from generate_series(1, 20000) as n;
    insert into public.rest_menu_items (id, tenant_id, name, price, recipe)
    select 'd' || n, '${owner}', 'طبق ' || n, 20, (
      select jsonb_agg(jsonb_build_object('code', 'I' || 2000 + n * 5 + line, 'qty', 0.1)) from generate_series(1, 5) as line)
    from generate_series(1, 120) as n;
    insert into public.rest_tables (tenant_id, code, name) values ('${owner}', 'T1', 'T1');
    insert into public.rest_orders (
      id, tenant_id, created_at, number, kind, table_code, lines, subtotal, vat, total, status, paid_at, payment_method,
      issued, food_cost)
    select 'o' || n, '${owner}', at, 'RO-' || n, 'dine_in', 'T' || n % 40, (
        select jsonb_agg(jsonb_build_object('menu_id', 'd' || dish, 'name', 'طبق ' || dish, 'price', 20, 'qty', 1))
        from generate_series(1 + n % 110, 4 + n % 110) as dish
      ), 80, 12, 92, 'paid', at, 'cash', '[]', 20
    from generate_series(1, 100000) as n, lateral (select now() - n * interval '5 minutes') as moment (at);
    analyze;`,
  )

  for (const [name, read] of [
    ['500 bills of 20 lines, with their costs', () => client.rpc('boms_page').throwOnError()],
    ['  found by a product', () => client.rpc('boms_page', { p_q: 'صنف 77' }).throwOnError()],
    ['20,000 production orders', () => client.rpc('production_orders_page').throwOnError()],
    ['  their board', () => client.rpc('production_figures').throwOnError()],
    ['100,000 restaurant orders', () => client.rpc('restaurant_orders_page').throwOnError()],
    ['  found by a table', () => client.rpc('restaurant_orders_page', { p_q: 'T7' }).throwOnError()],
    ["  today's board", () => client.rpc('restaurant_day').throwOnError()],
  ] as const) {
    report(name, usualAndLongest(await timesOf(async () => read())), 'under 300 ms')
  }

  let count = 0
  const next = () => `bench ${++count}`
  // I1 lies in the first block of bills, so a search for loops below this bill has all the
  // following blocks under it. I40000 is a component of no bill, so there is no loop to find.
  const bill = { product_code: 'I40000', output_qty: 1, lines: [{ component_code: 'I1', qty: 1 }] }
  // `next` is called inside the timed function, so every run saves a bill of its own.
  const saved = await timesOf(async () => client.rpc('save_bom', { p_bom: { ...bill, id: next() } }).throwOnError())
  report(`A bill is saved, without a loop in ${LEVELS} levels`, usualAndLongest(saved), 'under 50 ms')

  /** How long a step takes for something that was prepared before. */
  async function timesOfStep(prepare: () => Promise<string>, step: (id: string) => PromiseLike<unknown>) {
    const times: number[] = []
    for (let run = 0; run < 10; run++) {
      // Each run needs something new, because the step uses it up: an order is started or paid
      // once. The clock starts only after the preparation.
      const id = await prepare()
      const started = performance.now()
      await step(id)
      times.push(performance.now() - started)
    }
    return times.sort((a, b) => a - b)
  }
  const started = await timesOfStep(
    async () => {
      // Bill b7 has 20 lines for an output of 10, so a plan of 10 takes its quantities once. The
      // fill puts 1,000,000 of each item in stock, far more than ten runs can use.
      const order = { id: next(), bom_id: 'b7', qty_planned: 10 }
      await client.rpc('save_production_order', { p_order: order }).throwOnError()
      return order.id
    },
    id => client.rpc('start_production', { p_id: id }).throwOnError(),
  )
  report('An order takes its 20 materials', usualAndLongest(started), 'under 100 ms')
  const paid = await timesOfStep(
    async () => {
      const order = { id: next(), change: 'a', kind: 'takeaway' }
      // The recipe of dish n holds the five items from I(2000 + n * 5 + 1) on, so dishes 1 to 4
      // need 20 different ones, I2006 to I2025. Four dishes at 20 make 80, and with 12 of VAT the
      // 92 that is paid below, as in the orders of the fill.
      const lines = [1, 2, 3, 4].map(dish => ({ menu_id: `d${dish}`, qty: 1 }))
      await client.rpc('save_restaurant_order', { p_order: { ...order, lines } }).throwOnError()
      return order.id
    },
    id =>
      client.rpc('pay_restaurant_order', { p_id: id, p_method: 'cash', p_warehouse: null, p_total: 92 }).throwOnError(),
  )
  report('A payment takes 20 ingredients', usualAndLongest(paid), 'under 100 ms')

  const page = await app.open({ width: 1440 })
  await app.signIn(page, email, login.password)
  await page.getByTestId('sidebar').waitFor()
  await page.getByTestId('sidebar-section-navgrp_restaurant').click()
  await page.getByTestId('sidebar-leaf-restaurant').click()
  await page.getByTestId('restaurant-workspace-tab-orders').click()
  await page.getByTestId('ro-new').click()
  const dish = page.getByTestId(/^ro-item-/).first()
  await dish.waitFor()
  // Runs inside the page, so the times hold no round trips to the browser. The timer after the
  // frame callback lets the drawing finish before the clock is read.
  const presses = await dish.evaluate(async button => {
    const times: number[] = []
    for (let press = 0; press < 10; press++) {
      const began = performance.now()
      button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      await new Promise(requestAnimationFrame)
      await new Promise(drawn => setTimeout(drawn))
      times.push(performance.now() - began)
    }
    return times.sort((a, b) => a - b)
  })
  // The times are sorted, so index 5 is the sixth of ten, the upper of the two middle ones.
  report('A press on one of 120 dishes shows', milliseconds(presses[5]), 'under 50 ms')
  await app.close()
}
