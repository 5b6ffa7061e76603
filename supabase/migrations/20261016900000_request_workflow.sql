-- How a request finds its way: it is written, sent, decided on stage by stage, and carried out. All of it is judged by
-- the person who acts (app.acting), whatever the page says of him.

-- Who may ------------------------------------------------------------------------------------------------------------
-- These rules are those of the page (src/requests/workflow.ts). They become part of the queries that call them.

create function app.is_mine(me app.person, request public.requests) returns boolean
language sql immutable
return case when me.id is null then request.requester_employee_id is null else request.requester_employee_id = me.id end;

create function app.sees_request(me app.person, request public.requests) returns boolean
language sql immutable
return coalesce(app.is_mine(me, request), false) or request.status <> 'draft' and (
  me.is_admin or me.oversees or jsonb_path_query_array(request.stages_snapshot, '$[*].department') ?| me.approves);

-- As which department somebody decides on the stage where a request waits, else why he may not. Nobody decides on a
-- request of his own, but for the owner.
create function app.authority(me app.person, request public.requests) returns text
language sql immutable
return case
  when request.status <> 'in_progress' or request.stages_snapshot -> request.current_stage is null then 'not_open'
  when app.is_own(me, request.requester_employee_id) then 'self_approval'
  when me.is_admin then 'owner'
  when request.stages_snapshot -> request.current_stage ->> 'department' = any (me.approves)
    then request.stages_snapshot -> request.current_stage ->> 'department'
  else 'not_authorised'
end;

-- A request that the caller works on, alone until he is done.
create function app.taken_request(me app.person, p_id text) returns public.requests
language plpgsql set search_path = '' as $$
declare
  request public.requests;
begin
  select * into request from public.requests where id = p_id and tenant_id = app.tenant_id() for update;
  if request.id is null or not app.sees_request(me, request) then
    perform app.refuse();
  end if;
  return request;
end $$;

-- Writing and sending ------------------------------------------------------------------------------------------------

-- As payroll and attendance compare them, which is why "today" isn't one.
create function app.is_period(p_from text, p_to text) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return coalesce(p_from ~ '^\d{4}-\d\d-\d\d$' and p_to ~ '^\d{4}-\d\d-\d\d$', false)
    and pg_input_is_valid(p_from, 'date') and pg_input_is_valid(p_to, 'date') and p_from <= p_to;
end $$;

-- A draft as it is stored: its writer is known by the register, and only the owner writes for others.
create function app.drafted(request public.requests) returns public.requests
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.person := app.acting(request.requester_name);
  employee app.employees;
begin
  request.requester_employee_id := coalesce(request.requester_employee_id, me.id);
  if request.requester_employee_id <> me.id then
    perform app.refuse();
  end if;
  select * into employee from app.employees
  where id = request.requester_employee_id and tenant_id = app.tenant_id();
  request.requester_name := coalesce(employee.name, nullif(me.name, ''), request.requester_name);
  request.requester_department := nullif(coalesce(employee.department, request.requester_department), '');
  request.title := trim(request.title);
  request.details := nullif(trim(request.details), '');
  request.amount := round(request.amount, 2);
  request.currency_code := 'SAR';
  request.payload := coalesce(request.payload, '{}');
  request.stages_snapshot := '[]';
  request.carried_out := false;
  request.rejection_reason := null;
  request.legacy_hr_request_id := null;
  if request.type_code = 'leave' and app.is_period(request.payload ->> 'date_from', request.payload ->> 'date_to') then
    -- Balances count these days.
    request.payload := request.payload || jsonb_build_object(
      'days', (request.payload ->> 'date_to')::date - (request.payload ->> 'date_from')::date + 1);
  end if;
  if coalesce(request.title, '') = '' or length(request.title) > 200 then
    raise exception 'request_title: عنوان الطلب مطلوب' using errcode = 'check_violation';
  end if;
  return request;
end $$;

create function app.draft_request() returns trigger
language plpgsql set search_path = '' as $$
begin
  return app.drafted(new);
end $$;
create trigger drafted before insert on public.requests
  for each row when (current_user = 'authenticated') execute function app.draft_request();

-- Sends a draft: from now on it goes by the stages that its type has today.
create function app.send_request(request public.requests) returns public.requests
language plpgsql set search_path = '' as $$
declare
  kind public.request_types;
begin
  select * into kind from public.request_types
  where tenant_id = request.tenant_id and code = request.type_code and active;
  if kind.id is null then
    raise exception 'request_type_gone: نوع الطلب غير متاح';
  elsif kind.code = 'advance' and (request.amount > 0) is not true then
    raise exception 'request_amount: حدّد مبلغ السلفة';
  elsif kind.code = 'leave' and not app.is_period(request.payload ->> 'date_from', request.payload ->> 'date_to') then
    raise exception 'request_dates: حدّد تاريخ بداية ونهاية صحيحين للإجازة';
  elsif kind.code = 'advance' then
    perform app.demand_payroll_entry(request.tenant_id, request.requester_employee_id);
  end if;

  update public.requests
  set status = 'in_progress', stages_snapshot = kind.stages, current_stage = 0, submitted_at = now()
  where id = request.id and tenant_id = request.tenant_id returning * into request;
  perform app.open_stage(request);
  return request;
end $$;

create function app.open_stage(request public.requests) returns void
language plpgsql set search_path = '' as $$
declare
  stage constant jsonb := request.stages_snapshot -> request.current_stage;
begin
  insert into public.request_steps (tenant_id, request_id, stage_index, stage_key, department, status)
  values (
    request.tenant_id, request.id, request.current_stage, stage ->> 'key', stage ->> 'department', 'pending');
end $$;

-- Stores what a form says, once for each id, and sends it if asked to. What can't be sent stays a draft, and `refusal`
-- says why.
create function public.create_request(p_request jsonb, p_submit boolean default false) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  request constant public.requests := app.drafted(jsonb_populate_record(null::public.requests, jsonb_build_object(
    'id', p_request -> 'id', 'tenant_id', app.tenant_id(), 'created_at', now(), 'type_code', p_request -> 'type_code',
    'title', p_request -> 'title', 'details', p_request -> 'details', 'amount', p_request -> 'amount',
    'payload', p_request -> 'payload', 'requester_name', p_request -> 'requester_name', 'status', 'draft',
    'current_stage', 0)));
  stored public.requests := app.already_stored(
    request, 'number', 'requester_name', 'requester_department', 'status', 'stages_snapshot', 'current_stage',
    'submitted_at', 'decided_at', 'rejection_reason', 'carried_out');
  refusal text;
begin
  if stored.id is null then
    insert into public.requests values (request.*) returning * into stored;
  end if;
  if p_submit and stored.status = 'draft' then
    begin
      stored := app.send_request(stored);
    exception when raise_exception then
      refusal := sqlerrm;
    end;
  end if;
  return jsonb_build_object('request', to_jsonb(stored), 'refusal', refusal);
end $$;

-- Sends somebody's own draft. Asked again, it changes nothing.
create function public.submit_request(p_request_id text) returns public.requests
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.person := app.acting();
  request public.requests := app.taken_request(me, p_request_id);
begin
  if not app.is_mine(me, request) then
    perform app.refuse();
  elsif request.status = 'draft' then
    request := app.send_request(request);
  elsif request.status <> 'in_progress' then
    raise exception 'request_not_open: الطلب مغلق';
  end if;
  return request;
end $$;

-- Takes somebody's own request back, as long as nothing came of it.
create function public.cancel_request(p_request_id text, p_actor_id text default null, p_reason text default null)
returns public.requests
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.person := app.acting();
  request public.requests := app.taken_request(me, p_request_id);
begin
  if not app.is_mine(me, request) then
    perform app.refuse();
  elsif request.status in ('approved', 'rejected') then
    raise exception 'request_not_open: الطلب مغلق';
  end if;
  update public.request_steps set remarks = nullif(trim(p_reason), '')
  where request_id = request.id and tenant_id = request.tenant_id and status = 'pending';
  update public.requests set status = 'cancelled'
  where id = request.id and tenant_id = request.tenant_id returning * into request;
  return request;
end $$;

-- Decisions ----------------------------------------------------------------------------------------------------------

-- Each decision is sealed: its hash covers the request as it was decided on, the decision itself and the hash of the one
-- before, and its code is made of that hash. So whoever has the code on paper finds any later change, also one by
-- somebody who can write into these tables.

create function app.hash_of(variadic p_values text[]) returns text
language sql immutable set search_path = '' as $$
  select encode(sha256(convert_to(to_jsonb(p_values)::text, 'UTF8')), 'hex')
$$;

create function app.content_hash(request public.requests) returns text
language sql immutable set search_path = '' as $$
  select app.hash_of(
    request.id, request.number, request.type_code, request.title, request.details,
    trim_scale(request.amount)::text, request.currency_code, request.requester_employee_id, request.requester_name,
    request.requester_department, request.payload::text, request.stages_snapshot::text,
    extract(epoch from request.submitted_at)::text)
$$;

create function app.decision_hash(decision public.request_approvals) returns text
language sql immutable set search_path = '' as $$
  select app.hash_of(
    decision.id, decision.request_id, decision.stage_index::text, decision.approver_employee_id,
    decision.approver_name, decision.approver_title, decision.approver_department, decision.decision,
    extract(epoch from decision.decided_at)::text, decision.remarks, decision.content_hash, decision.prev_hash)
$$;

-- 12 letters and digits that nobody mistakes for one another.
create function app.code_of(p_hash text) returns text
language sql immutable set search_path = '' as $$
  select string_agg(
    substr('23456789ABCDEFGHJKLMNPQRSTUVWXYZ', get_byte(decode(p_hash, 'hex'), place) % 32 + 1, 1), '' order by place)
  from generate_series(0, 11) as place
$$;

create function app.seal_decision() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  request public.requests;
begin
  select * into request from public.requests where id = new.request_id and tenant_id = new.tenant_id;
  new.content_hash := app.content_hash(request);
  new.prev_hash := (
    select record_hash from public.request_approvals
    where request_id = new.request_id and tenant_id = new.tenant_id and stage_index < new.stage_index
    order by stage_index desc limit 1);
  new.record_hash := app.decision_hash(new);
  new.verify_code := app.code_of(new.record_hash);
  return new;
end $$;
-- After the triggers that date and sign the row.
create trigger zz_sealed before insert on public.request_approvals
  for each row execute function app.seal_decision();

-- Decides on the stage where a request waits. `p_stage` is the one that the decider saw: a decision that is sent again
-- finds itself, and nobody decides unseen on the stage after it. Who decides the server knows; a name is taken only for
-- the owner.
create function public.act_on_request(
  p_request_id text, p_decision text, p_remarks text default null, p_actor_id text default null,
  p_actor_name text default null, p_actor_department text default null, p_actor_title text default null,
  p_stage integer default null, p_paid_by text default 'cash', p_terminal text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.person := app.acting(p_actor_name);
  -- Before it waits for whoever decides at the same moment.
  seen constant integer := coalesce(p_stage, (
    select current_stage from public.requests where id = p_request_id and tenant_id = app.tenant_id()));
  request public.requests := app.taken_request(me, p_request_id);
  as_department constant text := app.authority(me, request);
  words constant text := nullif(trim(p_remarks), '');
  decision public.request_approvals;
begin
  select * into decision from public.request_approvals
  where request_id = request.id and tenant_id = request.tenant_id and stage_index = seen;
  if decision.id is not null then
    if p_stage is not null and decision.decision = p_decision and decision.approver_employee_id is not distinct from me.id
    then
      return jsonb_build_object('request', to_jsonb(request), 'approval', to_jsonb(decision));
    end if;
    raise exception 'request_decided_meanwhile: قرّر % هذه المرحلة', decision.approver_name;
  elsif as_department = 'not_open' or seen is distinct from request.current_stage then
    raise exception 'request_not_open: لا ينتظر الطلب قراراً';
  elsif as_department = 'self_approval' then
    raise exception 'request_own: لا يمكنك اعتماد طلبك بنفسك' using errcode = 'insufficient_privilege';
  elsif as_department = 'not_authorised' then
    perform app.refuse();
  elsif p_decision is null or p_decision not in ('approved', 'rejected') then
    raise exception 'bad_decision' using errcode = 'check_violation';
  elsif p_decision = 'rejected' and words is null then
    raise exception 'request_reason: سبب الرفض مطلوب';
  end if;

  insert into public.request_approvals (
    tenant_id, request_id, stage_index, approver_employee_id, approver_name, approver_title, approver_department,
    decision, remarks)
  values (
    request.tenant_id, request.id, seen, me.id, me.name, nullif(coalesce(nullif(me.title, ''), case
      when me.id is null then p_actor_title end), ''), as_department, p_decision, words)
  returning * into decision;
  update public.request_steps
  set status = p_decision, acted_at = now(), acted_by_name = me.name, remarks = words
  where request_id = request.id and tenant_id = request.tenant_id and stage_index = seen;

  if p_decision = 'approved' and seen < jsonb_array_length(request.stages_snapshot) - 1 then
    update public.requests set current_stage = seen + 1
    where id = request.id and tenant_id = request.tenant_id returning * into request;
    perform app.open_stage(request);
  else
    update public.requests
    set status = p_decision, decided_at = now(), rejection_reason = case p_decision when 'rejected' then words end
    where id = request.id and tenant_id = request.tenant_id returning * into request;
    if p_decision = 'approved' then
      perform app.follow_approval(request, p_paid_by, p_terminal);
      -- Nobody hands an old advance over once more.
      if request.type_code = 'advance' and p_paid_by = 'before_books' then
        insert into public.request_fulfillments (tenant_id, request_id, outcome, target_module, done_by)
        values (request.tenant_id, request.id, 'done', app.target_of(request), me.name);
      end if;
    end if;
  end if;
  return jsonb_build_object('request', to_jsonb(request), 'approval', to_jsonb(decision));
end $$;

-- What an approved request brings about by itself: an advance is paid, and the modules are told.
create function app.follow_approval(request public.requests, p_paid_by text, p_terminal text) returns void
language plpgsql set search_path = '' as $$
begin
  if request.type_code = 'advance' and request.amount > 0 then
    perform app.pay_advance(
      request.id, 'requests', request.amount, request.requester_name, request.requester_employee_id, p_paid_by, p_terminal);
  end if;
  insert into public.domain_events (tenant_id, event_type, entity_id, payload)
  values (request.tenant_id, 'request.approved', request.id, jsonb_build_object(
    'target_module', coalesce(app.target_of(request), 'none'), 'number', request.number,
    'type_code', request.type_code, 'amount', request.amount, 'requester_name', request.requester_name));
end $$;

-- Tells whether anything was changed since the decision whose code this is.
create function public.verify_request_approval(p_code text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  decision public.request_approvals;
  request public.requests;
  content boolean;
  chain boolean;
  record boolean;
begin
  select * into decision from public.request_approvals
  where tenant_id = company and verify_code = upper(trim(p_code));
  if decision.id is null then
    return jsonb_build_object('valid', false, 'reason', 'not_found');
  end if;
  select * into request from public.requests where id = decision.request_id and tenant_id = company;

  content := coalesce(decision.content_hash = app.content_hash(request), false);
  record := coalesce(
    decision.record_hash = app.decision_hash(decision) and decision.verify_code = app.code_of(decision.record_hash), false);
  -- Every decision holds on to the one before it, none is missing, and together they say where the request stands.
  select coalesce(
    bool_and(
      stage_index = place - 1 and prev_hash is not distinct from before and record_hash = app.decision_hash(approval)
      and (outcome = 'approved' or place = count))
    and max(count) = case request.status
      when 'approved' then jsonb_array_length(request.stages_snapshot)
      when 'rejected' then request.current_stage + 1
      else request.current_stage end
    and (request.status = 'rejected') = bool_or(outcome = 'rejected'), false)
  into chain
  from (
    select approval, stage_index, prev_hash, record_hash, approval.decision as outcome,
      row_number() over (order by stage_index) as place, lag(record_hash) over (order by stage_index) as before,
      count(*) over () as count
    from public.request_approvals as approval where request_id = request.id and tenant_id = company
  ) as decisions;

  return jsonb_build_object(
    'valid', content and chain and record, 'content_unchanged', content, 'chain_intact', chain, 'record_intact', record,
    'approver_name', decision.approver_name, 'approver_title', decision.approver_title,
    'approver_department', decision.approver_department, 'decision', decision.decision,
    'decided_at', decision.decided_at, 'request_number', request.number, 'request_title', request.title,
    'requester_name', request.requester_name);
end $$;

-- First types ----------------------------------------------------------------------------------------------------------

-- Gives a company the kinds of request that the hub and the quick access open, where it has none of that code.
create function public.ensure_default_request_types() returns void
language plpgsql security definer set search_path = '' as $$
declare
  labels constant jsonb := '{
    "hr": {"label_ar": "اعتماد الموارد البشرية", "label_en": "HR approval"},
    "warehouse": {"label_ar": "اعتماد المستودعات", "label_en": "Warehouse approval"},
    "finance": {"label_ar": "اعتماد المالية", "label_en": "Finance approval"},
    "owner": {"label_ar": "اعتماد المدير العام", "label_en": "General manager approval"}}';
begin
  if not (app.acting()).is_admin then
    perform app.refuse();
  end if;
  insert into public.request_types (tenant_id, created_at, code, name_ar, name_en, target_module, stages)
  select app.tenant_id(), now() + place * interval '1 millisecond', code, name_ar, name_en, target_module, (
    select jsonb_agg(
      jsonb_build_object('key', department, 'department', department) || (labels -> department) order by stage)
    from unnest(deciders::text[]) with ordinality as decider (department, stage))
  from (values
    (1, 'advance', 'سلفة مالية', 'Salary advance', 'hr', '{hr,finance,owner}'),
    (2, 'leave', 'إجازة', 'Leave', 'hr', '{hr,owner}'),
    (3, 'stationery', 'قرطاسية', 'Stationery', 'inventory', '{warehouse}'),
    (4, 'pantry', 'ضيافة ومياه شرب', 'Pantry & hospitality', 'inventory', '{warehouse}'),
    (5, 'cleaning', 'مواد نظافة', 'Cleaning supplies', 'inventory', '{warehouse}'),
    (6, 'iqama_card', 'متابعة الإقامة وبطاقتها', 'Residence permit & card', 'hr', '{hr}'),
    (7, 'maintenance', 'صيانة', 'Maintenance', 'inventory', '{warehouse,owner}'),
    (8, 'vehicle', 'حركة مركبة / شحن', 'Vehicle & shipping', 'inventory', '{warehouse}')
  ) as first (place, code, name_ar, name_en, target_module, deciders)
  on conflict (tenant_id, code) do nothing;
end $$;
