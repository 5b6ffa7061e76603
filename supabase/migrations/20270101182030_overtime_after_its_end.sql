-- Overtime that a supervisor allows once it is over: whoever stayed was checked out at the shift's end, and couldn't press any more.
-- His day then ends with the overtime, by the rules of time that the phones' function has.

-- Whose day a word on overtime changes, which one, and to how much of it. Null where it changes none.
create function public.mobile_ot_day(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  person constant app.employees := app.demand_supervisor(p_device);
  member app.employees;
  asked app.mobile_overtime;
  closed text;
begin
  select * into asked from app.mobile_overtime where id = p ->> 'id';
  select * into member from app.team_of(person) where id = coalesce(asked.employee_id, p ->> 'employee');
  if asked.id is null and app.is_period(p ->> 'date', p ->> 'date') then
    asked.date := p ->> 'date';
    asked.minutes := greatest(-1, least(1440, app.figure(p ->> 'minutes')));
  elsif p -> 'approve' = 'false' then
    asked.minutes := case when asked.status = 'approved' then 0 end;
  end if;
  -- His phone remembers the last check-out alone that nobody pressed. The log tells of those before.
  select check_out into closed
  from public.attendance as day join public.device_audit_log as log on log.tenant_id = day.tenant_id and log.created_at = edited_at
  where day.tenant_id = member.tenant_id and day.employee_id = member.id and date = asked.date
    and log.employee_id = member.id and details ->> 'auto' = 'forgotten';
  return case when member.id is not null and asked.date is not null and asked.minutes >= 0
    and exists (select from app.employee_devices where employee_id = member.id)
  then jsonb_build_object('date', asked.date, 'minutes', asked.minutes, 'owner',
    app.day_context(member) || case when closed is null then '{}' else jsonb_build_object('closed_by_itself', closed) end) end;
end $$;
revoke execute on function public.mobile_ot_day from authenticated;

-- Stores such a day (`p_day`), if there is one. What payroll has paid can't bring any more.
create function app.end_with_overtime(p_supervisor app.employees, p_member app.employees, p_day jsonb) returns void
language plpgsql set search_path = '' as $$
declare
  day constant date := p_day ->> 'date';
begin
  if day is null then
    return;
  elsif app.is_paid_day(p_member.tenant_id, p_member.id, day) then
    raise exception 'day_paid';
  elsif not app.store_own_day(p_member, p_day) then
    raise exception 'server'; -- somebody else was quicker
  end if;
  update public.attendance set entered_by = p_supervisor.name
  where tenant_id = p_member.tenant_id and employee_id = p_member.id and date = day;
  update app.employee_devices set closed_by_itself = p_day ->> 'check_out'
  where employee_id = p_member.id and coalesce(left(closed_by_itself, 10) <= day::text, true);
end $$;

-- What waits for a word, what was decided in the last days, and what was ordered for the next ones. Whoever asked on a Thursday hears
-- on Sunday.
create or replace function public.mobile_ot_team(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  person constant app.employees := app.demand_supervisor(p_device);
  names constant jsonb := app.names_in_team(person);
  today constant date := app.riyadh_day();
begin
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', asked.id, 'name', names -> member.id, 'status', status, 'minutes', minutes, 'reason', reason, 'date', date,
      'ordered', source = 'supervisor', 'open', status <> 'rejected' and not app.has_left(member, date))
      order by status <> 'pending', asked.created_at desc), '[]')
    from app.team_of(person) as member join app.mobile_overtime as asked on asked.employee_id = member.id
    where date >= today - case status when 'pending' then 3 else 1 end));
end $$;

-- The day comes apart from what a phone sends, which the function of an older version hands on as it is.
drop function public.mobile_ot_decide(text, jsonb);
drop function public.mobile_ot_order(text, jsonb);

-- A word on what waits for one. Whoever sees it approved (`was`) can still take it back, until the employee has left.
create function public.mobile_ot_decide(p_device text, p jsonb, p_day jsonb default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person constant app.employees := app.demand_supervisor(p_device);
  decision constant text := case p -> 'approve' when 'true' then 'approved' when 'false' then 'rejected' end;
  asked app.mobile_overtime;
begin
  if decision is null then
    raise exception 'bad_request';
  end if;
  select * into asked from app.mobile_overtime
  where id = p ->> 'id' and employee_id in (select id from app.team_of(person)) for update;
  if asked.id is null then
    raise exception 'not_found';
  elsif asked.status = decision then
    return '{}'; -- the answer was lost, or a colleague says the same
  elsif asked.status <> 'pending' and (asked.status <> 'approved' or p ->> 'was' is distinct from 'approved') then
    raise exception 'already_decided';
  elsif asked.status = 'approved' and app.has_left(app.demand_member(person, asked.employee_id), asked.date) then
    raise exception 'already_left';
  end if;
  update app.mobile_overtime
  set status = decision,
    decided_by = person.id, decided_at = now()
  where id = asked.id;
  perform app.end_with_overtime(person, app.demand_member(person, asked.employee_id), p_day);
  perform app.notify_phone(person.tenant_id, asked.employee_id,
    case when decision = 'approved' then 'اعتُمد العمل الإضافي'
      when asked.status = 'approved' then 'أُلغي العمل الإضافي يوم ' || asked.date
      else 'رُفض العمل الإضافي' end,
    asked.minutes || ' دقيقة — ' || person.name);
  return '{}';
end $$;

-- Orders overtime for a day, also in place of what was asked for or ordered before.
create function public.mobile_ot_order(p_device text, p jsonb, p_day jsonb default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  person constant app.employees := app.demand_supervisor(p_device);
  member constant app.employees := app.demand_member(person, p ->> 'employee');
  day constant date := app.day_to_order(member, p ->> 'date');
  wanted constant numeric := app.figure(p ->> 'minutes');
  why constant text := app.overtime_reason(p ->> 'reason');
  is_new boolean;
begin
  if wanted not between 15 and 720 or wanted % 15 <> 0 then
    raise exception 'bad_minutes';
  elsif app.has_left(member, day) then
    raise exception 'already_left';
  end if;
  -- Both words come to one row, and the later one holds.
  insert into app.mobile_overtime as known (
    employee_id, date, minutes, reason, status, source, decided_by, decided_at)
  values (member.id, day, wanted, why, 'approved', 'supervisor', person.id, now())
  on conflict (employee_id, date) where status <> 'rejected' do update set
    minutes = excluded.minutes, reason = excluded.reason, status = excluded.status, source = excluded.source,
    decided_by = excluded.decided_by, decided_at = excluded.decided_at
  where (known.minutes, known.reason, known.status) is distinct from (excluded.minutes, excluded.reason, excluded.status)
  returning created_at = now() into is_new;
  if found then
    perform app.end_with_overtime(person, member, p_day);
    perform app.notify_phone(member.tenant_id, member.id,
      case when is_new then 'أمر عمل إضافي يوم ' else 'تغيّر العمل الإضافي يوم ' end || day, wanted || ' دقيقة — ' || why);
  end if;
  return '{}';
end $$;
revoke execute on function public.mobile_ot_decide, public.mobile_ot_order from authenticated;
