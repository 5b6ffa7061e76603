/*
 * Fills a new company with 50,000 requests and times what the procedures of the requests view
 * answer to two people: its owner, and a second login that the filling makes a member of its staff
 * with approvals for finance. Afterwards the owner opens the inbox in the browser. The order
 * matters: both logins and the request types must exist before the filling, whose SQL refers to
 * them.
 */
import { openTab } from '../../tests/app'
import { login as account } from './company/companyOfYears'
import { fill, newCompany, openCompanyApp } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/**
 * In the SQL, place counts from 1 up to this, from the oldest to the latest. Of the last 2 %, from
 * 49,001 on, those that 3 doesn't divide are in progress: 667 requests. r49999, which a question
 * below asks for, is one of them, as 49,999 % 3 is 1. A number below 49,999 here would leave that
 * question without its request.
 */
const REQUESTS = 50_000

/** Five years of requests. Most were decided and carried out; of the latest some still wait. */
const years = (company: string, approver: string) => `
  insert into employees (id, tenant_id, name, department)
  select 'e' || place, '${company}', 'Employee ' || place, 'd' || place % 12 from generate_series(1, 300) as place;
  insert into staff_logins (user_id, company_id, staff_id, permissions)
  values ('${approver}', '${company}', 'e1', '{"ver": 2, "approvals": ["finance"]}');

  insert into requests (
    id, tenant_id, created_at, number, type_code, title, details, amount, requester_employee_id, requester_name,
    requester_department, status, stages_snapshot, current_stage, submitted_at, decided_at, carried_out)
  select 'r' || place, '${company}', at, 'REQ-' || to_char(at, 'YYYY') || '-' || lpad(place::text, 6, '0'), code,
    'Request ' || place, repeat('Because. ', 20), place % 900, 'e' || place % 300, 'Employee ' || place % 300,
    'd' || place % 12, status, stages, case when status = 'in_progress' then place % count else count - 1 end, at,
    case when status <> 'in_progress' then at + interval '3 days' end, status = 'approved' and place % 400 > 0
  from (
    select place, now() - (${REQUESTS} - place) * interval '5 years' / ${REQUESTS} as at,
      case when place > ${REQUESTS} * 0.98 and place % 3 > 0 then 'in_progress' when place % 5 = 0 then 'rejected'
        else 'approved' end as status
    from generate_series(1, ${REQUESTS}) as place
  ) as filed
  join (
    select code, stages, jsonb_array_length(stages) as count, row_number() over (order by code) as kind
    from request_types where tenant_id = '${company}'
  ) as type on kind = place % 8 + 1;

  insert into request_steps (tenant_id, request_id, stage_index, department, status, acted_at, acted_by_name, late)
  select tenant_id, id, stage, stages_snapshot -> stage ->> 'department',
    case when status = 'in_progress' and stage = current_stage then 'pending' else 'approved' end,
    case when status <> 'in_progress' or stage < current_stage then created_at + (stage + 1) * interval '1 day' end,
    'Somebody', id like '%7'
  from requests cross join lateral generate_series(0, current_stage) as stage where tenant_id = '${company}';
  insert into request_fulfillments (tenant_id, request_id, outcome, done_by)
  select tenant_id, id, 'done', 'Somebody' from requests where tenant_id = '${company}' and carried_out;
  insert into request_notes (id, tenant_id, created_at, request_id, kind, body, reply_to, created_by)
  select kind || id, tenant_id, created_at + interval '1 day', id, kind, 'Which one?',
    case kind when 'info_reply' then 'info_request' || id end, 'Somebody'
  from requests cross join unnest('{info_request,info_reply,delay_reason}'::text[]) as kind
  where tenant_id = '${company}' and id like '%5' and (kind <> 'info_reply' or id like '%15');`

/** What the requests view asks, of an administrator and of somebody who decides for one department. */
export default async function requests(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const { backend } = app
  const { client: owner, owner: company, email } = await newCompany(backend)
  const { client: approver, owner: login } = await newCompany(backend)
  // The filling joins each request with its type by place % 8 + 1. This needs eight types: a
  // request whose number finds none is dropped by the join, without an error.
  await owner.rpc('ensure_default_request_types').throwOnError()
  await fill(backend, years(company, login))

  // Each entry holds the procedure, its arguments and perhaps a target; without one the report
  // gets undefined.
  const questions = {
    'What waits for me, among 50,000 requests': ['requests_inbox', {}, 'under 50 ms'],
    '  the list of it': ['requests_page', { p_list: 'approvals' }, 'under 300 ms'],
    '  what is to be carried out': ['requests_page', { p_list: 'fulfil' }],
    '  all that I may see': ['requests_page', { p_list: 'all', p_sums: false }],
    '    how many these are': ['requests_page', { p_list: 'all', p_sums: true }],
    '    a search': ['requests_page', { p_list: 'all', p_q: 'request 4711' }],
    '  one request': ['request_detail', { p_id: 'r49999' }],
    '  the dashboard': ['requests_dashboard', {}],
    '  the oversight': ['requests_oversight', {}],
    '    its first page': ['requests_oversight_page', { p_sums: false }],
  } as const
  for (const [name, [procedure, args, target]] of Object.entries(questions)) {
    for (const [who, client] of Object.entries({ administrator: owner, finance: approver })) {
      // The oversight is asked only as the administrator. Two of the ten questions fall away for
      // finance, and 18 figures remain.
      if (who === 'finance' && procedure.startsWith('requests_oversight')) continue
      // Nine runs at most, of which the fifth fastest is the usual one. After 700 ms, warming up
      // included, three are enough. throwOnError makes a refused call end the bench, where it
      // would else pass for a quick answer.
      const times = await timesOf(async () => client.rpc(procedure, args).throwOnError(), 9)
      report(`${name}${who === 'finance' ? ' (finance)' : ''}`, usualAndLongest(times), target)
    }
  }

  const page = await app.open()
  await app.signIn(page, email, account.password)
  await page.getByTestId('sidebar-leaf-requests').click()
  const opened: number[] = []
  // Goes to another tab first and waits for it, outside the measured time, so that each click
  // opens the inbox anew.
  for (let run = 0; run < 9; run++) {
    await openTab(page, 'req-tab-verify')
    await page.getByTestId('req-verify').waitFor()
    const started = performance.now()
    await openTab(page, 'req-tab-approvals')
    await page.getByTestId('req-row').first().waitFor()
    opened.push(performance.now() - started)
  }
  // usualAndLongest reads the middle and the last number, so it needs them in order.
  opened.sort((a, b) => a - b)
  report('The inbox, from the click on', usualAndLongest(opened), 'under 300 ms')
  await app.close()
}
