-- What human resources see at a glance, and how much leave everybody has had.

-- Other leave of the same person on the days of a request: asked for twice, or for days that he has already.
create function app.leave_overlaps(p_tenant uuid, p_request text) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'from', lower(other.period), 'to', upper(other.period) - 1, 'granted', other.is_granted) order by other.period), '[]')
    from app.leaves(p_tenant) as asked join app.leaves(p_tenant) as other
      on other.request_id <> asked.request_id and other.period && asked.period
      and coalesce(other.employee_id, other.employee_name) = coalesce(asked.employee_id, asked.employee_name)
    where asked.request_id = p_request);
end $$;

-- The same for whoever sees the request.
create function public.leave_overlaps(p_request text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when app.reads_request(p_request) then app.leave_overlaps(app.tenant_id(), p_request) else '[]' end;
end $$;

create function app.reads_request(p_request text) returns boolean
language plpgsql stable set search_path = '' as $$
declare
  me constant app.person := app.acting();
begin
  return exists (
      select from public.requests as request
      where id = p_request and tenant_id = app.tenant_id() and app.sees_request(me, request))
    or exists (
      select from public.hr_requests as request
      where id = p_request and tenant_id = app.tenant_id() and (app.is_own(me, employee_id) or me.id is null or me.is_admin
        or app.may('view:hr') or coalesce(nullif(department, ''), 'hr') = any (me.approves)));
end $$;

-- The days of leave that everybody had, and those that still wait for a decision. Days that were granted twice were had once,
-- and overtime that brings leave in place of pay adds to what was earned. Whoever left and was hired again begins anew. Who is
-- known by name only has no id.
create function app.leave_sums(p_tenant uuid)
returns table (employee_id text, employee_name text, used numeric, pending numeric, earned numeric)
language plpgsql stable set search_path = '' set jit = off as $$
#variable_conflict use_column
begin
  return query
  with again as materialized (
    select person.id, hire_date from app.employees as person
    where tenant_id = p_tenant and exists (
      select from public.employee_offboardings as leaving
      where tenant_id = p_tenant and employee_id = person.id and status = 'settled' and last_day < person.hire_date)
  ),
  taken as (
    select employee_id, case when employee_id is null then employee_name end as employee_name,
      coalesce(sum(days) filter (where is_granted), 0) as used,
      coalesce(sum(days) filter (where not is_granted), 0) as pending,
      coalesce(sum(upper(period) - lower(period)) filter (where is_granted), 0) as granted,
      range_agg(period) filter (where is_granted) as periods
    from app.leaves(p_tenant) as asked
    where not exists (select from again where again.id = asked.employee_id and upper(period) <= hire_date)
    group by 1, 2
  ),
  gained as (
    select employee_id, sum(leave_days) as days from public.payroll_days as paid
    where tenant_id = p_tenant and leave_days > 0
      and not exists (select from again where again.id = paid.employee_id and date_to < hire_date)
    group by 1
  )
  select coalesce(taken.employee_id, gained.employee_id), employee_name,
    coalesce(used - granted + (select coalesce(sum(upper(once) - lower(once)), 0) from unnest(periods) as once), 0),
    coalesce(pending, 0), coalesce(gained.days, 0)
  from taken full join gained on gained.employee_id = taken.employee_id;
end $$;

create function public.leave_taken() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:hr');
  return (
    select coalesce(jsonb_agg(
      to_jsonb(person) - 'earned' || case when earned > 0 then jsonb_build_object('earned', earned) else '{}' end), '[]')
    from app.leave_sums(app.tenant_id()) as person);
end $$;

-- The dashboard of human resources, as of today. Its lists name the employees by id: the page has the register.
create function public.hr_dashboard() returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  me constant app.person := app.acting();
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  vacancies integer := 0;
  figures jsonb;
begin
  perform app.demand('view:hr');
  if to_regclass('public.hiring_requests') is not null then
    select count(*) into vacancies from public.hiring_requests where tenant_id = company and status = 'pending_hr';
  end if;

  with staff as materialized (
    select employee.id, name, coalesce(nullif(department, ''), '—') as department, hire_date,
      -- Both stay until the new one is entered.
      iqama_expiry <= today + 60 as iqama, passport_expiry <= today + 60 as passport,
      kafala_end between today and today + 60 as kafala, day.status,
      employee.id in (select employee_id from app.leaves(company, today) where is_granted and employee_id is not null) as away
    from app.employees as employee
    left join public.attendance as day
      on day.tenant_id = company and day.employee_id = employee.id and day.date = today
    where employee.tenant_id = company and active is not false
  ),
  counts as (
    select count(*) as total,
      count(*) filter (where date_trunc('month', hire_date) = date_trunc('month', today)) as "newThisMonth",
      count(*) filter (where status = 'present') as present,
      count(*) filter (where status = 'absent') as absent,
      count(*) filter (where away and status is distinct from 'present') as "onLeave",
      count(*) filter (where iqama) as iqama, count(*) filter (where passport) as passport,
      count(*) filter (where kafala) as kafala, count(*) filter (where hire_date is null) as "missingHireDate",
      coalesce(jsonb_agg(id) filter (where date_trunc('month', hire_date) = date_trunc('month', today)), '[]') as joined,
      coalesce(jsonb_agg(id) filter (where away), '[]') as away
    from staff
  )
  select to_jsonb(counts) || jsonb_build_object(
    'today', today, 'pendingHiring', vacancies,
    'departments', (
      select coalesce(jsonb_agg(ranked), '[]') from (
        select department as name, count(*) as value from staff group by 1 order by 2 desc, 1 limit 6) as ranked),
    'anniversaries', (
      select coalesce(jsonb_agg(reached), '[]') from (
        select id, name, department, extract(year from day)::integer - extract(year from hire_date)::integer as years,
          day - today as days
        from staff
        cross join lateral (
          -- Who began on 29 February has it on 1 March in other years.
          select (make_date(extract(year from today)::integer, extract(month from hire_date)::integer, 1)
            + extract(day from hire_date)::integer - 1) as here,
            (make_date(extract(year from today)::integer + 1, extract(month from hire_date)::integer, 1)
            + extract(day from hire_date)::integer - 1) as later
        ) as dates
        cross join lateral (select case when here < today then later else here end as day) as next
        where hire_date is not null and day - today <= 30 and extract(year from day) > extract(year from hire_date)
        order by days, name limit 5) as reached))
  into figures from counts;

  return figures || (
    select jsonb_build_object(
      'openRequests', count(*), 'leaveApprovals', count(*) filter (where type_code = 'leave'))
    from public.requests as request
    where tenant_id = company and status = 'in_progress' and app.sees_request(me, request)
  ) || jsonb_build_object(
    'departmental', (select count(*) from app.followed_requests(me) where awaits is not null),
    'recent', (
      select coalesce(jsonb_agg(listed), '[]') from (
        select id, requester_name, type_code, status, (
          select jsonb_build_object('ar', name_ar, 'en', name_en) from public.request_types
          where tenant_id = company and code = type_code) as type
        from (
          select id, created_at, requester_name, type_code, status
          from public.requests as request
          where tenant_id = company and status <> 'draft' and app.sees_request(me, request)
          union all
          -- What phones ask human resources for.
          select id, created_at, employee_name, asked.type, case
            when status in ('rejected', 'rejected_with_reason') then 'rejected'
            when status = 'cancelled' then 'cancelled'
            when status like 'pending%' or status = 'dept_approved' then 'in_progress'
            else 'approved' end
          from public.hr_requests as asked
          where tenant_id = company and coalesce(nullif(department, ''), 'hr') = 'hr' and status <> 'draft'
            and asked.type not in ('bonus', 'penalty') -- nobody asked for these
            and not exists (select from public.requests where tenant_id = company and legacy_hr_request_id = asked.id)
        ) as request
        order by created_at desc, id limit 5) as listed));
end $$;

-- The working lives of the sample company's people: one contract ends soon, one person leaves.
create function app.sample_personnel(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
begin
  insert into public.employee_contracts (
    id, employee_id, employee_name, contract_type, start_date, end_date, probation_end, basic_salary, allowances, status,
    terminated_on)
  select 'demo-' || gen_random_uuid(), staff.id, name, kind, today + starts, today + ends, today + tried, salary,
    coalesce(housing_allowance, 0) + coalesce(transport_allowance, 0), status,
    case status when 'terminated' then today + ends end
  from (values
    (1, 'open', -1900, null, null, 'active'),
    (2, 'fixed', -330, 34, null, 'active'),
    (3, 'fixed', -800, -71, null, 'terminated'),
    (3, 'fixed', -70, 294, 9, 'active'),
    (4, 'fixed', -135, 229, null, 'active')
  ) as contract (at, kind, starts, ends, tried, status)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.employee_assets (
    id, employee_id, employee_name, asset_name, category, serial_no, issued_date, condition_out, condition_in, returned_date,
    status)
  select 'demo-' || gen_random_uuid(), staff.id, name, asset, kind, serial, today - ago, 'جديد', came, today - back,
    case when back is null then 'issued' else 'returned' end
  from (values
    (1, 'سيارة الفرع', 'vehicle', 'VH-2207', 400, null, null),
    (2, 'حاسب محمول 14 بوصة', 'laptop', 'LT-10482', 320, null, null),
    (4, 'حاسب محمول 14 بوصة', 'laptop', 'LT-10517', 130, null, null),
    (5, 'مفاتيح المستودع', 'card_keys', null, 300, 20, 'سليمة'),
    (5, 'جوال العمل', 'phone', 'PH-3391', 300, null, null)
  ) as held (at, asset, kind, serial, ago, back, came)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.employee_offboardings (
    id, employee_id, employee_name, reason, notice_date, last_day, deductions, hire_date, years_of_service, final_wage,
    eosb_amount, net_amount, clearance, status)
  select 'demo-' || gen_random_uuid(), id, name, 'contract_end', today - 30, last, 0, hire_date, round(years, 3), wage, award,
    award, (
      select jsonb_agg(jsonb_build_object('key', key, 'done', key in ('handover', 'finance')))
      from unnest('{custody,handover,accounts,finance,exit}'::text[]) as key), 'open'
  from app.employees as staff
  cross join lateral (
    select today + 15 as last, app.served_years(hire_date, today + 15) as years,
      salary + housing_allowance + transport_allowance + other_allowance as wage) as service
  cross join lateral (select app.end_of_service_award(wage, hire_date, last, 'contract_end') as award) as due
  where tenant_id = company and employee_code = 'DEMO-5';

  insert into public.performance_goals (
    id, employee_id, employee_name, title, period, unit, target_value, current_value, weight, status)
  select 'demo-' || gen_random_uuid(), staff.id, name, goal, to_char(today, 'YYYY-"Q"Q'), unit, target, reached, weight, status
  from (values
    (1, 'زيادة مبيعات الفرع', 'ريال', 250000, 182000, 3, 'active'),
    (1, 'خفض أيام التحصيل', 'يوم', 10, 4, 1, 'active'),
    (2, 'إقفال الشهر خلال خمسة أيام', 'شهر', 3, 3, 1, 'done'),
    (3, 'جرد المستودع دون فروق', 'جرد', 4, 3, 1, 'active')
  ) as goal (at, goal, unit, target, reached, weight, status)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.performance_reviews (
    id, employee_id, employee_name, period, quality, productivity, teamwork, attendance, initiative, strengths, improvements,
    reviewer)
  select 'demo-' || gen_random_uuid(), staff.id, name, to_char(today - 180, 'YYYY-"H"') || ceil(extract(month from today - 180) / 6),
    scores[1], scores[2], scores[3], scores[4], scores[5], 'دقيق في مواعيده', 'توثيق ما يُنجَز', 'خالد الشمري'
  from (values (2, '{5,4,5,5,4}'::integer[]), (3, '{4,4,3,5,3}'), (4, '{4,5,5,4,4}')) as review (at, scores)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.training_courses (
    id, title, provider, start_date, end_date, hours, cost_per_person, location, attendees, status)
  select 'demo-' || gen_random_uuid(), title, provider, today + starts, today + starts + 1, hours, cost, 'قاعة الاجتماعات', (
      select jsonb_agg(jsonb_build_object('employee_id', id, 'name', name, 'passed', starts < 0 and employee_code <> 'DEMO-5'))
      from app.employees where tenant_id = company and employee_code in ('DEMO-3', 'DEMO-4', 'DEMO-5')), case when starts < 0 then 'completed' else 'planned' end
  from (values
    ('السلامة في المستودعات', 'مركز الأمان للتدريب', -40, 12, 450),
    ('خدمة العملاء', 'معهد المهارات', 21, 8, 300)
  ) as course (title, provider, starts, hours, cost);
end $$;
