-- What employees look up on their phones: their own record, their colleagues, and what the company tells everybody.

-- Since when an employee knows a category of the company's news.
create table app.mobile_feed_seen (
  employee_id text not null references app.employees (id) on delete cascade deferrable initially deferred,
  category text not null,
  seen_at timestamptz not null default now(),
  primary key (employee_id, category)
);
alter table app.mobile_feed_seen enable row level security;

-- The employee himself ------------------------------------------------------------------------------------------------

-- How much leave he has earned by now, the caller works out.
create function public.mobile_profile(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
begin
  return jsonb_build_object(
    'today', app.riyadh_day(),
    'name', me.name,
    'code', coalesce(nullif(me.employee_code, ''), me.code),
    'job_title', app.title_of(me),
    'department', me.department, 'manager', me.manager_name, 'hire_date', me.hire_date, 'phone', me.phone, 'email', me.email,
    -- Old requests know him by his name only.
    'leave', (
      select jsonb_build_object('used', coalesce(sum(used), 0), 'pending', coalesce(sum(pending), 0),
        'earned', coalesce(sum(earned), 0))
      from app.leave_sums(me.tenant_id)
      where employee_id = me.id or employee_id is null and employee_name = me.name),
    'docs', (
      select coalesce(jsonb_agg(jsonb_build_object('key', key, 'expiry', expiry) order by expiry), '[]')
      from (values ('iqama', me.iqama_expiry), ('passport', me.passport_expiry), ('kafala', me.kafala_end))
        as paper (key, expiry)
      where expiry is not null),
    'supervisors', (select coalesce(jsonb_agg(name order by name), '[]') from app.supervisors_of(me)));
end $$;

-- The days of a month on which he came or was absent, the latest first.
create function public.mobile_att_month(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  first constant text := (p ->> 'ym') || '-01';
begin
  if not app.is_period(first, first) then
    raise exception 'bad_date';
  end if;
  return (
    select jsonb_build_object(
      'rows', coalesce(jsonb_agg(jsonb_build_object('date', date, 'check_in', check_in, 'check_out', check_out,
        'worked', worked_minutes, 'late', late_minutes, 'early', early_leave_minutes) order by date desc), '[]'),
      'summary', jsonb_build_object('days', count(check_in), 'late_days', count(*) filter (where late_minutes > 0),
        'late_minutes', coalesce(sum(late_minutes), 0)))
    from (
      select date, check_in, check_out, worked_minutes, paid.late_minutes, paid.early_leave_minutes
      from app.counted_days(me.tenant_id, first::date, app.month_end(p ->> 'ym'), me.id) as paid
      join public.attendance as day using (employee_id, date)
      where day.tenant_id = me.tenant_id and check_in is not null
      union all
      -- Pay is less by these.
      select date, null, null, null, null, null
      from app.absences(me.tenant_id, first::date, app.month_end(p ->> 'ym'), me.id)
    ) as days);
end $$;

create function public.mobile_payslips(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
begin
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(jsonb_build_object('month', month, 'net', line -> 'net', 'overtime', line -> 'overtime',
      'bonus', line -> 'bonus', 'gosi', line -> 'gosi_employee', 'advance', line -> 'advance_deduction',
      'penalty', line -> 'penalty', 'late_deduction', line -> 'late_deduction', 'absence', line -> 'absence_deduction',
      'wage', app.figure(line ->> 'salary') + app.figure(line ->> 'housing_allowance')
        + app.figure(line ->> 'transport_allowance') + app.figure(line ->> 'other_allowance'),
      'period', line -> 'period') order by month desc, created_at desc), '[]')
    from public.payroll cross join lateral jsonb_path_query(
      details, '$[*] ? (@.employee_id == $me)', jsonb_build_object('me', me.id)) as line
    where tenant_id = me.tenant_id));
end $$;

-- Holidays of the last months and all to come: those still to come first.
create function public.mobile_holidays(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  today constant date := app.riyadh_day();
begin
  return jsonb_build_object('today', today, 'items', (
    select coalesce(jsonb_agg(jsonb_build_object('id', id, 'name', name, 'from', date_from, 'to', date_to, 'note', null)
      order by date_to < today, abs(date_from - today), id), '[]')
    from public.mobile_holidays where tenant_id = me.tenant_id and date_to > today - 365));
end $$;

-- What changes his next days, beside the shifts.
create function public.mobile_week(p_device text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  today constant date := app.riyadh_day();
begin
  return jsonb_build_object(
    'holidays', (
      select coalesce(jsonb_agg(jsonb_build_object('name', name, 'from', date_from, 'to', date_to)), '[]')
      from public.mobile_holidays where tenant_id = me.tenant_id and date_to >= today and date_from < today + 7),
    'overtime', (
      select coalesce(jsonb_agg(jsonb_build_object('date', date, 'minutes', minutes, 'source', source)), '[]')
      from app.mobile_overtime
      where employee_id = me.id and status = 'approved' and date between today and today + 6));
end $$;

-- The company ---------------------------------------------------------------------------------------------------------

create function public.mobile_directory(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
begin
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(jsonb_build_object('id', id, 'name', name,
      'job_title', app.title_of(colleague), 'department', trim(department), 'phone', trim(phone),
      'extension', trim(extension), 'email', trim(email)) order by name, id), '[]')
    from app.employees as colleague
    where tenant_id = me.tenant_id and active is not false and directory_visible is not false and trim(name) <> ''));
end $$;

-- What the company tells an employee in a category, and since when it does.
create function app.phone_feed(p_person app.employees, p_category text) returns table (told_at timestamptz, item jsonb)
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := p_person.tenant_id;
  today constant date := app.riyadh_day();
begin
  if p_category in ('news', 'decisions') then
    return query
    select greatest(changed_at, app.day_start(starts_on)), jsonb_build_object('id', id,
      'title', title, 'body', body, 'by', created_by,
      'from', coalesce(starts_on, app.riyadh_day(created_at)))
    from public.announcements
    where tenant_id = company and active is not false and (kind is not distinct from 'decree') = (p_category = 'decisions')
      and coalesce(starts_on, today) <= today and coalesce(ends_on, today) >= today
    order by 1 desc limit 100;
  elsif p_category = 'jobs' then
    return query
    select coalesce(published_at, decided_at, created_at), jsonb_build_object('id', id, 'title', job_title,
      'description', description, 'requirements', requirements, 'department', department, 'location', location,
      'type', employment_type, 'vacancies', vacancies_count, 'closing', closing_date,
      'url', case when external_url like 'https://%' then external_url end)
    from app.hiring_requests
    where tenant_id = company and status = 'approved' and coalesce(closing_date, today) >= today
    order by 1 desc limit 100;
  elsif p_category = 'meetings' then
    return query
    select changed_at, jsonb_build_object('id', id, 'title', title, 'starts_at', starts_at,
      'minutes', coalesce(nullif(duration_min, 0), 30), 'emergency', coalesce(emergency, false),
      'link', case when link like 'https://%' then link end)
    from public.meetings
    where tenant_id = company and status is distinct from 'cancelled'
      and starts_at > now() - make_interval(mins => coalesce(nullif(duration_min, 0), 30))
      and (audience = 'all' or created_by_id = p_person.id
        or audience in (select room from app.rooms() where rights && app.granted(p_person.permissions))
        or exists (
          select from public.staff_logins
          where company_id = company and staff_id = p_person.id and active and staff_logins.is_admin))
    order by starts_at limit 100;
  elsif p_category in ('celebrations', 'achievements') then
    return query
    select created_at, jsonb_build_object('id', id, 'title', title, 'person', person_name, 'occasion', occasion,
      'note', note, 'date', event_date)
    from public.milestones
    where tenant_id = company and kind = case p_category when 'celebrations' then 'personal' else 'project' end
    order by coalesce(event_date, created_at) desc limit 40;
  else
    raise exception 'bad_request';
  end if;
end $$;

-- After a month nothing is new any more, also for whoever never looked.
create function app.feed_seen(p_person app.employees, p_category text) returns timestamptz
language plpgsql stable set search_path = '' as $$
begin
  return greatest(now() - interval '30 days', (
    select seen_at from app.mobile_feed_seen where employee_id = p_person.id and category = p_category));
end $$;

-- How much of each category an employee hasn't seen.
create function app.phone_feed_counts(p_person app.employees) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return (
    select jsonb_object_agg(category, (
      select count(*) from app.phone_feed(p_person, category) where told_at > app.feed_seen(p_person, category)))
    from unnest('{news,decisions,jobs,meetings,celebrations,achievements}'::text[]) as category);
end $$;

-- A category for its reader, who has seen it then.
create function public.mobile_feed(p_device text, p jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  shown constant text := coalesce(p ->> 'cat', '');
  seen constant timestamptz := app.feed_seen(me, shown);
  items jsonb;
begin
  select coalesce(jsonb_agg(item || jsonb_build_object('new', told_at > seen) order by place), '[]') into items
  from app.phone_feed(me, shown) with ordinality as told (told_at, item, place);
  insert into app.mobile_feed_seen (employee_id, category) values (me.id, shown)
  on conflict (employee_id, category) do update set seen_at = now();
  return jsonb_build_object('items', items);
end $$;

revoke execute on function
  public.mobile_profile, public.mobile_att_month, public.mobile_payslips, public.mobile_holidays, public.mobile_week,
  public.mobile_directory, public.mobile_feed
  from authenticated;
