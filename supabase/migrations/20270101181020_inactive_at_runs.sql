-- Before a run somebody is asked about those whom the last one paid and who are inactive now: it pays them nothing, and no later one
-- does once they are back.

-- Who was paid for the month before, as far as runs go, and is inactive without having left; with his last day, if he is leaving.
create function app.away_since_run(p_tenant uuid, p_month text) returns jsonb
language plpgsql stable set search_path = '' as $$
#variable_conflict use_column
declare
  last_run constant text := (select max(month) from public.payroll_days where tenant_id = p_tenant and month < p_month);
begin
  return (
    select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object('id', id, 'name', name, 'last_day', (
      select last_day from public.employee_offboardings
      where tenant_id = p_tenant and employee_id = person.id and status in ('open', 'cleared')))) order by name, id), '[]')
    from app.employees as person
    where tenant_id = p_tenant and active is false and id not in (select id from app.paid_people(p_tenant))
      and id in (
        select employee_id from public.payroll_days where tenant_id = p_tenant and month = last_run and wage_days > 0)
      and not exists (
        select from public.payroll_days where tenant_id = p_tenant and employee_id = person.id and month = p_month));
end $$;

-- What attendance still lacks of the days that a run of the month would hold, what the opening balances owe for it already, and
-- whom it leaves out since they are inactive, to be asked before it is approved. Whoever's punches wait needs no other question.
create or replace function public.payroll_gaps(p_month text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  people jsonb;
  unready jsonb;
begin
  perform app.demand('view:hr');
  select coalesce(jsonb_agg(jsonb_build_object('id', id, 'name', name, 'period', period)), '[]') into people
  from (
    select employee_id, jsonb_build_object('from', min(date_from), 'to', max(date_to)) as period
    from (select *, sum(wage_days) over (partition by employee_id) as earned from app.days_to_pay(company, p_month)) as due
    where earned > 0 and date_from <= date_to group by 1
  ) as held join app.employees as employee on employee.id = employee_id and tenant_id = company;
  unready := app.unready_days(company, people);
  return unready || jsonb_build_object('opened', (
    select coalesce(jsonb_agg(jsonb_build_object('id', kind, 'amount', owed) order by kind desc), '[]') from app.pay_debts
    where tenant_id = company and run_id = 'opening' and month = p_month and owed > 0
  ), 'away', app.away_since_run(company, p_month), 'unrecorded', app.unrecorded_days(company, (
    select coalesce(jsonb_agg(person), '[]') from jsonb_array_elements(people) as person
    where person -> 'id' not in (select waiting -> 'id' from jsonb_array_elements(unready -> 'unread') as waiting))));
end $$;
