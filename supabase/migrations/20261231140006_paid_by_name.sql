-- What people got by name of the pay of runs. A payment can settle it in several steps.
create view app.named_pay as
select debt.tenant_id, run_id, debt.month, debt.employee_id, paid.created_at, paid.id, jsonb_build_object(
  'by', coalesce(number, description), 'date', paid.date, 'method', paid.method, 'amount', sum(debt.settled)) as payment
from app.pay_debts as debt
join public.expenses as paid on paid.id = document_id and paid.tenant_id = debt.tenant_id
left join public.cash_vouchers as voucher on voucher.id = paid.id and voucher.tenant_id = paid.tenant_id
where debt.kind = 'wages' and debt.employee_id <> '' and debt.settled <> 0
group by debt.tenant_id, run_id, debt.month, debt.employee_id, paid.id, number
having sum(debt.settled) <> 0;

create or replace function app.named_payments(run public.payroll) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(payment || jsonb_build_object('employee_id', employee_id) order by created_at, id), '[]')
  from app.named_pay where tenant_id = run.tenant_id and month = run.month and run_id = run.id
$$;

-- The same of one run, for its payslips.
create function public.payroll_payments(p_run text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:hr');
  return coalesce(
    (select app.named_payments(run) from public.payroll as run where tenant_id = app.tenant_id() and id = p_run), '[]');
end $$;

create or replace function public.mobile_payslips(p_device text, p jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  paid constant jsonb := (
    select jsonb_object_agg(run_id, payments) from (
      select run_id, jsonb_agg(payment order by created_at, id) as payments
      from app.named_pay where tenant_id = me.tenant_id and employee_id = me.id group by 1) as by_run);
begin
  return jsonb_build_object('items', (
    select coalesce(jsonb_agg(jsonb_build_object('month', month, 'net', line -> 'net', 'overtime', line -> 'overtime',
      'bonus', line -> 'bonus', 'gosi', line -> 'gosi_employee', 'advance', line -> 'advance_deduction',
      'penalty', line -> 'penalty', 'late_deduction', line -> 'late_deduction', 'absence', line -> 'absence_deduction',
      'wage', app.figure(line ->> 'salary') + app.figure(line ->> 'housing_allowance')
        + app.figure(line ->> 'transport_allowance') + app.figure(line ->> 'other_allowance'),
      'period', line -> 'period', 'paid', coalesce(paid -> id, '[]')) order by month desc, created_at desc), '[]')
    from public.payroll cross join lateral jsonb_path_query(
      details, '$[*] ? (@.employee_id == $me)', jsonb_build_object('me', me.id)) as line
    where tenant_id = me.tenant_id));
end $$;
