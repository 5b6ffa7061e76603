-- The phones of employees. Each is bound to its owner by a key that never leaves it: no password, no session.

insert into app.audit_exceptions values ('device_audit_log', 'left out', 'a log itself, which nobody changes');
create table public.device_audit_log (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text,
  event text not null check (event in (
    'self_code_issued', 'self_request_denied', 'hr_code_issued', 'hr_request_denied', 'activation_ok',
    'activation_failed', 'code_locked', 'device_revoked', 'bio_reset', 'self_chance_granted', 'stop_requested',
    'stop_approved', 'stop_rejected', 'stop_cancelled', 'stop_lifted', 'm_check_in', 'm_check_out', 'm_request', 'm_circular',
    'broadcaster_added', 'broadcaster_removed')),
  actor_label text, -- who acted
  details jsonb not null default '{}',
  ip text,
  user_agent text
);
select app.tenant_table('device_audit_log', writers => '{procedures}',
  readers => '{view:mobile_devices,view:mobile_stop_approve}');
create trigger kept before update or delete on public.device_audit_log for each row execute function app.keep_log();

-- What only procedures read. All of it goes with its employee.
create table app.employee_devices (
  id text primary key default gen_random_uuid()::text,
  employee_id text not null unique references app.employees (id) on delete cascade deferrable initially deferred,
  label text not null,
  via text not null check (via in ('hr', 'self')),
  public_key text not null, -- P-256, SubjectPublicKeyInfo in base64
  activated_at timestamptz not null default now(),
  closed_by_itself text, -- the last check-out that nobody pressed
  left_zone text, -- the last check-out of whoever walked out of his zone
  days_seen_at timestamptz -- when the server last looked for days that were left open
);

-- Codes that bind a phone, told once. Those of a day stay, so that the same phone can ask again after a lost answer.
create table app.device_codes (
  id bigint primary key generated always as identity,
  created_at timestamptz not null default now(),
  employee_id text not null references app.employees (id) on delete cascade deferrable initially deferred,
  number text not null, -- the employee's; companies use the same ones
  hash text not null,
  kind text not null check (kind in ('hr', 'self')),
  expires_at timestamptz not null default now() + interval '10 minutes',
  attempts integer not null default 0,
  made_by text,
  device_id text -- the phone that it was used for
);
create index on app.device_codes (number);
create index on app.device_codes (employee_id);

-- Wrong codes of the last hour, by who sent them.
create table app.device_guesses (
  address inet,
  number text,
  tries integer not null default 1,
  began_at timestamptz not null default now(),
  primary key (address, number)
);

-- How often somebody may bind a phone by himself. Without a row: once.
create table app.device_self_quota (
  employee_id text primary key references app.employees (id) on delete cascade deferrable initially deferred,
  allowance integer not null default 1,
  used integer not null default 0
);

-- Stops of a binding: asked for by one, decided by another.
create table app.device_stops (
  id text primary key default gen_random_uuid()::text,
  employee_id text not null references app.employees (id) on delete cascade deferrable initially deferred,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected', 'cancelled', 'lifted')),
  reason_type text not null check (reason_type in ('terminated', 'resigned', 'stopped_work', 'other')),
  reason text not null,
  requested_by text,
  requested_by_id text,
  requested_at timestamptz not null default now(),
  offboarding_id text -- the case that asked for it by itself
);
create unique index on app.device_stops (employee_id) where status in ('pending', 'approved');

-- The calls of the last minutes: none counts twice.
create table app.device_calls (
  device_id text references app.employee_devices (id) on delete cascade,
  nonce text,
  seen_at timestamptz not null default now(),
  primary key (device_id, nonce)
);

-- By what a phone proves that its owner holds it.
create table app.device_bio_keys (
  device_id text primary key references app.employee_devices (id) on delete cascade,
  credential_id text, -- null: the app's own key
  public_key text not null, -- in base64: SubjectPublicKeyInfo, or what authenticators write (COSE)
  alg integer not null check (alg in (-7, -257)),
  sign_count bigint not null default 0
);
create table app.device_bio_challenges (
  challenge text primary key,
  device_id text not null references app.employee_devices (id) on delete cascade,
  purpose text not null check (purpose in ('register', 'assert')),
  expires_at timestamptz not null default now() + interval '3 minutes',
  used boolean not null default false
);
create index on app.device_bio_challenges (device_id);

alter table app.employee_devices enable row level security;
alter table app.device_codes enable row level security;
alter table app.device_guesses enable row level security;
alter table app.device_self_quota enable row level security;
alter table app.device_stops enable row level security;
alter table app.device_calls enable row level security;
alter table app.device_bio_keys enable row level security;
alter table app.device_bio_challenges enable row level security;

-- Who gets what from the office ---------------------------------------------------------------------------------------

-- Whom somebody supervises, from the phone too.
create table public.mobile_supervisors (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  supervisor_id text not null check (supervisor_id <> employee_id),
  unique (tenant_id, employee_id, supervisor_id)
);
select app.tenant_table('mobile_supervisors', writers => '{view:mobile_devices}',
  readers => '{view:mobile_devices,view:hr}', person => 'supervisor_id');

-- Who may send circulars from the phone, to a department or to all.
create table public.mobile_broadcasters (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  scope text not null check (scope in ('dept', 'all')),
  unique (tenant_id, employee_id)
);
select app.tenant_table('mobile_broadcasters', writers => '{view:mobile_devices}',
  readers => '{view:mobile_devices,view:mobile_stop_approve}');

-- Shared steps --------------------------------------------------------------------------------------------------------

-- From where a call comes. The service's own gate writes the first header; the second begins with what a caller claims.
create function app.caller_address() returns text
language plpgsql stable set search_path = '' as $$
declare
  headers constant jsonb := nullif(current_setting('request.headers', true), '')::jsonb;
begin
  return nullif(left(trim(coalesce(
    headers ->> 'cf-connecting-ip', split_part(headers ->> 'x-forwarded-for', ',', 1))), 60), '');
end $$;

create function app.log_device_event(
  p_employee app.employees, p_event text, p_details jsonb default '{}', p_actor text default null
) returns void
language plpgsql set search_path = '' as $$
declare
  -- The phones' own calls come by way of the service, whose address says nothing.
  headers constant jsonb := case when auth.jwt() ->> 'role' is distinct from 'service_role'
    then nullif(current_setting('request.headers', true), '')::jsonb end;
begin
  if current_setting('app.samples', true) = 'on' then
    return; -- nobody did this
  end if;
  insert into public.device_audit_log (tenant_id, employee_id, event, actor_label, details, ip, user_agent)
  values (
    p_employee.tenant_id, p_employee.id, p_event,
    coalesce(p_actor, nullif(app.signer(''), ''), auth.jwt() ->> 'email'), jsonb_strip_nulls(p_details),
    case when headers is not null then app.caller_address() end, left(headers ->> 'user-agent', 200));
end $$;

create function app.device_refusal(p_error text) returns jsonb
language sql immutable set search_path = ''
return jsonb_build_object('ok', false, 'error', p_error);

-- Whoever binds or unbinds a phone of this number waits for the others.
create function app.lock_phone(p_number text) returns void
language plpgsql set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('phone ' || p_number, 0));
end $$;

create function app.phone_number_of(p_employee app.employees) returns text
language sql immutable set search_path = ''
return lower(trim(coalesce(nullif(p_employee.employee_code, ''), p_employee.code, '')));

-- An employee of the caller's company, whose phone nobody else changes until this is done.
create function app.phone_owner(p_employee text) returns app.employees
language plpgsql set search_path = '' as $$
declare
  person app.employees;
begin
  select * into person from app.employees where id = p_employee and tenant_id = app.tenant_id();
  if person.id is null then
    raise exception 'employee_not_found';
  end if;
  perform app.lock_phone(app.phone_number_of(person));
  return person;
end $$;

create function app.is_phone_stopped(p_employee text) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return exists (select from app.device_stops where employee_id = p_employee and status = 'approved');
end $$;

create function app.self_chances(p_employee text, out allowance integer, out used integer)
language plpgsql stable set search_path = '' as $$
begin
  select quota.allowance, quota.used into allowance, used
  from app.device_self_quota as quota where employee_id = p_employee;
  allowance := coalesce(allowance, 1);
  used := coalesce(used, 0);
end $$;

create function app.hash_of_code(p_number text, p_code text) returns text
language sql immutable set search_path = ''
return encode(sha256(convert_to(p_number || ':' || regexp_replace(coalesce(p_code, ''), '\s', '', 'g'), 'UTF8')), 'hex');

-- A new code, which replaces the one before it.
create function app.issue_device_code(p_employee app.employees, p_kind text) returns jsonb
language plpgsql set search_path = '' as $$
declare
  own_number constant text := app.phone_number_of(p_employee);
  chances constant record := app.self_chances(p_employee.id);
  refusal constant text := case
    when p_employee.active is false then 'employee_inactive'
    when own_number = '' then 'employee_code_missing'
    when app.is_phone_stopped(p_employee.id) then 'binding_stopped'
    when exists (select from app.employee_devices where employee_id = p_employee.id) then 'device_active'
    when p_kind = 'self' and chances.used >= chances.allowance then 'self_quota_used'
    when 10 <= (
      select count(*) from app.device_codes
      where employee_id = p_employee.id and created_at > now() - interval '1 hour') then 'too_many'
  end;
  digits text;
  until timestamptz;
begin
  if refusal is not null then
    perform app.log_device_event(p_employee, p_kind || '_request_denied', jsonb_build_object('reason', refusal));
    return app.device_refusal(refusal);
  end if;
  delete from app.device_codes where created_at < now() - interval '1 day';
  update app.device_codes set expires_at = now() where employee_id = p_employee.id and expires_at > now();
  loop
    digits := lpad((('x' || right(gen_random_uuid()::text, 12))::bit(48)::bigint % 100000000)::text, 8, '0');
    -- Another company's employee may bear the same number.
    exit when not exists (
      select from app.device_codes where number = own_number and hash = app.hash_of_code(own_number, digits));
  end loop;
  insert into app.device_codes (employee_id, number, hash, kind, made_by)
  values (p_employee.id, own_number, app.hash_of_code(own_number, digits), p_kind, app.signer(''))
  returning expires_at into until;
  perform app.log_device_event(p_employee, p_kind || '_code_issued');
  return jsonb_build_object('ok', true, 'code', digits, 'expires_at', until,
    'employee_code', coalesce(nullif(p_employee.employee_code, ''), p_employee.code));
end $$;

-- Activation ---------------------------------------------------------------------------------------------------------

-- Whose guesses count together: one connection has billions of the long addresses.
create function app.guesser() returns inet
language plpgsql stable set search_path = '' as $$
declare
  address constant text := app.caller_address();
begin
  return case when pg_input_is_valid(address, 'inet')
    then network(set_masklen(address::inet, case family(address::inet) when 4 then 32 else 64 end)) end;
end $$;

-- Counts a wrong code, and gives how many came from the same place within the hour.
create function app.count_guess(p_number text) returns integer
language plpgsql set search_path = '' as $$
declare
  counted integer;
begin
  delete from app.device_guesses where began_at < now() - interval '1 hour';
  insert into app.device_guesses (address, number) select app.guesser(), p_number where app.guesser() is not null
  on conflict (address, number) do update set tries = app.device_guesses.tries + 1 returning tries into counted;
  return coalesce(counted, 0);
end $$;

-- Binds the phone that a visitor holds to the employee of a number and a code. Refusals are answers, because raising them
-- would forget the wrong tries. Who guesses learns nothing: the telling ones are for the right code alone.
create function public.device_redeem_code(
  p_employee_code text, p_code text, p_device_key text, p_label text default '', p_info jsonb default '{}'
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  asked constant text := lower(trim(p_employee_code));
  hashed constant text := app.hash_of_code(asked, p_code);
  code app.device_codes;
  person app.employees;
  chances record;
  refusal text;
  bound text;
begin
  if p_device_key ~ '^MFkwEwYHKoZIzj0CAQYIKoZIzj0DAQcDQgAE[A-Za-z0-9+/]{86}==$' is not true then
    return app.device_refusal('bad_request');
  end if;
  perform app.lock_phone(asked);

  -- The same phone again, whose answer was lost.
  select device.id, employee.id, employee.name into bound, person.id, person.name
  from app.device_codes as used
  join app.employee_devices as device on device.id = used.device_id
  join app.employees as employee on employee.id = device.employee_id
  where number = asked and hash = hashed and public_key = p_device_key;
  if found then
    return jsonb_build_object(
      'ok', true, 'device_id', bound, 'employee', person.id, 'employee_name', person.name);
  end if;

  if exists (select from app.device_guesses
    where address = app.guesser() and number = asked and tries >= 50 and began_at > now() - interval '1 hour')
  then
    return app.device_refusal('too_many');
  end if;
  select * into code from app.device_codes
  where number = asked and hash = hashed and device_id is null and expires_at > now() and attempts < 5;
  if not found then
    -- Whoever has locked a code doesn't lock the next one too: he would keep its employee out for ever.
    if exists (select from app.device_codes where number = asked and device_id is null and expires_at > now())
      and app.count_guess(asked) > 5
    then
      return app.device_refusal('invalid_code');
    end if;
    -- Companies use the same numbers, so that it counts against each code of this one.
    for code in
      update app.device_codes set attempts = attempts + 1
      where number = asked and device_id is null and expires_at > now() and attempts < 5
      returning *
    loop
      select * into person from app.employees where id = code.employee_id;
      perform app.log_device_event(person, 'activation_failed',
        jsonb_build_object('attempts', code.attempts, 'reason', 'wrong_code'));
      if code.attempts = 5 then
        perform app.log_device_event(person, 'code_locked');
      end if;
    end loop;
    return app.device_refusal(case when not found and exists (
      select from app.device_codes where number = asked and expires_at > now() and attempts >= 5)
      then 'too_many' else 'invalid_code' end);
  end if;

  select * into person from app.employees where id = code.employee_id;
  chances := app.self_chances(person.id);
  refusal := case
    when person.active is false or app.is_phone_stopped(person.id) then 'binding_stopped'
    when exists (select from app.employee_devices where employee_id = person.id) then 'device_active'
    when code.kind = 'self' and chances.used >= chances.allowance then 'self_quota_used'
  end;
  if refusal is not null then
    perform app.log_device_event(person, 'activation_failed', jsonb_build_object('reason', refusal), person.name);
    return app.device_refusal(refusal);
  end if;

  insert into app.employee_devices (employee_id, label, via, public_key)
  values (person.id, left(coalesce(p_label, ''), 100), code.kind, p_device_key)
  returning id into bound;
  update app.device_codes set device_id = bound where id = code.id;
  if code.kind = 'self' then
    insert into app.device_self_quota (employee_id, used) values (person.id, 1)
    on conflict (employee_id) do update set used = app.device_self_quota.used + 1;
  end if;
  perform app.log_device_event(person, 'activation_ok', jsonb_build_object(
    'via', code.kind, 'label', left(p_label, 100), 'code_created_by', nullif(code.made_by, '')), person.name);
  return jsonb_build_object(
    'ok', true, 'device_id', bound, 'employee', person.id, 'employee_name', person.name);
end $$;
grant execute on function public.device_redeem_code to anon;

-- How the caller's own phone stands.
create function public.device_self_status() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me app.employees;
  chances record;
begin
  select * into me from app.employees where id = app.employee_id() and tenant_id = app.tenant_id();
  chances := app.self_chances(me.id);
  return jsonb_build_object(
    'staff', me.id is not null,
    'stopped', app.is_phone_stopped(me.id),
    'device', (select jsonb_build_object('label', label, 'activated_at', activated_at)
      from app.employee_devices where employee_id = me.id),
    'used', chances.used,
    'allowance', chances.allowance,
    'employee_code', coalesce(nullif(me.employee_code, ''), me.code),
    'pending_until', (select max(expires_at) from app.device_codes
      where employee_id = me.id and device_id is null and expires_at > now() and attempts < 5));
end $$;

-- A code for the caller's own phone, if he gave his password just now.
create function public.device_self_request_code() returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me app.employees;
begin
  select * into me from app.employees where id = app.employee_id() and tenant_id = app.tenant_id();
  if me.id is null then
    return app.device_refusal('not_allowed');
  end if;
  perform app.lock_phone(app.phone_number_of(me));
  if not exists (
    select from auth.sessions
    where user_id = auth.uid() and id::text = auth.jwt() ->> 'session_id' and created_at > now() - interval '5 minutes')
  then
    perform app.log_device_event(me, 'self_request_denied', '{"reason": "reauth_required"}');
    return app.device_refusal('reauth_required');
  end if;
  return app.issue_device_code(me, 'self');
end $$;

-- The office ---------------------------------------------------------------------------------------------------------

create function public.device_my_access() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return jsonb_build_object(
    'view', app.may('view:mobile_devices', 'view:mobile_stop_approve'),
    'manage', app.may('view:mobile_devices'),
    'approve', app.may('view:mobile_stop_approve'));
end $$;

-- The caller, by what requests for stops remember him.
create function app.device_officer() returns text
language plpgsql stable set search_path = '' as $$
begin
  return coalesce(app.employee_id(), app.at_screen(), auth.uid()::text);
end $$;

create function public.device_overview() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:mobile_devices', 'view:mobile_stop_approve');
  return jsonb_build_object(
    'devices', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'employee_id', employee_id, 'label', label, 'via', via, 'activated_at', activated_at)), '[]')
      from app.employee_devices join app.employees as employee on employee.id = employee_id
      where tenant_id = company),
    'pending', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'employee_id', employee_id, 'expires_at', expires_at, 'kind', kind)), '[]')
      from app.device_codes join app.employees as employee on employee.id = employee_id
      where tenant_id = company and device_id is null and expires_at > now() and attempts < 5),
    'quota', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'employee_id', employee_id, 'allowance', allowance, 'used', used)), '[]')
      from app.device_self_quota join app.employees as employee on employee.id = employee_id
      where tenant_id = company),
    'stops', (
      select coalesce(jsonb_agg(to_jsonb(stop) order by requested_at), '[]')
      from app.device_stops as stop join app.employees as employee on employee.id = employee_id
      where tenant_id = company and status in ('pending', 'approved')),
    'logins', (
      select coalesce(jsonb_agg(staff_id), '[]') from public.staff_logins
      where company_id = company and staff_id <> '' and active),
    'is_manager', app.may('view:mobile_stop_approve'),
    'can_manage', app.may('view:mobile_devices'),
    'me', app.device_officer());
end $$;

create function public.device_bio_overview() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:mobile_devices', 'view:mobile_stop_approve');
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(jsonb_build_object('employee_id', employee_id)), '[]')
    from app.device_bio_keys
    join app.employee_devices as device on device.id = device_id
    join app.employees as employee on employee.id = employee_id
    where tenant_id = app.tenant_id()));
end $$;

-- The newest entries of the log, of one employee or one kind where these are named.
create function public.device_log(p_employee text default null, p_event text default null) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:mobile_devices', 'view:mobile_stop_approve');
  return (
    select coalesce(jsonb_agg(to_jsonb(entry) - 'tenant_id'), '[]') from (
      select * from public.device_audit_log
      where tenant_id = app.tenant_id() and employee_id = coalesce(p_employee, employee_id)
        and event = coalesce(p_event, event)
      order by created_at desc, id limit 2000
    ) as entry);
end $$;

create function public.device_hr_generate_code(p_employee_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('view:mobile_devices');
  return app.issue_device_code(app.phone_owner(p_employee_id), 'hr');
end $$;

create function public.device_hr_revoke(p_employee_id text, p_reason text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person app.employees;
  lost text;
begin
  perform app.demand('view:mobile_devices');
  person := app.phone_owner(p_employee_id);
  if length(trim(p_reason)) >= 3 is not true then
    return app.device_refusal('reason_required');
  end if;
  delete from app.employee_devices where employee_id = person.id returning label into lost;
  if not found then
    return app.device_refusal('no_device');
  end if;
  perform app.log_device_event(person, 'device_revoked', jsonb_build_object('reason', trim(p_reason), 'label', lost));
  return '{"ok": true}';
end $$;

create function public.device_hr_grant_self(p_employee_id text, p_reason text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person app.employees;
  chances record;
begin
  perform app.demand('view:mobile_devices');
  person := app.phone_owner(p_employee_id);
  chances := app.self_chances(person.id);
  if length(trim(p_reason)) >= 3 is not true then
    return app.device_refusal('reason_required');
  elsif app.is_phone_stopped(person.id) then
    return app.device_refusal('binding_stopped');
  elsif chances.used < chances.allowance then
    return app.device_refusal('has_unused');
  end if;
  update app.device_self_quota set allowance = allowance + 1 where employee_id = person.id;
  perform app.log_device_event(person, 'self_chance_granted', jsonb_build_object('reason', trim(p_reason)));
  return '{"ok": true}';
end $$;

-- Forgets the fingerprint of a phone, which registers it anew at the next check.
create function public.device_hr_bio_reset(p_employee_id text, p_reason text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person app.employees;
begin
  perform app.demand('view:mobile_devices');
  person := app.phone_owner(p_employee_id);
  if length(trim(p_reason)) >= 3 is not true then
    return app.device_refusal('reason_required');
  end if;
  delete from app.device_bio_keys
  where device_id in (select id from app.employee_devices where employee_id = person.id);
  if found then
    perform app.log_device_event(person, 'bio_reset', jsonb_build_object('reason', trim(p_reason)));
  end if;
  return '{"ok": true}';
end $$;

-- Stops --------------------------------------------------------------------------------------------------------------

create function public.device_stop_request(p_employee_id text, p_type text, p_reason text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person app.employees;
  present text;
begin
  perform app.demand('view:mobile_devices');
  person := app.phone_owner(p_employee_id);
  select status into present from app.device_stops where employee_id = person.id and status in ('pending', 'approved');
  if present is not null then
    return app.device_refusal(case present when 'pending' then 'stop_pending' else 'already_stopped' end);
  elsif p_type in ('terminated', 'resigned', 'stopped_work', 'other') is not true then
    return app.device_refusal('type_required');
  elsif length(trim(p_reason)) >= 5 is not true then
    return app.device_refusal('reason_required');
  end if;
  insert into app.device_stops (employee_id, reason_type, reason, requested_by, requested_by_id)
  values (person.id, p_type, left(trim(p_reason), 500), coalesce(nullif(app.signer(''), ''), auth.jwt() ->> 'email'),
    app.device_officer());
  perform app.log_device_event(
    person, 'stop_requested', jsonb_build_object('type', p_type, 'reason', left(trim(p_reason), 500)));
  return '{"ok": true}';
end $$;

-- Whoever is stopped doesn't undo it himself, whatever he may do about others.
create function app.demand_other_phone(p_owner app.employees) returns void
language plpgsql stable set search_path = '' as $$
begin
  if p_owner.id = app.device_officer() then
    perform app.refuse();
  end if;
end $$;

-- The stop of a request, and whose it is: nobody else decides on it meanwhile.
create function app.locked_stop(p_request text, out stop app.device_stops, out person app.employees)
language plpgsql set search_path = '' as $$
begin
  select * into stop from app.device_stops
  where id = p_request and exists (
    select from app.employees where id = employee_id and tenant_id = app.tenant_id());
  if stop.id is null then
    raise exception 'request_not_found';
  end if;
  person := app.phone_owner(stop.employee_id);
  perform app.demand_other_phone(person);
  select * into stop from app.device_stops where id = p_request for update;
end $$;

create function public.device_stop_decide(p_request_id text, p_approve boolean, p_note text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  asked record;
  own boolean;
begin
  perform app.demand('view:mobile_stop_approve');
  asked := app.locked_stop(p_request_id);
  own := (asked.stop).requested_by_id = app.device_officer();
  if (asked.stop).status <> 'pending' then
    return app.device_refusal('not_pending');
  elsif own and (asked.stop).requested_by_id <> app.tenant_id()::text then
    return app.device_refusal('self_approval');
  elsif p_approve is not true and length(trim(p_note)) >= 3 is not true then
    return app.device_refusal('reason_required');
  end if;
  update app.device_stops set status = case when p_approve then 'approved' else 'rejected' end where id = p_request_id;
  if p_approve then
    delete from app.employee_devices where employee_id = (asked.person).id;
    update app.device_codes set expires_at = now() where employee_id = (asked.person).id and expires_at > now();
  end if;
  perform app.log_device_event(asked.person, case when p_approve then 'stop_approved' else 'stop_rejected' end,
    jsonb_build_object('type', (asked.stop).reason_type, 'requested_by', (asked.stop).requested_by,
      'note', nullif(trim(p_note), ''), 'self_approved', case when own then true end));
  return '{"ok": true}';
end $$;

create function public.device_stop_lift(p_employee_id text, p_reason text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person app.employees;
  was text;
begin
  perform app.demand('view:mobile_stop_approve');
  person := app.phone_owner(p_employee_id);
  perform app.demand_other_phone(person);
  if length(trim(p_reason)) >= 3 is not true then
    return app.device_refusal('reason_required');
  end if;
  update app.device_stops set status = 'lifted' where employee_id = person.id and status = 'approved'
  returning reason_type into was;
  if not found then
    return app.device_refusal('not_stopped');
  end if;
  perform app.log_device_event(person, 'stop_lifted', jsonb_build_object('was', was, 'reason', trim(p_reason)));
  return '{"ok": true}';
end $$;

create function public.device_stop_cancel(p_request_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  asked record;
begin
  perform app.demand('view:mobile_devices', 'view:mobile_stop_approve');
  asked := app.locked_stop(p_request_id);
  if (asked.stop).status <> 'pending' then
    return app.device_refusal('not_pending');
  elsif (asked.stop).requested_by_id is distinct from app.device_officer() and not app.may('view:mobile_stop_approve') then
    return app.device_refusal('not_allowed');
  end if;
  update app.device_stops set status = 'cancelled' where id = p_request_id;
  perform app.log_device_event(asked.person, 'stop_cancelled', jsonb_build_object('type', (asked.stop).reason_type));
  return '{"ok": true}';
end $$;

-- Whoever leaves has his phone stopped, once somebody approves. A case that is called off takes its request back.
create function app.stop_phone_of_leaver() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  person app.employees;
  kind constant text := case
    when new.reason in ('resignation', 'force_majeure_resignation') then 'resigned'
    when new.reason = 'contract_end' then 'stopped_work'
    else 'terminated' end;
begin
  select * into person from app.employees where id = new.employee_id and tenant_id = new.tenant_id;
  if person.id is null then
    return null;
  elsif tg_op = 'INSERT' then
    insert into app.device_stops (employee_id, reason_type, reason, requested_by, requested_by_id, offboarding_id)
    values (person.id, kind, 'إنهاء خدمة', new.created_by, app.device_officer(), new.id)
    on conflict do nothing;
    if found then
      perform app.log_device_event(person, 'stop_requested', jsonb_build_object('type', kind, 'reason', 'إنهاء خدمة'));
    end if;
  else
    update app.device_stops set status = 'cancelled'
    where employee_id = person.id and status = 'pending' and offboarding_id = new.id;
    if found then
      perform app.log_device_event(person, 'stop_cancelled', jsonb_build_object('type', kind));
    end if;
  end if;
  return null;
end $$;
create trigger stop_phone after insert on public.employee_offboardings
  for each row execute function app.stop_phone_of_leaver();
create trigger keep_phone after update of status on public.employee_offboardings
  for each row when (new.status = 'cancelled' and old.status <> 'cancelled') execute function app.stop_phone_of_leaver();

create function app.log_broadcaster() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  row constant public.mobile_broadcasters := coalesce(new, old);
  person app.employees;
begin
  select * into person from app.employees where id = row.employee_id and tenant_id = row.tenant_id;
  if person.id is not null and new.scope is distinct from old.scope then
    perform app.log_device_event(person, case tg_op when 'DELETE' then 'broadcaster_removed' else 'broadcaster_added' end,
      jsonb_build_object('scope', row.scope));
  end if;
  return null;
end $$;
create trigger logged after insert or delete or update of scope on public.mobile_broadcasters
  for each row execute function app.log_broadcaster();
