-- The request workflow: kinds of request, the requests, and who decided what.

-- Whether these are the stages of an approval: 1 to 8, each with a key of its own and somebody who decides.
create function app.is_flow(p_stages jsonb) returns boolean
language plpgsql immutable set search_path = '' as $$
begin
  return jsonb_typeof(p_stages) = 'array' and jsonb_array_length(p_stages) between 1 and 8 and (
    select bool_and(coalesce(
        stage ->> 'key' ~ '^[a-z0-9_]{1,30}$' and stage ->> 'department' in ('hr', 'warehouse', 'finance', 'owner')
        and coalesce(jsonb_typeof(stage -> 'sla_hours'), 'null') in ('number', 'null')
        and coalesce((stage ->> 'sla_hours')::numeric in (select generate_series(1, 720)), true), false))
      and count(distinct stage ->> 'key') = count(*)
    from jsonb_array_elements(p_stages) as stage);
end $$;

-- Kinds of request with their approval flow.
create table public.request_types (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null check (code ~ '^[a-z0-9_]{2,40}$'), -- never changes
  name_ar text not null,
  name_en text not null,
  target_module text not null default 'none' check (target_module in (
    'none', 'hr', 'inventory', 'finance', 'procurement', 'sales'
  )), -- module that carries out an approved request
  active boolean not null default true,
  stages jsonb not null check (app.is_flow(stages)) -- department as in request_steps; sla_hours 1 to 720 or absent
);
select app.tenant_table('request_types', writers => '{admin}');
create unique index request_type_code_taken on public.request_types (tenant_id, code);

-- Workflow requests; pages insert drafts only, procedures do the rest.
create table public.requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null, -- "REQ-2026-000001", given by the server
  type_code text not null check (length(type_code) <= 40), -- a request outlives its type
  title text not null,
  details text check (length(details) <= 10000),
  amount numeric check (amount >= 0),
  currency_code text default 'SAR', -- set by the server
  requester_employee_id text, -- null for the company owner
  requester_name text not null,
  requester_department text,
  status text not null default 'draft' check (status in ('draft', 'in_progress', 'approved', 'rejected', 'cancelled')),
  payload jsonb not null default '{}' check (length(payload::text) <= 10000), -- leave: date_from, date_to, days; maintenance: maintenance_kind, asset
  stages_snapshot jsonb not null default '[]', -- request_types.stages copied on submission
  current_stage integer not null default 0, -- 0-based index into stages_snapshot
  submitted_at timestamptz,
  decided_at timestamptz, -- final approval or rejection
  rejection_reason text,
  legacy_hr_request_id text, -- set on rows carried over from hr_requests
  carried_out boolean not null default false -- request_fulfillments has a row for it
);
select app.tenant_table('requests',
  writers => '{person}',
  readers => '{grant:requests.oversight,view:hr}',
  person => 'requester_employee_id');
revoke update, delete on public.requests from authenticated;
-- The departments that the stages of a request name decide on it, and see it. A draft is its writer's alone.
create policy deciders on public.requests for select to authenticated
  using (tenant_id = (select app.tenant_id())
    and jsonb_path_query_array(stages_snapshot, '$[*].department') ?| (select app.approved_departments()));
create policy unsent on public.requests as restrictive for select to authenticated
  using (status <> 'draft' or requester_employee_id = (select app.employee_id()) or (select app.employee_id()) is null);
create policy drafts on public.requests as restrictive for insert to authenticated
  with check (status = 'draft' and current_stage = 0 and submitted_at is null and decided_at is null);
create unique index on public.requests (tenant_id, number);
-- The few that wait among those of all years: for a decision, or to be carried out.
create index on public.requests (tenant_id, created_at) where status = 'in_progress';
create index on public.requests (tenant_id, legacy_hr_request_id) where legacy_hr_request_id is not null;
create index on public.requests (tenant_id, type_code) where status = 'approved' and not carried_out;
select app.own_ids('requests');
create trigger numbered before insert on public.requests
  for each row when (new.number is null or current_user = 'authenticated') execute function app.give_number('REQ-YYYY-');

-- What belongs to a request is seen by those who see the request.
create function app.seen_with_request(p_table text, p_column text) returns void
language plpgsql set search_path = '' as $$
begin
  execute format(
    'create policy of_request on public.%I as restrictive for select to authenticated using (
       (select app.may(''grant:requests.oversight'', ''view:hr''))
       or exists (select from public.requests as request where request.id = %I))',
    p_table, p_column);
end $$;

-- Approval stages of a request, one row a stage; written only by procedures.
create table public.request_steps (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  request_id text not null,
  stage_index integer not null, -- 0-based
  stage_key text,
  department text check (department in ('hr', 'warehouse', 'finance', 'owner')),
  status text not null check (status in ('pending', 'approved', 'rejected')),
  acted_at timestamptz,
  acted_by_name text,
  remarks text check (length(remarks) <= 10000),
  late boolean not null default false -- decided after the time that the stage has
);
select app.tenant_table('request_steps', writers => '{procedures}');
select app.seen_with_request('request_steps', 'request_id');
create unique index on public.request_steps (request_id, stage_index);
create index on public.request_steps (tenant_id, request_id) where late;

-- A stage begins with the decision before it, the first one with the request.
create function app.time_step() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.late := coalesce((
    select extract(epoch from new.acted_at - case new.stage_index
        when 0 then coalesce(submitted_at, request.created_at) else before.acted_at end) / 3600
      > (stages_snapshot -> new.stage_index ->> 'sla_hours')::numeric
    from public.requests as request
    left join public.request_steps as before on before.request_id = request.id and before.stage_index = new.stage_index - 1
    where request.id = new.request_id and request.tenant_id = new.tenant_id), false);
  return new;
end $$;
create trigger timed before insert or update of acted_at on public.request_steps
  for each row when (new.acted_at is not null) execute function app.time_step();

-- Decisions on requests, each with a verification code; written only by procedures, never changed.
create table public.request_approvals (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  request_id text not null,
  stage_index integer not null, -- 0-based
  approver_employee_id text, -- null for the company's owner
  approver_name text not null,
  approver_title text,
  approver_department text check (approver_department in (
    'hr', 'warehouse', 'finance', 'owner'
  )), -- department acted as; owner for an administrator
  decision text not null check (decision in ('approved', 'rejected')),
  decided_at timestamptz not null default now(),
  remarks text,
  verify_code text not null unique check (verify_code ~ '^[A-Z0-9]{12}$'), -- looked up in upper case
  content_hash text, -- of the request as it was decided on
  prev_hash text, -- record_hash of the decision before
  record_hash text -- of this row, and so of all decisions before it; the code is made of it
);
select app.tenant_table('request_approvals', writers => '{procedures}');
select app.seen_with_request('request_approvals', 'request_id');
create index on public.request_approvals (tenant_id, request_id);

-- Records that an approved request was carried out; pages insert, nobody updates.
create table public.request_fulfillments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  request_id text not null,
  outcome text not null check (outcome in ('done', 'not_applicable')),
  note text, -- payroll writes "payroll YYYY-MM"
  target_module text check (target_module in (
    'hr', 'inventory', 'finance', 'procurement', 'sales'
  )), -- from the request's type; can be empty when payroll inserts
  done_by text not null,
  done_at timestamptz not null default now()
);
select app.tenant_table('request_fulfillments', writers => '{view:hr,approve:hr,approve:warehouse,approve:finance}');
select app.seen_with_request('request_fulfillments', 'request_id');
create unique index on public.request_fulfillments (tenant_id, request_id);
revoke update, delete on public.request_fulfillments from authenticated;

-- Whether somebody carries out what was approved here: the department that it is meant for and, since pay follows from them,
-- human resources for all advances and leave.
create function app.carries_out(me app.person, request public.requests) returns boolean
language plpgsql stable set search_path = '' as $$
declare
  module constant text := app.target_of(request);
begin
  return request.status = 'approved' and coalesce(
    me.is_admin or app.department_of(module) = any (me.approves)
      or (module = 'hr' or request.type_code in ('advance', 'leave')) and app.may('view:hr') and app.at_screen() is null, false);
end $$;

create function app.checked_fulfillment(done public.request_fulfillments) returns public.request_fulfillments
language plpgsql set search_path = '' as $$
declare
  me constant app.person := app.acting(done.done_by);
  request public.requests;
begin
  select * into request from public.requests
  where id = done.request_id and tenant_id = app.tenant_id() for update;
  done.target_module := app.target_of(request);
  if app.carries_out(me, request) is not true then
    perform app.refuse();
  elsif request.type_code in ('advance', 'leave') and done.outcome = 'not_applicable'
    and app.is_own(me, request.requester_employee_id)
  then
    -- The money would count as returned, and his pay would never settle it; days that he took would be his again.
    raise exception 'request_own: لا يمكنك البتّ في طلبك بنفسك' using errcode = 'insufficient_privilege';
  end if;
  return done;
end $$;

create function app.check_fulfillment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  return app.checked_fulfillment(new);
end $$;
create trigger by_its_module before insert on public.request_fulfillments
  for each row when (current_user = 'authenticated') execute function app.check_fulfillment();

create function app.note_fulfillment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.requests set carried_out = true where id = new.request_id and tenant_id = new.tenant_id;
  return null;
end $$;
create trigger noted after insert on public.request_fulfillments
  for each row execute function app.note_fulfillment();

-- Says of a request that counts as carried out that it doesn't apply after all. Asked again, it changes nothing.
create function public.drop_fulfilled(p_request_id text, p_by text, p_note text default null)
returns public.request_fulfillments
language plpgsql security definer set search_path = '' as $$
declare
  done public.request_fulfillments;
begin
  done.id := gen_random_uuid();
  done.tenant_id := app.tenant_id();
  done.created_at := now();
  done.request_id := p_request_id;
  done.outcome := 'not_applicable';
  done.note := nullif(trim(p_note), '');
  done.done_by := (app.acting(p_by)).name;
  done.done_at := now();
  done := app.checked_fulfillment(done);
  delete from public.request_fulfillments where request_id = p_request_id and tenant_id = done.tenant_id and outcome = 'done';
  insert into public.request_fulfillments values (done.*) on conflict (tenant_id, request_id) do nothing;
  select * into done from public.request_fulfillments where request_id = p_request_id and tenant_id = done.tenant_id;
  return done;
end $$;

-- The module that carries a request out, by its type; null where none does.
create function app.target_of(request public.requests) returns text
language plpgsql stable set search_path = '' as $$
begin
  return (
    select nullif(target_module, 'none') from public.request_types
    where tenant_id = request.tenant_id and code = request.type_code);
end $$;

create function app.department_of(p_module text) returns text
language sql immutable
return case
  when p_module = 'hr' then 'hr'
  when p_module in ('inventory', 'procurement') then 'warehouse'
  when p_module in ('finance', 'sales') then 'finance'
end;

-- Events of the request workflow, inserted by the server; the page updates only processed_at and processed_by.
create table public.domain_events (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  event_type text not null, -- "request.approved"; the page skips other types
  entity_id text not null, -- id of the approved request
  payload jsonb,
  processed_at timestamptz,
  processed_by text -- name of the delivering viewer
);
select app.tenant_table('domain_events', writers => '{view:requests}', edits => '{processed_at,processed_by}');
select app.seen_with_request('domain_events', 'entity_id');
create index on public.domain_events (tenant_id, entity_id);
create index on public.domain_events (tenant_id, created_at) where processed_at is null;
