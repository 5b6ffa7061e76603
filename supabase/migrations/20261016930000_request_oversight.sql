-- The workflow as its overseers see it: where requests wait, why, and which departments take longer than they have.

-- Whether a request is among those looked at: sent, begun between two days, of one type, and decided on by a department.
create function app.is_overseen(
  request public.requests, p_company uuid, p_from timestamptz, p_to timestamptz, p_type text, p_dept text
) returns boolean
language sql immutable
return request.tenant_id = p_company and request.status <> 'draft'
  and (p_from is null or request.created_at >= p_from) and (p_to is null or request.created_at < p_to)
  and (p_type is null or request.type_code = p_type)
  and (p_dept is null or jsonb_path_query_array(request.stages_snapshot, '$[*].department') ? p_dept);

create function app.hours_between(p_from timestamptz, p_to timestamptz) returns numeric
language sql immutable
return case when p_from < p_to then round(extract(epoch from p_to - p_from) / 3600, 1) when p_from >= p_to then 0 end;

create function app.demand_oversight() returns void
language plpgsql stable set search_path = '' as $$
declare
  me constant app.person := app.acting();
begin
  if not (me.is_admin or me.oversees) then
    perform app.refuse();
  end if;
end $$;

-- One page of the requests behind a figure: all, those that are open, overdue, waiting for their requester, overdue for
-- no known reason, decided ('closed'), approved after a stage took too long ('late_done'), or with an answered question.
create function public.requests_oversight_page(
  p_from date default null, p_to date default null, p_type text default null, p_dept text default null,
  p_set text default 'all', p_limit integer default 50, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  answer jsonb;
begin
  perform app.demand_oversight();
  execute format(
    $query$
      with found as not materialized (
        select request, created_at, request.id, hours_late
        from public.requests as request cross join lateral app.stage_clock(request, now()) as clock
        where app.is_overseen(request, $1, $2, $3, $4, $5) and %s
      )
      select jsonb_build_object(
        'rows', case when $6 is not true then (
          select coalesce(jsonb_agg(app.oversight_row(request) order by place), '[]')
          from (
            select *, row_number() over () as place
            from (select * from found order by %s created_at desc, id limit $7 offset $8) as page
          ) as numbered) end,
        'count', case when $6 is not false then (select count(*) from found) end,
        'summary', null)
    $query$,
    case p_set
      when 'open' then $rule$status = 'in_progress'$rule$
      when 'overdue' then $rule$status = 'in_progress' and hours_late is not null$rule$
      when 'no_reason' then $rule$status = 'in_progress' and hours_late is not null and not exists (
        select from public.request_notes where request_id = request.id and kind = 'delay_reason')$rule$
      when 'waiting' then $rule$status = 'in_progress' and exists (select from app.open_questions(request.id))$rule$
      when 'late_done' then $rule$status = 'approved' and exists (
        select from public.request_steps as step
        where step.tenant_id = request.tenant_id and request_id = request.id and late)$rule$
      when 'closed' then 'decided_at is not null'
      when 'answered' then $rule$exists (
        select from public.request_notes as note
        where note.tenant_id = request.tenant_id and request_id = request.id and kind = 'info_reply')$rule$
      else 'true'
    end,
    case when p_set in ('overdue', 'no_reason') then 'hours_late desc,' end)
  into answer
  using app.tenant_id(), app.day_start(p_from), app.day_start(p_to + 1),
    nullif(p_type, ''), nullif(p_dept, ''), p_sums, least(p_limit, 1000), p_offset;
  return answer;
end $$;

create function app.oversight_row(request public.requests) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  stage constant jsonb := case request.status when 'in_progress' then request.stages_snapshot -> request.current_stage end;
  clock record;
  delay public.request_notes;
  delays integer;
  questions integer;
  late_stages integer;
begin
  select * into clock from app.stage_clock(request, now());
  select count(*) into delays from public.request_notes where request_id = request.id and kind = 'delay_reason';
  select * into delay from public.request_notes
  where request_id = request.id and kind = 'delay_reason' order by created_at desc, id limit 1;
  select count(*) into questions from app.open_questions(request.id);
  select count(*) into late_stages from public.request_steps where request_id = request.id and late;
  return jsonb_build_object(
    'id', request.id, 'number', request.number, 'type_code', request.type_code,
    'maintenance_kind', request.payload ->> 'maintenance_kind', 'title', request.title,
    'status', request.status, 'requester', request.requester_name,
    'requesterDept', coalesce(request.requester_department, ''), 'createdAt', request.created_at,
    'closedAt', request.decided_at,
    'cycleHours', app.hours_between(coalesce(request.submitted_at, request.created_at), request.decided_at),
    'stageDept', coalesce(stage ->> 'department', ''), 'stageKey', coalesce(stage ->> 'key', ''),
    'stageLabel_ar', coalesce(stage ->> 'label_ar', ''), 'stageLabel_en', coalesce(stage ->> 'label_en', ''),
    'waitingSince', clock.since, 'waitingHours', app.hours_between(clock.since, now()),
    'overdue', clock.hours_late is not null, 'hoursLate', coalesce(clock.hours_late, 0),
    'sla', stage -> 'sla_hours', 'waitingOnRequester', questions > 0, 'openInfo', questions,
    'lastDelayReason', coalesce(delay.body, ''), 'lastDelayBy', coalesce(delay.created_by, ''),
    'lastDelayParty', coalesce(delay.party, ''), 'delayCount', delays,
    'lateStages', late_stages + (clock.hours_late is not null)::integer,
    'completedLate', request.status = 'approved' and late_stages > 0);
end $$;

-- The figures over all of them, with the newest questions to requesters.
create function public.requests_oversight(
  p_from date default null, p_to date default null, p_type text default null, p_dept text default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off set plan_cache_mode = force_custom_plan as $$
declare
  company constant uuid := app.tenant_id();
  first_moment constant timestamptz := app.day_start(p_from);
  last_moment constant timestamptz := app.day_start(p_to + 1);
  chosen_type constant text := nullif(p_type, '');
  chosen_dept constant text := nullif(p_dept, '');
  answer jsonb;
begin
  perform app.demand_oversight();
  with looked_at as materialized (
    select request.id, status, app.hours_between(coalesce(submitted_at, created_at), decided_at) as cycle
    from public.requests as request where app.is_overseen(request, company, first_moment, last_moment, chosen_type, chosen_dept)
  ),
  open as materialized (
    select hours_late is not null as overdue, app.hours_between(since, now()) as waited,
      coalesce(stages_snapshot -> current_stage ->> 'department', '—') as dept,
      exists (select from app.open_questions(request.id)) as asked,
      exists (select from public.request_notes where request_id = request.id and kind = 'delay_reason') as explained
    from public.requests as request cross join lateral app.stage_clock(request, now()) as clock
    where status = 'in_progress' and app.is_overseen(request, company, first_moment, last_moment, chosen_type, chosen_dept)
  ),
  done as materialized (
    select coalesce(step.department, '—') as dept, count(*) as stages, count(*) filter (where late) as late
    from public.request_steps as step join looked_at on looked_at.id = request_id
    where step.tenant_id = company and acted_at is not null and looked_at.status = 'approved' group by 1
  ),
  questions as materialized (
    select question.*, looked_at.id as asked_about, answered_at,
      app.hours_between(question.created_at, coalesce(answered_at, now())) as hours
    from public.request_notes as question join looked_at on looked_at.id = request_id
    left join lateral (
      select min(reply.created_at) as answered_at from public.request_notes as reply
      where reply.request_id = question.request_id and reply.kind = 'info_reply' and reply.reply_to = question.id
    ) as reply on true
    where question.tenant_id = company and question.kind = 'info_request'
  )
  select jsonb_build_object(
    'summary', (
      select jsonb_build_object(
        'total', count(*), 'open', count(*) filter (where status = 'in_progress'),
        'approved', count(*) filter (where status = 'approved'),
        'rejected', count(*) filter (where status = 'rejected'),
        'cancelled', count(*) filter (where status = 'cancelled'),
        'completedLate', count(*) filter (where status = 'approved' and id in (
          select request_id from public.request_steps where tenant_id = company and late)),
        'avgCycleHours', round(avg(cycle) filter (where status in ('approved', 'rejected')), 1))
      from looked_at
    ) || (
      select jsonb_build_object(
        'overdue', count(*) filter (where overdue), 'waitingOnRequester', count(*) filter (where asked),
        'overdueWithoutReason', count(*) filter (where overdue and not explained))
      from open
    ) || jsonb_build_object(
      'avgInfoResponseHours', (select round(avg(hours), 1) from questions where answered_at is not null),
      'byDept', (
        select coalesce(jsonb_agg(jsonb_build_object(
          'dept', dept, 'open', coalesce(waiting, 0), 'overdue', coalesce(overdue, 0), 'avgWaitHours', waited,
          'stagesDone', coalesce(stages, 0), 'stagesLate', coalesce(late, 0))
          order by coalesce(overdue, 0) desc, coalesce(waiting, 0) desc, dept), '[]')
        from (
          select dept, count(*) as waiting, count(*) filter (where overdue) as overdue, round(avg(waited), 1) as waited
          from open group by dept
        ) as waiting full join done using (dept))),
    'infoCount', (select count(*) from questions),
    'info', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', question.id, 'asked', question.created_at, 'askedBy', question.created_by, 'body', question.body,
        'due', due_at, 'answeredAt', answered_at, 'hours', hours,
        'overdue', answered_at is null and coalesce(due_at < now(), false),
        'row', jsonb_build_object(
          'id', request.id, 'number', number, 'title', title, 'requester', requester_name))
        order by question.created_at desc, question.id), '[]')
      from (select * from questions order by created_at desc, id limit 200) as question
      join public.requests as request on request.id = question.request_id))
  into answer;
  return answer;
end $$;
