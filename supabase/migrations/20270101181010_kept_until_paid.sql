-- Whoever is still to get pay stays in the register, too: a run pays nobody who isn't there, and no file of the bank goes out
-- without his IBAN.

-- The last day of somebody who left and whose last wage is still to come with one of the next runs. A company that has had people
-- for three months and made no run in them pays them elsewhere, for all we know.
create function app.awaits_last_wage(person app.employees) returns date
language plpgsql stable set search_path = '' as $$
declare
  last_day constant date := (app.left_by(person.tenant_id, person.id)).last_day;
  this_month constant date := date_trunc('month', app.today());
  next_run constant date := coalesce(
    (select max(month) || '-01' from public.payroll_days where tenant_id = person.tenant_id)::date + interval '1 month',
    this_month - interval '1 month');
  lately constant date := greatest(
    (select min(created_at) from app.employees where tenant_id = person.tenant_id),
    (select max(created_at) from public.payroll where tenant_id = person.tenant_id));
begin
  return case when last_day is not null and app.full_wage(person) > 0 and lately > app.today() - 92 and exists (
    select from generate_series(next_run, greatest(next_run, this_month), '1 month') as month
    cross join lateral app.days_to_pay(person.tenant_id, to_char(month, 'YYYY-MM')) as due
    where employee_id = person.id and wage_days > 0)
  then last_day end;
end $$;

-- The month of a run that still owes somebody his pay. After three months he was paid elsewhere, for all we know.
create function app.unpaid_month(p_tenant uuid, p_employee text) returns text
language plpgsql stable set search_path = '' as $$
begin
  return (
    select min(month) from (
      select pay.month from app.pay_debts as pay join public.payroll as run on run.id = run_id and run.tenant_id = pay.tenant_id
      where pay.tenant_id = p_tenant and employee_id = p_employee and kind = 'wages' and run.created_at > app.today() - 92
      group by 1 having sum(owed - settled) > 0
    ) as his
    -- Money without a name paid him along with the others.
    where app.open_pay(p_tenant, month) >= 1);
end $$;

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
  unpaid text;
  paid_until date;
begin
  -- The run that a colleague approves at this moment can be his.
  perform app.lock_payroll(old.tenant_id);
  unpaid := app.unpaid_month(old.tenant_id, old.id);
  paid_until := app.awaits_last_wage(old);
  if paid_until is not null then -- which also bears what he owes
    raise exception 'employee_awaits: % آخر يوم لهذا الموظف، ولم يُصرف راتبه بعد', paid_until;
  elsif advances > 0 then
    raise exception 'employee_owes: % ريال من سلفة هذا الموظف لم تُسدَّد بعد', advances;
  elsif held > 0 then
    raise exception 'employee_holds: % من العهد لدى هذا الموظف', held;
  elsif last_day is not null then
    raise exception 'employee_leaves: % آخر يوم لهذا الموظف في إجراء إنهاء خدمة مفتوح', last_day;
  elsif unpaid is not null then
    raise exception 'employee_unpaid: % شهر لم يُصرف فيه راتب هذا الموظف', unpaid;
  end if;
  return old;
end $$;
