-- What human resources read of one employee, and of what is asked of a department.

-- The money that somebody asked for, was awarded or fined, however that came about, and his latest days. Advances that
-- were never handed over are none.
create function public.employee_profile(p_employee text) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:hr');
  return jsonb_build_object(
    'money', (
      with owing as materialized (select open.id, owed from app.open_items(company) as open where employee_id = p_employee)
      select coalesce(jsonb_agg(to_jsonb(one) || case when type = 'advance' and status ~ '^(approved|settled)' then jsonb_build_object('left', coalesce(
          (select owed from owing where owing.id = one.id), 0)) else '{}' end order by created_at desc, id), '[]')
      from (
        select id, type, 'hr_requests' as source, status, amount,
          coalesce(date_from, app.riyadh_day(created_at)) as date, created_at, details,
          case when type <> 'advance' then requested_by_name end as signed_by
        from public.hr_requests
        where tenant_id = company and employee_id = p_employee and type in ('advance', 'bonus', 'penalty')
          and status not in ('draft', 'cancelled')
        union all
        select id, 'advance', 'requests', case
            when status = 'in_progress' then 'pending'
            when status = 'approved' and round(amount, 2) <= (
              select sum(item.amount) from public.payroll_items as item where tenant_id = company and source_id = request.id)
            then 'settled'
            else status end,
          amount, app.riyadh_day(created_at), created_at, title, null
        from public.requests as request
        where tenant_id = company and requester_employee_id = p_employee and type_code = 'advance'
          and status not in ('draft', 'cancelled') and legacy_hr_request_id is null
          and not exists (
            select from public.request_fulfillments
            where tenant_id = company and request_id = request.id and outcome = 'not_applicable')
        union all
        select id, 'penalty', 'hr_violations', status, amount, occurred_on, created_at, title, created_by
        from jsonb_to_recordset(
          app.optional_rows('hr_violations', company, format(
            'employee_id = %L and amount > 0 and status <> ''cancelled''', p_employee))
        ) as fine (
          id text, status text, amount numeric, occurred_on date, created_at timestamptz, title text, created_by text)
      ) as one),
    'days', (
      select coalesce(jsonb_agg(day order by date desc), '[]')
      from (
        select date, status from public.attendance
        where tenant_id = company and employee_id = p_employee order by date desc limit 30
      ) as day));
end $$;

-- A page of what was asked of a department, the newest first. Drafts are their writers' own.
create function public.department_requests_page(
  p_department text, p_limit integer default 50, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  writer constant text := (app.acting()).id;
begin
  return (
    with listed as not materialized (
      select * from public.hr_requests
      where coalesce(nullif(department, ''), 'hr') = p_department
        and (status <> 'draft' or employee_id is not distinct from writer)
    ),
    page as (select * from listed order by created_at desc, id limit p_limit offset p_offset)
    select jsonb_build_object(
      'count', case when p_sums is not false then (select count(*) from listed) end,
      'rows', case when p_sums is not true then (
        select coalesce(jsonb_agg(to_jsonb(page) - 'tenant_id'), '[]') from page) end));
end $$;
