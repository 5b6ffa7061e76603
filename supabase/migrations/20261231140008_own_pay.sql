-- Nobody decides on his own money: whatever pays, awards or forgives begins with this. Records without an id call people by any
-- name that the register has of them.
create or replace function app.demand_other(p_employee text, p_name text default null) returns void
language plpgsql stable set search_path = '' as $$
declare
  me constant app.person := app.acting();
begin
  if app.is_own(me, p_employee, p_name) or coalesce(p_employee, '') = '' and trim(p_name) <> '' and exists (
    select from app.employees where id = me.id and app.name_key(p_name) in (app.name_key(full_name), app.name_key(name_en)))
  then
    raise exception 'own_money: لا أحد يبتّ في ماله' using errcode = 'insufficient_privilege';
  end if;
end $$;

-- Nor on the overtime or the shift of his department, or of a former one whose days he wasn't paid yet. What holds for a branch, a
-- project or a site holds for many, as what holds for the company does, so it is his own only where he works alone.
create function app.check_own_unit() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand_other(me.id)
  from app.employees as me
  cross join lateral jsonb_array_elements(coalesce(me.moves, '[]') || to_jsonb(me)) as place
  cross join unnest(array[to_jsonb(old), to_jsonb(new)]) as rule
  cross join lateral coalesce(rule ->> 'scope_key', rule ->> 'scope_id') as unit
  where me.id = (app.acting()).id
    and ((place ->> 'until')::date <= (
      select max(date_to) from public.payroll_days where tenant_id = me.tenant_id and employee_id = me.id)) is not true
    and case rule ->> 'scope'
      when 'department' then unit = place ->> 'department'
      when 'branch' then unit = place ->> 'branch_id' and not exists (
        select from app.employees as colleague
        where colleague.tenant_id = me.tenant_id and branch_id = unit and active is not false and colleague.id <> me.id)
      when 'project' then array[me.id] = (
        select array_agg(distinct employee_id) from public.project_members where tenant_id = me.tenant_id and project_id = unit)
      when 'site' then to_jsonb(array[me.id]) = (
        select employee_ids from public.work_sites where tenant_id = me.tenant_id and id = unit)
    end;
  return coalesce(new, old);
end $$;
create trigger own_unit before insert or update or delete on public.work_policies
  for each row when (current_user = 'authenticated') execute function app.check_own_unit();
create trigger own_unit before insert or update or delete on public.shift_assignments
  for each row when (current_user = 'authenticated') execute function app.check_own_unit();

-- Nor on who orders his overtime and decides on his leave.
select app.others_decide('mobile_supervisors', person => 'employee_id');

-- Whoever holds a code can bind a phone of his own by it, and reads that employee's payslips there. So it is told to those alone
-- who see pay anyway, as all do who find the page that asks for it. With the phone of his supervisor he would order his own
-- overtime.
create or replace function public.device_hr_generate_code(p_employee_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('view:mobile_devices');
  perform app.demand('view:hr');
  perform app.demand_other(employee_id) from public.mobile_supervisors
  where tenant_id = app.tenant_id() and supervisor_id = p_employee_id;
  return app.issue_device_code(app.phone_owner(p_employee_id), 'hr');
end $$;
