-- What is left of the petty cash that somebody holds.
create function app.petty_cash_of(p_tenant uuid, p_employee text) returns numeric
language sql stable set search_path = '' as $$
  select coalesce(sum(issued_amount - returned_amount - coalesce(spent, 0)), 0)
  from public.petty_cash_custodies as custody
  left join lateral (
    select sum(amount) as spent from public.petty_cash_claims
    where tenant_id = p_tenant and custody_id = custody.id and status = 'approved') as claims on true
  where tenant_id = p_tenant and employee_id = p_employee and status = 'open'
$$;

-- Closes the file of somebody who left, and with it his entry in the register and his login: all of it, or nothing as long
-- as the checklist isn't complete or he still holds something, petty cash included. `p_net` is what the page showed. Where a
-- hire date or a salary was corrected since, or he gave back an advance, the case gets its new figures and stays open, for
-- somebody to look at them first.
create or replace function public.settle_offboarding(p_id text, p_net numeric default null) returns public.employee_offboardings
language plpgsql security definer set search_path = '' as $$
declare
  leaving public.employee_offboardings := app.taken_offboarding(p_id);
  seen constant numeric := coalesce(p_net, leaving.net_amount);
  owes numeric;
begin
  if leaving.status = 'settled' then
    return leaving;
  elsif leaving.status <> 'cleared' then
    raise exception 'offboarding_clearance: أكمل قائمة الإخلاء أولًا';
  end if;
  perform from app.employees where id = leaving.employee_id and tenant_id = leaving.tenant_id for update;
  if app.petty_cash_of(leaving.tenant_id, leaving.employee_id) > 0 or exists (
    select from public.employee_assets
    where tenant_id = leaving.tenant_id and employee_id = leaving.employee_id and status = 'issued')
  then
    raise exception 'offboarding_custody: توجد عهد غير مستردة لهذا الموظف';
  end if;
  owes := app.dues_of(leaving);
  leaving.deductions := greatest(0, leaving.deductions + owes - coalesce(leaving.dues, owes));
  leaving := app.reckoned(leaving);
  if (leaving.net_amount <> seen) is not true then
    leaving.status := 'settled';
    leaving.settled_at := now();
  end if;
  update public.employee_offboardings
  set status = leaving.status, settled_at = leaving.settled_at, hire_date = leaving.hire_date,
    years_of_service = leaving.years_of_service, final_wage = leaving.final_wage, eosb_amount = leaving.eosb_amount,
    net_amount = leaving.net_amount, deductions = leaving.deductions, dues = leaving.dues
  where id = leaving.id;
  if leaving.status <> 'settled' then
    return leaving;
  end if;
  update public.employee_contracts set status = 'terminated', terminated_on = leaving.last_day
  where tenant_id = leaving.tenant_id and employee_id = leaving.employee_id and status = 'active';
  update app.employees set active = false where id = leaving.employee_id and tenant_id = leaving.tenant_id;
  return leaving;
end $$;

-- What is proposed to be deducted from a settlement: what was paid ahead and, once no further wage bears it all, what he owes.
-- `more` is what that adds to the deductions of his open case, if he has one, or takes off them. `cash` is the petty cash
-- that he still holds.
create or replace function public.leaving_dues(p_employee text, p_last_day date) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  person app.employees;
  leaving public.employee_offboardings;
begin
  perform app.demand('view:hr');
  select * into person from app.employees where id = p_employee and tenant_id = company;
  select * into leaving from public.employee_offboardings
  where tenant_id = company and employee_id = person.id and status in ('open', 'cleared');
  leaving.tenant_id := company;
  leaving.employee_id := person.id;
  leaving.last_day := p_last_day;
  leaving.deductions := coalesce(leaving.deductions, 0);
  return jsonb_build_object(
    'ahead', app.paid_ahead(person, p_last_day),
    'owed', case when leaving.status = 'cleared' or app.has_last_wage(company, person.id, p_last_day) then (
      select coalesce(sum(owed), 0) from app.open_items(company) where employee_id = person.id and kind <> 'bonus') else 0 end,
    'more', app.leaver_owes(leaving) - coalesce(leaving.dues, 0),
    'cash', app.petty_cash_of(company, person.id),
    'on_probation', app.is_on_probation(company, person.id, p_last_day));
end $$;

-- Whoever owes an advance, holds custody or is leaving stays in the register: nobody else could settle it.
create or replace function app.keep_employee() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  advances constant numeric := (
    select sum(owed) from app.open_items(old.tenant_id) where employee_id = old.id and kind = 'advance');
  held constant integer := (app.petty_cash_of(old.tenant_id, old.id) > 0)::integer + (
    select count(*) from public.employee_assets
    where tenant_id = old.tenant_id and employee_id = old.id and status = 'issued');
  last_day constant date := (
    select leaving.last_day from public.employee_offboardings as leaving
    where tenant_id = old.tenant_id and employee_id = old.id and status in ('open', 'cleared'));
begin
  if advances > 0 then
    raise exception 'employee_owes: % ريال من سلفة هذا الموظف لم تُسدَّد بعد', advances;
  elsif held > 0 then
    raise exception 'employee_holds: % من العهد لدى هذا الموظف', held;
  elsif last_day is not null then
    raise exception 'employee_leaves: % آخر يوم لهذا الموظف في إجراء إنهاء خدمة مفتوح', last_day;
  end if;
  return old;
end $$;
