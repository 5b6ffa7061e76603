-- What pages show of requests: a page of a list, what waits for whoever works, one request whole, and figures. Nobody
-- reads all of them, and each answer holds only what its reader may see.

-- Since when a request waits at its stage, and by how many hours it is late there; null while it is in time. It becomes
-- part of the queries that ask; "case" in its body would keep the service's own tool from reading this file.
create function app.stage_clock(request public.requests, p_at timestamptz)
returns table (since timestamptz, hours_late numeric)
language sql stable
begin atomic
  select began, (
    select floor(extract(epoch from p_at - began) / 3600 - hours) where began < p_at - hours * interval '1 hour')
  from (
    select (request.stages_snapshot -> request.current_stage ->> 'sla_hours')::numeric as hours, (
      select coalesce(
        (select acted_at from public.request_steps
         where request_id = request.id and stage_index = request.current_stage - 1),
        request.submitted_at,
        (select request.created_at where request.current_stage = 0))
      where request.status = 'in_progress') as began
  ) as stage;
end;

-- The types that the caller's departments carry out.
create function app.types_to_fulfil(me app.person) returns text[]
language plpgsql stable set search_path = '' as $$
begin
  return array(
    select code from public.request_types
    where tenant_id = app.tenant_id() and target_module <> 'none'
      and (me.is_admin or app.department_of(target_module) = any (me.approves)));
end $$;

-- A departmental request as the workflow would call its state.
create function app.workflow_status(p_status text) returns text
language sql immutable
return case
  when p_status in ('draft', 'cancelled') then p_status
  when p_status in ('approved', 'approved_and_active', 'final_approved', 'settled') then 'approved'
  when p_status in ('rejected', 'rejected_with_reason') then 'rejected'
  else 'in_progress'
end;

-- Departmental requests beside those of the workflow, in the columns of a list. What was carried over stands there already,
-- and nobody asked for a bonus or a fine.
create function app.departmental_requests(p_company uuid) returns table (
  request public.requests, asked public.hr_requests, id text, created_at timestamptz, number text, title text,
  requester_name text, status text, type_code text, amount numeric, decided_at timestamptz, waiting_since timestamptz,
  hours_late numeric
)
language sql stable
begin atomic
  select null::public.requests, asked, asked.id, asked.created_at, '#' || upper(right(asked.id, 6)),
    coalesce(asked.details, ''), asked.requested_by_name, state, asked.type, asked.amount,
    (select asked.last_step_at where state in ('approved', 'rejected')),
    (select coalesce(asked.dept_approved_at, asked.created_at) where state = 'in_progress'), null::numeric
  from public.hr_requests as asked cross join lateral (select app.workflow_status(asked.status) as state) as known
  where asked.tenant_id = p_company and asked.type not in ('bonus', 'penalty') and not exists (
    select from public.requests as carried
    where carried.tenant_id = asked.tenant_id and carried.legacy_hr_request_id = asked.id);
end;

-- One of them as a list shows those of the workflow: its department decides first, and then an administrator.
create function app.listed_departmental(
  me app.person, asked public.hr_requests, p_number text, p_status text, p_decided timestamptz, p_since timestamptz
) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  is_late_stage constant boolean := num_nonnulls(asked.dept_approved_by, asked.dept_approved_at) > 0;
  words constant text := coalesce(nullif(asked.rejection_reason, ''), nullif(asked.dept_remarks, ''));
begin
  return jsonb_build_object(
    'id', asked.id, 'created_at', asked.created_at, 'number', p_number, 'type_code', asked.type,
    'title', coalesce(asked.details, ''), 'amount', nullif(asked.amount, 0), 'currency_code', 'SAR',
    'requester_employee_id', asked.employee_id, 'requester_name', coalesce(asked.requested_by_name, ''),
    'requester_department', null, 'status', p_status, 'carried_out', false,
    'date_from', asked.date_from, 'date_to', asked.date_to,
    'stages_snapshot', jsonb_build_array(
      jsonb_build_object('key', 'department', 'department', coalesce(nullif(asked.department, ''), 'hr')),
      '{"key": "owner", "department": "owner"}'::jsonb),
    'current_stage', is_late_stage::integer, 'submitted_at', asked.created_at, 'decided_at', p_decided,
    'waiting_since', p_since, 'hours_late', null, 'is_mine', asked.employee_id is not distinct from me.id,
    'target_module', 'none',
    'steps', case when p_status = 'rejected' then jsonb_build_array(jsonb_build_object(
      'stage_index', is_late_stage::integer, 'status', 'rejected', 'remarks', words)) else '[]' end);
end $$;

-- One page of a list: 'mine', 'approvals' (what waits for the caller's decision), 'fulfil' (approved, to be carried out),
-- 'late' (the caller's departments aside), 'departments' (the departmental ones that he filed or decides on) or 'all' of the
-- workflow. `p_at` is the moment by which they are late.
create function public.requests_page(
  p_list text default 'all', p_status text default null,
  p_q text default null, -- part of the number, the title, the requester's name or the type
  p_type text default null, p_overdue boolean default null,
  p_sort text default 'created_at', p_dir text default 'desc',
  p_limit integer default 50, p_offset integer default 0, p_sums boolean default null,
  p_at timestamptz default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  me constant app.person := app.acting();
  sought constant text := app.search_pattern(p_q);
  answer jsonb;
begin
  execute format(
    $query$
      with found as not materialized (
        select * from (%s) as listed
        where ($4 is null or status = $4) and ($5 is null or type_code = $5)
          and ($6 is null or (status = 'in_progress' and hours_late is not null) = $6)
          and ($7 is null or concat_ws(' ', number, title, requester_name, type_code) ~* $7)
      )
      select jsonb_build_object(
        'rows', case when $8 is not true then (
          select coalesce(jsonb_agg(case
            when (asked).id is null then app.listed_request($2, request, waiting_since, hours_late)
            else app.listed_departmental($2, asked, number, status, decided_at, waiting_since) end order by place), '[]')
          from (
            select *, row_number() over () as place
            from (select * from found order by %I %s, id limit $9 offset $10) as page
          ) as numbered) end,
        'count', case when $8 is not false then (select count(*) from found) end,
        'summary', null)
    $query$,
    concat_ws(' union all ',
      case when p_list <> 'departments' then format(
        $query$
          select request, null::public.hr_requests as asked, request.id, created_at, number, title, requester_name, status,
            type_code, amount, decided_at, since as waiting_since, hours_late
          from public.requests as request cross join lateral app.stage_clock(request, $3) as clock
          where tenant_id = $1 and %s
        $query$,
        case p_list
          when 'mine' then 'app.is_mine($2, request)'
          when 'approvals' then $rule$status = 'in_progress'
            and app.authority($2, request) not in ('not_open', 'self_approval', 'not_authorised')$rule$
          when 'fulfil' then $rule$status = 'approved' and not carried_out and type_code = any ($11)$rule$
          when 'late' then $rule$status = 'in_progress' and hours_late is not null and app.sees_request($2, request)
            and app.authority($2, request) in ('not_open', 'self_approval', 'not_authorised')$rule$
          else 'app.sees_request($2, request)'
        end) end,
      case when p_list in ('mine', 'departments') then
        'select * from app.departmental_requests($1) where (asked).employee_id is not distinct from ($2).id'
        || case p_list when 'departments' then $rule$ or status <> 'draft' and (
          ($2).is_admin or coalesce(nullif((asked).department, ''), 'hr') = any (($2).approves))$rule$ else '' end
      end),
    coalesce(substring(p_sort from '^(number|title|requester_name|status|type_code|amount|waiting_since|decided_at)$'),
      'created_at'),
    case when p_dir = 'asc' then 'asc' when p_sort in ('amount', 'waiting_since', 'decided_at') then 'desc nulls last' else 'desc' end)
  into answer
  using app.tenant_id(), me, coalesce(p_at, now()), p_status, p_type, p_overdue, sought, p_sums, least(p_limit, 1000), p_offset,
    app.types_to_fulfil(me);
  return answer;
end $$;

create function app.listed_request(me app.person, request public.requests, p_since timestamptz, p_hours_late numeric)
returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return to_jsonb(request) - '{tenant_id,details,payload,rejection_reason,legacy_hr_request_id}'::text[]
    || jsonb_build_object(
      'waiting_since', p_since, 'hours_late', p_hours_late, 'is_mine', app.is_mine(me, request),
      'maintenance_kind', request.payload ->> 'maintenance_kind', -- an emergency doesn't look like a cleaning
      'date_from', request.payload ->> 'date_from', 'date_to', request.payload ->> 'date_to',
      'target_module', coalesce(app.target_of(request), 'none'));
end $$;

-- What waits for whoever works, and what they wait for: how many, and the newest of each.
create function public.requests_inbox() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.person := app.acting();
  company constant uuid := app.tenant_id();
  inbox jsonb := '{"counts": {}}';
  list text;
  page jsonb;
  asked text[] := '{}';
begin
  foreach list in array '{approvals,fulfil,mine,late}'::text[] loop
    page := case when list <> 'late' or me.is_admin
      then public.requests_page(list, case list when 'mine' then 'in_progress' end, p_limit => 5)
      else '{"rows": [], "count": 0}' end;
    inbox := jsonb_set(inbox || jsonb_build_object(list, page -> 'rows'), array['counts', list], page -> 'count');
  end loop;
  if to_regclass('public.request_notes') is not null then
    asked := array(
      select request.id from public.requests as request
      where tenant_id = company and status = 'in_progress' and app.is_mine(me, request)
        and exists (select from app.open_questions(request.id))
      order by created_at desc);
  end if;
  return jsonb_set(inbox, '{counts,info}', to_jsonb(cardinality(asked))) || jsonb_build_object(
    'info_id', asked[1],
    'latest', (
      select coalesce(jsonb_agg(jsonb_build_object('steps', (
        select coalesce(jsonb_agg(step order by stage_index), '[]') from public.request_steps as step
        where tenant_id = company and request_id = row ->> 'id')) || row), '[]')
      from jsonb_array_elements(public.requests_page('mine', p_limit => 4, p_sums => false) -> 'rows') as row));
end $$;

-- One request with all that happened to it, and what the caller may do about it; null for one that he doesn't see. Of a
-- departmental one, what the hub shows of it.
create function public.request_detail(p_id text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.person := app.acting();
  request public.requests;
  may text;
  notes jsonb; -- null where the table isn't there
begin
  select * into request from public.requests where id = p_id and tenant_id = app.tenant_id();
  if request.id is null or not app.sees_request(me, request) and not exists (
    select where request.status = 'approved' and request.type_code = any (app.types_to_fulfil(me)))
  then
    return (
      select jsonb_build_object('departmental', app.followed_request(asked.request, asked.is_mine, asked.awaits))
      from app.followed_requests(me, p_id) as asked);
  end if;
  may := app.authority(me, request);
  if to_regclass('public.request_notes') is not null then
    select coalesce(jsonb_agg(note order by created_at, id), '[]') into notes
    from public.request_notes as note where request_id = request.id and tenant_id = request.tenant_id;
  end if;
  return jsonb_build_object(
    'request', to_jsonb(request),
    'type', (
      select to_jsonb(kind) from public.request_types as kind
      where tenant_id = request.tenant_id and code = request.type_code),
    'steps', (
      select coalesce(jsonb_agg(step order by stage_index), '[]') from public.request_steps as step
      where request_id = request.id and tenant_id = request.tenant_id),
    'approvals', (
      select coalesce(jsonb_agg(
        to_jsonb(approval) - '{content_hash,prev_hash,record_hash}'::text[] order by stage_index), '[]')
      from public.request_approvals as approval where request_id = request.id and tenant_id = request.tenant_id),
    'notes', notes,
    'fulfillment', (
      select to_jsonb(done) from public.request_fulfillments as done
      where request_id = request.id and tenant_id = request.tenant_id),
    'is_mine', app.is_mine(me, request),
    'may_drop', app.carries_out(me, request) and request.type_code in ('advance', 'leave')
      and not app.is_own(me, request.requester_employee_id),
    'may_cancel', app.is_mine(me, request) and request.status in ('draft', 'in_progress'),
    'authority', case when may in ('not_open', 'self_approval', 'not_authorised')
      then jsonb_build_object('ok', false, 'reason', may)
      else jsonb_build_object('ok', true, 'actorDepartment', may) end);
end $$;

-- The figures of the dashboard, over all requests that the caller sees. Whether one is late is judged at noon (UTC) of the
-- day, so that the figure stays the same until tomorrow; `at` is that moment.
create function public.requests_dashboard() returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  me constant app.person := app.acting();
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  noon constant timestamptz := (today + time '12:00') at time zone 'UTC';
  figures jsonb;
begin
  with sent as materialized (
    -- Few kinds of days, departments and types stand for many requests.
    select status, type_code, requester_department, day, decided, count(*) as count
    from (
      select status, type_code, coalesce(nullif(requester_department, ''), '—') as requester_department,
        app.riyadh_day(coalesce(submitted_at, created_at)) as day,
        app.riyadh_day(decided_at) as decided
      from public.requests as request
      where tenant_id = company and status <> 'draft' and app.sees_request(me, request)
    ) as request
    group by status, type_code, requester_department, day, decided
  ),
  open as materialized (
    select hours_late, request.id
    from public.requests as request cross join lateral app.stage_clock(request, noon) as clock
    where tenant_id = company and status = 'in_progress' and app.sees_request(me, request)
  ),
  counts as (
    select coalesce(sum(count), 0) as total,
      coalesce(sum(count) filter (where status = 'in_progress'), 0) as "inProgress",
      coalesce(sum(count) filter (where status = 'approved'), 0) as approved,
      coalesce(sum(count) filter (where status = 'rejected'), 0) as rejected,
      round(sum(count * (decided - day)) filter (where timed) / sum(count) filter (where timed), 1) as "avgDays"
    from sent cross join lateral (select status in ('approved', 'rejected') and decided >= day as timed) as known
  ),
  lateness as (select count(*) as open, count(hours_late) as overdue from open)
  select to_jsonb(counts) || jsonb_build_object(
    'at', noon, 'overdue', overdue,
    'approvalRate', case when approved + rejected >= 3 then round(100 * approved / (approved + rejected)) end,
    'onTimeRate', round(100.0 * (open - overdue) / nullif(open, 0)),
    'funnel', jsonb_build_array(
      jsonb_build_object('name', 'submitted', 'value', total),
      jsonb_build_object('name', 'decided', 'value', approved + rejected),
      jsonb_build_object('name', 'approved', 'value', approved)),
    'stuck', (
      select coalesce(jsonb_agg(ranked), '[]') from (
        select coalesce(department, stage_key, '—') as name, count(*) as value
        from open join public.request_steps as step on request_id = open.id and status = 'pending'
        group by 1 order by 2 desc, min(stage_index), 1 limit 5) as ranked),
    'byDept', (
      select coalesce(jsonb_agg(ranked), '[]') from (
        select requester_department as name, sum(count) as value from sent group by 1 order by 2 desc, 1 limit 6
      ) as ranked),
    'byType', (
      select coalesce(jsonb_agg(ranked), '[]') from (
        select type_code as name, sum(count) as value from sent group by 1 order by 2 desc, 1) as ranked),
    'weekdays', (
      select jsonb_agg(coalesce(value, 0) order by weekday)
      from generate_series(0, 6) as weekday
      left join (select extract(dow from day) as weekday, sum(count) as value from sent group by 1) as days
        using (weekday)),
    'series', (
      select jsonb_agg(jsonb_build_object('key', to_char(month, 'YYYY-MM'), 'value', coalesce(value, 0)) order by month)
      from generate_series(date_trunc('month', today) - interval '5 months', date_trunc('month', today), '1 month')
        as month
      left join (select date_trunc('month', day) as month, sum(count) as value from sent group by 1) as months
        using (month)))
  into figures from counts, lateness;
  return figures || jsonb_build_object('recent', (
    select coalesce(jsonb_agg(app.listed_request(me, request, since, hours_late) order by created_at desc), '[]')
    from (
      select request, created_at from public.requests as request
      where tenant_id = company and status <> 'draft' and app.sees_request(me, request)
      order by created_at desc, id limit 6
    ) as latest cross join lateral app.stage_clock(request, noon) as clock));
end $$;
