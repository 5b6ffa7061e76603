-- Fingerprint terminals: what is pressed on them, and who changed by hand the days that follow from it.

alter table public.attendance
  add column entered_by text,
  add column edit_reason text, -- "device" when an import replaced the day
  add column edited_at timestamptz,
  add column excused_by text, -- who saw, after pay had deducted the absence, that he had been there; it stays recorded
  -- Pay is worked out from these.
  add check (check_in ~ '^\d{4}-\d\d-\d\dT([01]\d|2[0-3]):[0-5]\d:\d\d$'),
  add check (check_out ~ '^\d{4}-\d\d-\d\dT([01]\d|2[0-3]):[0-5]\d:\d\d$'),
  add check (least(worked_minutes, late_minutes, early_leave_minutes, overtime_minutes) >= 0),
  add check (greatest(worked_minutes, late_minutes, early_leave_minutes, overtime_minutes) <= 2880);
select app.cover_columns('attendance');
create index on public.attendance (tenant_id) where excused_by is not null;

create table public.att_devices (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  brand text not null default 'other' check (brand in ('zkteco', 'hikvision', 'suprema', 'anviz', 'dahua', 'fingertec',
    'essl', 'hanvon', 'virdi', 'idemia', 'hid', 'realand', 'other')),
  model text,
  serial text,
  connector text not null default 'file_import' check (
    connector in ('file_import', 'http_push', 'branch_agent', 'vendor_cloud', 'sdk_pull')),
  tz_offset_min integer not null default 180 check (tz_offset_min between -720 and 840), -- its clock's minutes from UTC
  branch_id text,
  active boolean not null default true,
  token_hint text, -- the end of its key
  last_seen timestamptz -- when it last sent punches
);
select app.tenant_table('att_devices', writers => '{view:hr}', readers => '{view:hr}');
-- The last two are the server's.
revoke insert, update on public.att_devices from authenticated;
grant insert (id, tenant_id, created_at, name, brand, model, serial, connector, tz_offset_min, branch_id, active),
  update (name, brand, model, serial, connector, tz_offset_min, branch_id, active) on public.att_devices to authenticated;

-- By what terminals without a session are known. Nobody reads it.
create table app.device_keys (
  device_id text primary key references public.att_devices (id) on delete cascade,
  hash text not null unique
);
alter table app.device_keys enable row level security;

-- Whose number it is on a terminal, and since when. Earlier days stay with whoever had it then.
create table public.att_device_users (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  device_id text not null,
  device_user_id text not null,
  employee_id text not null,
  from_date date -- null: ever since
);
select app.tenant_table('att_device_users', writers => '{procedures}', readers => '{view:hr}');
create unique index on public.att_device_users (tenant_id, device_id, device_user_id, from_date) nulls not distinct;

-- Every press, as it came. Days follow from it once somebody has seen them.
create table public.att_punches (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  device_id text not null,
  device_user_id text not null,
  punched_at timestamptz not null,
  direction text check (direction in ('in', 'out')), -- kept as it came; the first and the last press make a day
  status text not null default 'new' check (status in ('new', 'processed')),
  -- The day that it made, and whose.
  employee_id text,
  date date
);
select app.tenant_table('att_punches', writers => '{procedures}', readers => '{view:hr}');
create unique index on public.att_punches (tenant_id, device_id, device_user_id, punched_at);
create index on public.att_punches (tenant_id, punched_at);
create index on public.att_punches (tenant_id, device_id, device_user_id) where status = 'new';
create index on public.att_punches (tenant_id, employee_id, date) where employee_id is not null;

-- Taking punches in --------------------------------------------------------------------------------------------------

-- Stores what is new. A press that comes again is a duplicate; one without a user or a time that can be is refused, and so
-- is one of a clock that runs ahead.
create function app.store_punches(p_tenant uuid, p_device text, p_punches jsonb) returns jsonb
language plpgsql set search_path = '' as $$
declare
  sent constant integer := case jsonb_typeof(p_punches) when 'array' then jsonb_array_length(p_punches) end;
  good integer;
  stored integer;
begin
  if sent between 0 and 5000 is not true then
    raise exception 'bad_punches: a list of at most 5000 is expected' using errcode = 'check_violation';
  end if;
  with read as materialized (
    select trim(punch ->> 'user') as who, nullif(punch ->> 'dir', '') as dir, case
      when punch ->> 'at' ~ '^\d{4}-\d\d-\d\d[T ]\d\d:\d\d.*(Z|[+-]\d\d:?\d\d)$'
        and pg_input_is_valid(punch ->> 'at', 'timestamptz') then (punch ->> 'at')::timestamptz end as at
    from jsonb_array_elements(p_punches) as punch
  ), valid as materialized (
    select * from read
    where length(who) between 1 and 50 and at between '2000-01-01' and now() + interval '1 hour'
  ), stored as (
    insert into public.att_punches (tenant_id, device_id, device_user_id, punched_at, direction)
    -- In one order, so that two lists with the same presses never wait for each other.
    select distinct on (who, at) p_tenant, p_device, who, at, case when dir in ('in', 'out') then dir end
    from valid order by who, at
    on conflict do nothing
    returning 1
  )
  select (select count(*) from valid), (select count(*) from stored) into good, stored;
  return jsonb_build_object('inserted', stored, 'duplicates', good - stored, 'rejected', sent - good);
end $$;

-- A piece of a log that somebody exported from a terminal's software.
create function public.att_import_punches(p_device text, p_punches jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:hr');
  if not exists (select from public.att_devices where id = p_device and tenant_id = company) then
    perform app.refuse();
  end if;
  return app.store_punches(company, p_device, p_punches);
end $$;

-- Gives a terminal a new key, which is told this once. The former one opens nothing any more.
create function public.att_device_token(p_device text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  key constant text := replace(gen_random_uuid()::text || gen_random_uuid()::text, '-', '');
begin
  perform app.demand('view:hr');
  update public.att_devices set token_hint = right(key, 4) where id = p_device and tenant_id = app.tenant_id();
  if not found then
    perform app.refuse();
  end if;
  insert into app.device_keys values (p_device, encode(sha256(key::bytea), 'hex'))
  on conflict (device_id) do update set hash = excluded.hash;
  return key;
end $$;

-- What a terminal, or a program beside it, sends by itself, without a session. A wrong key hears the same as a terminal
-- that was switched off.
create function public.att_ingest(p_token text, p_punches jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  device public.att_devices;
  answer jsonb;
begin
  select known.* into device
  from app.device_keys join public.att_devices as known on known.id = device_id
  where hash = encode(sha256(convert_to(p_token, 'UTF8')), 'hex') and active;
  if device.id is null then
    raise exception 'not_allowed' using errcode = 'insufficient_privilege';
  end if;
  answer := app.store_punches(device.tenant_id, device.id, p_punches);
  -- A sign of life every minute is no change that the audit log tells of.
  perform set_config('app.samples', 'on', true);
  update public.att_devices set last_seen = now() where id = device.id;
  perform set_config('app.samples', '', true);
  return answer;
end $$;
grant execute on function public.att_ingest to anon;

-- From punches to days -----------------------------------------------------------------------------------------------

-- For programs that make the days of attendance by themselves: the pages' days mark their punches when they are stored.
create function public.att_mark_punches(p_ids text[], p_status text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('view:hr');
  update public.att_punches set status = p_status
  where tenant_id = app.tenant_id() and id = any (p_ids) and status <> p_status;
end $$;

-- Whom the numbers on the terminals belong to: whoever one was linked to ("terminal/7"), by the day since when where it
-- passed on, else the employee who bears it as his code ("/7"). One map for all, because a log holds a hundred thousand
-- presses.
create function app.punchers(p_tenant uuid) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return (
    with people as materialized (
      select id, employee_code, code, created_at from app.employees where tenant_id = p_tenant and active is not false
    )
    select coalesce(jsonb_object_agg(number, holder), '{}') from (
      (select distinct on (number) '/' || number as number, to_jsonb(id) as holder
       from people cross join lateral (values (employee_code, 1), (code, 2)) as codes (number, rank)
       where number <> ''
       order by number, rank, created_at, id)
      union all
      select device_id || '/' || device_user_id,
        case when count(from_date) = 0 then to_jsonb(min(people.id))
          else jsonb_object_agg(coalesce(from_date::text, ''), people.id) end
      from public.att_device_users as link left join people on people.id = link.employee_id
      where tenant_id = p_tenant group by 1
    ) as known);
end $$;

create function app.puncher(p_people jsonb, p_device text, p_number text, p_day date) returns text
language sql immutable
return coalesce(
  case jsonb_typeof(p_people -> (p_device || '/' || p_number))
    when 'string' then p_people ->> (p_device || '/' || p_number)
    when 'object' then (
      select value from jsonb_each_text(p_people -> (p_device || '/' || p_number))
      where key <= p_day::text order by key desc limit 1) end,
  p_people ->> ('/' || p_number));

-- The day that a terminal's own clock shows at an instant.
create function app.device_day(p_at timestamptz, p_offset integer) returns date
language sql immutable
return (p_at at time zone 'UTC' + coalesce(p_offset, 180) * interval '1 minute')::date;

-- Whether somebody who left had a number: it was linked to him, or is his code.
create function app.left_behind(p_tenant uuid, p_device text, p_number text) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return exists (
    select from public.att_device_users
    where tenant_id = p_tenant and device_id = p_device and device_user_id = p_number
  ) or exists (
    select from app.employees where tenant_id = p_tenant and active is false and p_number in (employee_code, code));
end $$;

-- The numbers with new punches that are nobody's today, and whether somebody who left `had` them.
create function public.att_unlinked() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  people constant jsonb := app.punchers(company);
begin
  perform app.demand('view:hr');
  return (
    select coalesce(jsonb_agg(jsonb_build_object('device_id', device_id, 'device_user_id', device_user_id,
      'had', app.left_behind(company, device_id, device_user_id))
      order by device_id, length(device_user_id), device_user_id), '[]')
    from (
      select distinct device_id, device_user_id from public.att_punches where tenant_id = company and status = 'new'
    ) as pressed
    where app.puncher(people, device_id, device_user_id, app.today()) is null);
end $$;

-- What is needed to plan the days of everybody with new punches in a period: all that they pressed in it and in the two
-- days around it, because a night belongs to the day on which it began. What made a day stays with whoever had that day.
create function public.att_period_punches(p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  people constant jsonb := app.punchers(company);
begin
  perform app.demand('view:hr');
  return (
    with pressed as materialized (
      select punch.device_id, device_user_id, punch.id, punched_at, employee_id as made_of,
        status = 'new' and day between p_from and p_to as fresh,
        case when jsonb_typeof(people -> (punch.device_id || '/' || device_user_id)) = 'object' then day end as turn
      from public.att_punches as punch
      left join public.att_devices as device on device.id = punch.device_id and device.tenant_id = company
      cross join lateral (select app.device_day(punched_at, tz_offset_min) as day) as clock
      where punch.tenant_id = company and punched_at >= p_from - 3 and punched_at < p_to + 3
    ), numbers as materialized (
      select device_id, device_user_id,
        coalesce(made_of, app.puncher(people, device_id, device_user_id, turn)) as employee_id,
        bool_or(fresh) as fresh, jsonb_agg(jsonb_build_object('id', id, 'at', punched_at, 'fresh', fresh)) as punches
      from pressed group by device_id, device_user_id, made_of, turn
    )
    select coalesce(jsonb_agg(to_jsonb(numbers) - 'fresh'), '[]') from numbers
    where fresh or employee_id in (select employee_id from numbers where fresh));
end $$;
