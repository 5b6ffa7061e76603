/*
 * Adds a new company to the ten-year database, fills its marketing tables and times the dashboard,
 * the calendar and one campaign as its owner. The campaigns' ids are built from the owner's id and
 * a number, which is how spend, leads, tasks and the last question find them.
 */
import { fill, newCompany, openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

const CAMPAIGNS = 5000
const SPEND = 50_000
const LEADS = 200_000

/** Marketing of ten years: its dashboard and a month of its calendar. */
export default async function marketing(report: Report): Promise<void> {
  const { backend } = await openCompany()
  const { client, owner } = await newCompany(backend)
  // Campaigns start up to 3,333 days back, and spend reaches as far: 50,000 / 15. Leads go back
  // 3,472 days at 25 minutes each. Every ninth lead has no campaign, and every twentieth is won.
  // Only the first 20 campaigns are active.
  await fill(
    backend,
    `
    insert into marketing_campaigns (id, tenant_id, name, channel, status, budget, start_date, end_date)
    select '${owner}' || n, '${owner}', 'حملة رقم ' || n, (array['sms', 'email', 'print', 'search_ads'])[1 + n % 4],
      case when n > 20 then 'completed' else 'active' end, 1000 + n % 900, current_date - n * 2 / 3,
      current_date - n * 2 / 3 + 14
    from generate_series(1, ${CAMPAIGNS}) as n;
    insert into marketing_spend (tenant_id, campaign_id, amount, spend_date)
    select '${owner}', '${owner}' || 1 + n % ${CAMPAIGNS}, 50 + n % 100, current_date - n / 15
    from generate_series(1, ${SPEND}) as n;
    insert into crm_leads (tenant_id, created_at, name, campaign_id, status, est_value, customer_id)
    select '${owner}', now() - n * interval '25 minutes', 'عميل محتمل ' || n,
      case when n % 9 > 0 then '${owner}' || 1 + n % ${CAMPAIGNS} end, case when n % 20 = 0 then 'won' else 'contacted' end,
      n % 5000, case when n % 20 = 0 then 'c' end
    from generate_series(1, ${LEADS}) as n;
    insert into marketing_content_items (tenant_id, title, publish_date)
    select '${owner}', 'منشور رقم ' || n, current_date + 30 - n / 10 from generate_series(1, 30000) as n;
    insert into marketing_tasks (tenant_id, campaign_id, title, due_date, status)
    select '${owner}', '${owner}' || 1 + n % ${CAMPAIGNS}, 'مهمة رقم ' || n, current_date + 30 - n / 10,
      case when n > 400 then 'done' else 'todo' end
    from generate_series(1, 30000) as n;`,
  )

  // A date so many days from now, in UTC because toISOString gives that.
  const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10)
  const figures = await timesOf(async () => client.rpc('marketing_figures').throwOnError())
  report(`Marketing dashboard over ${CAMPAIGNS} campaigns`, usualAndLongest(figures), 'under 500 ms')
  const year = { p_from: day(-365), p_to: day(0) }
  const period = await timesOf(async () => client.rpc('marketing_figures', year).throwOnError())
  report('  of a year', usualAndLongest(period), 'under 500 ms')
  // With both ends included these are 21 + 1 + 20 = 42 days, the six weeks that a month's sheet
  // can show.
  const weeks = { p_from: day(-21), p_to: day(20) }
  const month = await timesOf(async () => client.rpc('marketing_calendar', weeks).throwOnError())
  report('A month of the marketing calendar', usualAndLongest(month), 'under 200 ms')
  // Campaign 7 is an active one. Leads 6, 5006, 10006 and so on fall to it, 40 in all, less the
  // four whose number divides by 9: 36.
  const one = { p_id: `${owner}7` }
  report(
    'One campaign with its leads',
    usualAndLongest(await timesOf(async () => client.rpc('campaign_details', one).throwOnError())),
  )
  await backend.close()
}
