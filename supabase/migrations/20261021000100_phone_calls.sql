-- What activated phones call, by way of the function mobile-api: their own day, photo and fingerprint.

-- The owner of a phone that may call. The key is all that a call is checked by, so that it comes before anything else.
create function app.caller_of_phone(p_device text) returns app.employees
language plpgsql stable set search_path = '' as $$
declare
  person app.employees;
begin
  select employee.* into person
  from app.employee_devices as device join app.employees as employee on employee.id = device.employee_id
  where device.id = p_device and employee.active is not false and not app.is_phone_stopped(employee.id);
  return person;
end $$;

-- The owner of a phone, or a refusal where it was stopped meanwhile.
create function app.demand_phone(p_device text) returns app.employees
language plpgsql stable set search_path = '' as $$
declare
  person constant app.employees := app.caller_of_phone(p_device);
begin
  if person.id is null then
    raise exception 'unauthorized';
  end if;
  return person;
end $$;

create function public.mobile_device_key(p_device text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return (select public_key from app.employee_devices
    where id = p_device and employee_id = (app.caller_of_phone(p_device)).id);
end $$;

-- What tells somebody's shift from those of his company, since a day.
create function app.works_by(person app.employees, p_since date) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return jsonb_build_object(
    'employee', jsonb_build_object(
      'id', person.id, 'name', person.name, 'active', true, 'department', person.department,
      'branch_id', person.branch_id, 'moves', person.moves, 'job_title', coalesce(nullif(person.job_title, ''), person.position),
      'code', coalesce(nullif(person.employee_code, ''), person.code)),
    'assignments', (
      select coalesce(jsonb_agg(to_jsonb(assignment)), '[]') from public.shift_assignments as assignment
      where tenant_id = person.tenant_id and coalesce(employee_id, person.id) = person.id
        and coalesce(to_date, app.riyadh_day()) >= p_since),
    'members', (
      select coalesce(jsonb_agg(to_jsonb(member)), '[]') from public.project_members as member
      where tenant_id = person.tenant_id and employee_id = person.id));
end $$;

-- What an employee's day follows from: his shifts, his zones, what is stored. Days that were left open come along, however
-- long ago that was, unless payroll holds them.
create function app.day_context(person app.employees) returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
declare
  company constant uuid := person.tenant_id;
  today constant date := app.riyadh_day();
  since constant date := least(today - 3, app.oldest_open_day(company, person.id));
begin
  return jsonb_build_object(
    'now', to_char(now() at time zone 'Asia/Riyadh', 'YYYY-MM-DD"T"HH24:MI'),
    'shifts', (select coalesce(jsonb_agg(to_jsonb(shift)), '[]') from public.work_shifts as shift where tenant_id = company),
    'rotations', (
      select coalesce(jsonb_agg(to_jsonb(rotation)), '[]') from public.shift_rotations as rotation
      where tenant_id = company),
    'periods', (
      select coalesce(jsonb_agg(to_jsonb(period)), '[]') from public.work_ramadan_periods as period
      where tenant_id = company and date_to >= since),
    'sites', (
      select coalesce(jsonb_agg(to_jsonb(site)), '[]') from public.work_sites as site where tenant_id = company),
    'policies', (
      select coalesce(jsonb_agg(to_jsonb(policy) order by created_at desc), '[]') from public.work_policies as policy
      where tenant_id = company),
    'remote', (
      select coalesce(jsonb_agg(date), '[]') from public.work_remote_days
      where tenant_id = company and employee_id = person.id and status = 'approved' and date >= since),
    'holidays', (
      select coalesce(jsonb_agg(jsonb_build_object('name', name, 'date_from', date_from, 'date_to', date_to)), '[]')
      from public.mobile_holidays where tenant_id = company and date_to >= since),
    'leaves', (
      select coalesce(jsonb_agg(request), '[]') from app.asked_leaves
      where tenant_id = company and employee_id = person.id and date_from <= (today + 7)::text and date_to >= since::text),
    'days', (
      select coalesce(jsonb_agg(to_jsonb(day)), '[]') from app.attendance_days as day
      where tenant_id = company and employee_id = person.id
        and (date > today - 4 or date >= since and check_in is not null and check_out is null)),
    'closed_by_itself', (select closed_by_itself from app.employee_devices where employee_id = person.id),
    'left_zone', (select left_zone from app.employee_devices where employee_id = person.id),
    'overtime', (
      select coalesce(jsonb_agg(jsonb_build_object('date', date, 'status', status, 'minutes', minutes)
        order by status = 'rejected', created_at desc), '[]')
      from app.mobile_overtime where employee_id = person.id and date >= since),
    'is_supervisor', exists (
      select from public.mobile_supervisors where tenant_id = company and supervisor_id = person.id))
    || app.works_by(person, since);
end $$;

-- The first day on which somebody came and never went, of the last two months and since his last pay.
create function app.oldest_open_day(p_tenant uuid, p_employee text) returns date
language plpgsql stable set search_path = '' as $$
begin
  return (
    select min(date) from public.attendance
    where tenant_id = p_tenant and employee_id = p_employee and check_in is not null and check_out is null
      and date > app.today() - 62 and date > coalesce((
        select max(date_to) from public.payroll_days where tenant_id = p_tenant and employee_id = p_employee), '-infinity'));
end $$;

-- Counts a call whose signature holds, and refuses it the second time. Gives what the employee's day follows from.
create function public.mobile_call(p_device text, p_nonce text) returns jsonb
language plpgsql security definer set search_path = '' set jit = off as $$
declare
  person constant app.employees := app.caller_of_phone(p_device);
  calls integer;
begin
  delete from app.device_calls where device_id = p_device and seen_at < now() - interval '15 minutes';
  insert into app.device_calls (device_id, nonce) select p_device, p_nonce where person.id is not null
  on conflict do nothing;
  if not found then
    return app.device_refusal('unauthorized');
  end if;
  select count(*) into calls from app.device_calls where device_id = p_device and seen_at > now() - interval '1 minute';
  if calls > 120 then -- a lively talk asks often
    return app.device_refusal('too_many');
  end if;
  return app.day_context(person) || jsonb_build_object(
    'ok', true, 'bio', (select to_jsonb(known) from app.device_bio_keys as known where device_id = p_device));
end $$;

-- The same for some phones whose owners left days open, with the phone (`device`): they are asked for nobody's call.
create function public.phones_with_open_days() returns jsonb
language plpgsql security definer set search_path = '' set jit = off as $$
declare
  phones text[];
begin
  with asked as (
    update app.employee_devices set days_seen_at = now()
    where id in (
      select device.id
      from app.employee_devices as device join app.employees as person on person.id = employee_id
      where (days_seen_at < now() - interval '10 minutes') is not false
        and app.oldest_open_day(tenant_id, person.id) is not null
      order by days_seen_at nulls first limit 100
      for update of device skip locked)
    returning id
  )
  select array_agg(id) into phones from asked;
  return (
    select coalesce(jsonb_agg(app.day_context(person) || jsonb_build_object('device', device)), '[]')
    from unnest(phones) as device cross join lateral app.caller_of_phone(device) as person where person.id is not null);
end $$;

-- Stores an employee's own day, which the server worked out, by the way that all days go. The company itself lets it be
-- written, and the employee signs.
create function app.store_own_day(person app.employees, p_day jsonb) returns boolean
language plpgsql set search_path = '' as $$
declare
  caller constant text := app.act_for(person.tenant_id);
  answer constant jsonb := public.save_attendance_days(jsonb_build_array(
    '{"source": "mobile"}' || p_day || jsonb_build_object('employee_id', person.id)), person.name) -> 0;
begin
  perform set_config('request.jwt.claims', caller, true);
  return answer ->> 'saved' = 'true';
end $$;

-- Stores a day of the phone's owner, as long as nobody changed it meanwhile. Nobody pressed where he walked out of the zone,
-- or where a forgotten day was closed.
create function public.mobile_save_day(
  p_device text, p_day jsonb, p_event text, p_proven boolean default false, p_by_itself boolean default false,
  p_left_zone boolean default false
) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  person constant app.employees := app.caller_of_phone(p_device);
begin
  if person.id is null or not app.store_own_day(person, p_day) then
    return false;
  end if;
  if p_proven then
    update public.attendance set
      auth_in = case p_event when 'm_check_in' then 'biometric' else auth_in end,
      auth_out = case p_event when 'm_check_out' then 'biometric' else auth_out end
    where tenant_id = person.tenant_id and employee_id = person.id and date = (p_day ->> 'date')::date;
  end if;
  if p_by_itself then
    update app.employee_devices set closed_by_itself = p_day ->> 'check_out' where id = p_device;
  else
    update app.employee_devices set left_zone = case when p_left_zone then p_day ->> 'check_out' end where id = p_device;
  end if;
  perform app.log_device_event(person, p_event, jsonb_build_object(
    'auto', case when p_by_itself then 'forgotten' when p_left_zone then 'left' end), person.name);
  perform app.notify_supervisors(
    person,
    case when p_event = 'm_check_in' then 'حضور: ' when p_by_itself or p_left_zone then 'انصراف تلقائي: ' else 'انصراف: ' end || person.name,
    case when p_event = 'm_check_in' then (
      select 'تأخر ' || late_minutes || ' دقيقة'
      from app.counted_days(person.tenant_id, (p_day ->> 'date')::date, (p_day ->> 'date')::date, person.id)
      where late_minutes > 0) end);
  return true;
end $$;

-- Who sits at a computer checks in there, too. Gives what his day follows from, with his phone if he has one. On a shared
-- login the call says who gave his PIN, as all others do in their header.
create function public.desk_day(p_employee text default null) returns jsonb
language plpgsql security definer set search_path = '' set jit = off as $$
declare
  headers constant text := current_setting('request.headers', true);
  person app.employees;
begin
  perform app.demand('view:hr');
  if p_employee <> '' then
    perform set_config('request.headers', (
      coalesce(nullif(headers, ''), '{}')::jsonb || jsonb_build_object('x-employee', p_employee))::text, true);
  end if;
  select * into person from app.employees
  where id = (app.acting()).id and tenant_id = app.tenant_id() and active is not false;
  if person.id is null then
    perform app.refuse();
  end if;
  return app.day_context(person) || jsonb_build_object(
    'device', (select id from app.employee_devices where employee_id = person.id));
end $$;

-- Stores such a day, which the server worked out at its own time.
create function public.store_desk_day(p_employee text, p_day jsonb) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  person app.employees;
begin
  select * into person from app.employees where id = p_employee;
  return app.store_own_day(person, p_day);
end $$;

create function public.mobile_photo(p_device text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return nullif((app.caller_of_phone(p_device)).photo, '');
end $$;

create function public.mobile_bio_challenge(p_device text, p_purpose text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  made constant text := replace(gen_random_uuid()::text || gen_random_uuid()::text, '-', '');
begin
  delete from app.device_bio_challenges where device_id = p_device and expires_at < now() - interval '1 hour';
  insert into app.device_bio_challenges (challenge, device_id, purpose) values (made, p_device, p_purpose);
  return made;
end $$;

-- Uses a challenge up, whether its answer holds or not. Gives why it can't be answered any more.
create function public.mobile_bio_take(p_device text, p_purpose text, p_challenge text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  known app.device_bio_challenges;
begin
  select * into known from app.device_bio_challenges
  where challenge = p_challenge and device_id = p_device and purpose = p_purpose for update;
  update app.device_bio_challenges set used = true where challenge = known.challenge;
  return case when known.challenge is null then 'bio_invalid' when known.used then 'bio_replayed'
    when known.expires_at < now() then 'bio_expired' end;
end $$;

-- Keeps the key of a phone's fingerprint. The first one stays until the office resets it.
create function public.mobile_bio_register(p_device text, p_credential text, p_key text, p_alg integer) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.device_bio_keys (device_id, credential_id, public_key, alg)
  values (p_device, p_credential, p_key, p_alg) on conflict do nothing;
  return found;
end $$;

-- A copy of a key counts on its own, and so falls behind.
create function public.mobile_bio_count(p_device text, p_count bigint) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update app.device_bio_keys set sign_count = p_count
  where device_id = p_device and (p_count > sign_count or p_count = 0 and sign_count = 0);
  return found;
end $$;

revoke execute on function
  public.mobile_device_key, public.mobile_call, public.phones_with_open_days, public.mobile_save_day, public.store_desk_day, public.mobile_photo, public.mobile_bio_challenge,
  public.mobile_bio_take, public.mobile_bio_register, public.mobile_bio_count
  from authenticated;

-- Who forgets to check out may never open the app again. The function that phones call has the rules of time.
create function app.ask_for_open_days() returns void
language plpgsql set search_path = '' as $$
begin
  if to_regclass('app.service_address') is not null and exists (
    select from app.employee_devices join app.employees as person on person.id = employee_id
    where app.oldest_open_day(tenant_id, person.id) is not null)
  then
    perform net.http_post(url => url || '/functions/v1/mobile-api/open-days', timeout_milliseconds => 60000)
    from app.service_address;
  end if;
end $$;

select app.schedule_job('open-days', '*/15 * * * *', 'select app.ask_for_open_days()');
