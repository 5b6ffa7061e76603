-- What phones tell their owners, what colleagues write to one another on them, and circulars.

-- What the app tells an employee, for a month.
create table app.mobile_notifications (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  employee_id text not null references app.employees (id) on delete cascade deferrable initially deferred,
  title text not null,
  body text,
  read_at timestamptz
);
create index on app.mobile_notifications (employee_id, created_at desc);
create index on app.mobile_notifications (employee_id) where read_at is null;
alter table app.mobile_notifications enable row level security;

create table app.mobile_messages (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default clock_timestamp(),
  sender_id text not null references app.employees (id) on delete cascade deferrable initially deferred,
  recipient_id text not null references app.employees (id) on delete cascade deferrable initially deferred,
  body text not null check (length(body) between 1 and 2000),
  circular_id text, -- the same on all copies of a circular
  read_at timestamptz
);
create index on app.mobile_messages (sender_id, recipient_id, created_at desc);
create index on app.mobile_messages (recipient_id, sender_id, created_at desc);
create index on app.mobile_messages (recipient_id) where read_at is null;
alter table app.mobile_messages enable row level security;

create function app.notify_phone(p_company uuid, p_employee text, p_title text, p_body text default null) returns void
language plpgsql set search_path = '' as $$
begin
  delete from app.mobile_notifications
  where employee_id = p_employee and created_at < now() - interval '30 days';
  insert into app.mobile_notifications (employee_id, title, body)
  select p_employee, p_title, nullif(p_body, '')
  -- Some of the ids come from rows that pages write: no company reaches another's phones by them.
  where exists (
    select from app.employee_devices join app.employees as employee on employee.id = employee_id
    where employee_id = p_employee and tenant_id = p_company);
end $$;

create function app.notify_supervisors(p_member app.employees, p_title text, p_body text default null) returns void
language plpgsql set search_path = '' as $$
begin
  perform app.notify_phone(tenant_id, supervisor_id, p_title, p_body)
  from public.mobile_supervisors where tenant_id = p_member.tenant_id and employee_id = p_member.id;
end $$;

create function public.mobile_notifs(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  person constant app.employees := app.demand_phone(p_device);
begin
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', id, 'title', title, 'body', body, 'at', created_at, 'read', read_at is not null) order by created_at desc, id), '[]')
    from (
      select * from app.mobile_notifications where employee_id = person.id order by created_at desc, id limit 200
    ) as latest));
end $$;

create function public.mobile_read(p_device text, p jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person constant app.employees := app.demand_phone(p_device);
begin
  update app.mobile_notifications set read_at = now() where employee_id = person.id and read_at is null;
  return '{}';
end $$;

-- What an employee shouldn't miss: his papers that run out within two months, his pay of the last days, holidays to come.
create function public.mobile_alerts(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  today constant date := app.riyadh_day();
begin
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(alert order by place, day), '[]') from (
      select 1 as place, expiry as day,
        jsonb_build_object('kind', 'doc', 'key', key, 'days', expiry - today, 'date', expiry) as alert
      from (values ('iqama', me.iqama_expiry), ('passport', me.passport_expiry), ('permit', me.work_permit_expiry),
        ('kafala', me.kafala_end)) as paper (key, expiry)
      where expiry <= today + 60
      union all
      -- Approved pay is `awaited` until the bank has sent it, and for those whose money came back.
      select distinct 2, today, jsonb_strip_nulls(jsonb_build_object(
        'kind', 'salary', 'month', month, 'awaited', case when paid_at is null then true end))
      from public.payroll as run
      cross join lateral jsonb_build_array(jsonb_build_object('employee_id', me.id)) as mine
      left join lateral (
        -- One transfer can be recorded again, with what came back of it later.
        select case when not rejected @> mine then created_at end as paid_at from public.payroll_transfers
        where tenant_id = me.tenant_id and run_id = run.id and lines @> mine order by created_at desc limit 1
      ) as transfer on true
      where run.tenant_id = me.tenant_id and run.created_at > now() - interval '90 days' and details @> mine
        and coalesce(paid_at, run.created_at) > now() - interval '7 days'
      union all
      select 3, date_from, jsonb_build_object(
        'kind', 'holiday', 'name', name, 'days', greatest(date_from - today, 0), 'from', date_from)
      from public.mobile_holidays
      where tenant_id = me.tenant_id and date_to >= today and date_from <= today + 14
    ) as alerts));
end $$;

-- How much is new for the phone's owner.
create function public.mobile_news(p_device text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
begin
  return jsonb_build_object(
    'feed', app.phone_feed_counts(me),
    'unread',
    (select count(*) from app.mobile_messages where recipient_id = me.id and read_at is null)
    + (select count(*) from app.mobile_notifications where employee_id = me.id and read_at is null));
end $$;

-- Whom somebody may write to: who works at the same company today.
create function app.colleagues_of(p_person app.employees) returns setof app.employees
language plpgsql stable set search_path = '' as $$
begin
  return query select * from app.employees
  where tenant_id = p_person.tenant_id and id <> p_person.id and active is not false;
end $$;

-- What a phone sends again after a lost answer is the same row. No phone can choose another's id.
create function app.sent_id(p_person app.employees, p jsonb) returns text
language plpgsql volatile set search_path = '' as $$
begin
  return coalesce(md5(p_person.id || ' ' || (p ->> 'id'))::uuid, gen_random_uuid())::text;
end $$;

create function app.title_of(p_person app.employees) returns text
language sql immutable set search_path = ''
return coalesce(nullif(p_person.job_title, ''), p_person.position, '');

-- The talks of the phone's owner, the newest first. His own circulars alone make none: he would have one with everybody.
create function public.mobile_threads(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
begin
  return jsonb_build_object(
    'items', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'peer_id', peer.id, 'name', peer.name, 'job_title', app.title_of(peer), 'last_body', left(last.body, 200),
        'last_mine', last.mine, 'last_at', last.created_at, 'unread', (
          select count(*) from app.mobile_messages
          where recipient_id = me.id and read_at is null and sender_id = peer.id))
        order by last.created_at desc), '[]')
      from (
        select distinct on (other) * from (
          select recipient_id as other, body, created_at, true as mine from app.mobile_messages
          where sender_id = me.id and circular_id is null
          union all
          select sender_id, body, created_at, false from app.mobile_messages where recipient_id = me.id
        ) as written
        order by other, created_at desc
      ) as last
      join app.employees as peer on peer.id = last.other and peer.tenant_id = me.tenant_id),
    'alerts_unread', (
      select count(*) from app.mobile_notifications where employee_id = me.id and read_at is null),
    'alerts_last', (
      select jsonb_build_object('title', title, 'at', created_at) from app.mobile_notifications
      where employee_id = me.id order by created_at desc limit 1));
end $$;

-- A talk, which is read with it.
create function public.mobile_thread(p_device text, p jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  peer app.employees;
begin
  select * into peer from app.employees where id = p ->> 'peer' and tenant_id = me.tenant_id and id <> me.id;
  if peer.id is null then
    raise exception 'not_found';
  end if;
  update app.mobile_messages set read_at = now()
  where recipient_id = me.id and sender_id = peer.id and read_at is null;
  return jsonb_build_object('name', peer.name, 'items', (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', id, 'body', body, 'at', created_at, 'mine', sender_id = me.id) order by created_at, id), '[]')
    from (
      (select * from app.mobile_messages where sender_id = me.id and recipient_id = peer.id
        order by created_at desc limit 200)
      union all
      (select * from app.mobile_messages where sender_id = peer.id and recipient_id = me.id
        order by created_at desc limit 200)
      order by created_at desc limit 200
    ) as latest));
end $$;

create function public.mobile_send(p_device text, p jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  words constant text := trim(p ->> 'body');
begin
  if coalesce(words, '') = '' then
    raise exception 'bad_request';
  elsif length(words) > 2000 then
    raise exception 'too_long';
  end if;
  if not exists (select from app.colleagues_of(me) where id = p ->> 'peer') then
    raise exception 'not_allowed';
  end if;
  insert into app.mobile_messages (id, sender_id, recipient_id, body)
  values (app.sent_id(me, p), me.id, p ->> 'peer', words) on conflict do nothing;
  return '{}';
end $$;

create function public.mobile_contacts(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  sought constant text[] := app.search_words(left(coalesce(p ->> 'q', ''), 100));
begin
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', id, 'name', name, 'job_title', title, 'department', department,
      'no_phone', not exists (select from app.employee_devices where employee_id = found.id)) order by name, id), '[]')
    from (
      select id, name, app.title_of(colleague) as title, department from app.colleagues_of(me) as colleague
      where concat_ws(' ', name, app.title_of(colleague), department) ~* all (sought)
      order by name, id limit 500
    ) as found));
end $$;

-- Circulars ------------------------------------------------------------------------------------------------------------

create function app.broadcast_scope(p_person app.employees) returns text
language plpgsql stable set search_path = '' as $$
begin
  return (select scope from public.mobile_broadcasters
    where tenant_id = p_person.tenant_id and employee_id = p_person.id);
end $$;

create function public.mobile_cast_scope(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  scope constant text := app.broadcast_scope(me);
begin
  return jsonb_build_object('scope', scope, 'department', nullif(trim(me.department), ''), 'departments', (
    select coalesce(jsonb_agg(distinct trim(department)), '[]') from app.colleagues_of(me)
    where scope = 'all' and trim(department) <> ''));
end $$;

-- Writes to everybody of a department, or of the company.
create function public.mobile_cast(p_device text, p jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  scope constant text := app.broadcast_scope(me);
  words constant text := trim(p ->> 'body');
  target constant text := p ->> 'target';
  circular constant text := app.sent_id(me, p);
  recipients integer;
begin
  if scope is null or scope = 'dept' and target is distinct from 'dept' then
    raise exception 'not_allowed';
  elsif target = 'dept' and coalesce(trim(me.department), '') = '' then
    raise exception 'no_department';
  elsif length(words) >= 2 is not true or target is null then
    raise exception 'bad_request';
  elsif length(words) > 2000 then
    raise exception 'too_long';
  end if;
  perform app.lock_id(circular);
  select count(*) into recipients from app.mobile_messages where sender_id = me.id and circular_id = circular;
  if recipients > 0 then
    return jsonb_build_object('recipients', recipients);
  end if;
  insert into app.mobile_messages (sender_id, recipient_id, body, circular_id)
  select me.id, id, words, circular from app.colleagues_of(me)
  where target = 'all' or trim(department) = case target when 'dept' then trim(me.department) else target end;
  get diagnostics recipients = row_count;
  perform app.log_device_event(
    me, 'm_circular', jsonb_build_object('target', left(target, 200), 'scope', scope), me.name);
  return jsonb_build_object('recipients', recipients);
end $$;

revoke execute on function
  public.mobile_notifs, public.mobile_read, public.mobile_alerts, public.mobile_news, public.mobile_threads, public.mobile_thread, public.mobile_send, public.mobile_contacts, public.mobile_cast_scope,
  public.mobile_cast
  from authenticated;
