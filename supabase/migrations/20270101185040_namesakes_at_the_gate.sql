-- Who can unlock a shared screen. The code tells apart those who share a name.
drop function public.staff_gate_roster();
create function public.staff_gate_roster()
returns table (id text, name text, job_title text, created_at timestamptz, employee_code text)
language sql stable security definer set search_path = '' as $$
  select employee.id, employee.name, employee.job_title, employee.created_at, employee.employee_code
  from app.employees as employee
  where employee.tenant_id = (select app.gate_tenant()) and app.passes_gate(employee)
  order by employee.created_at desc, employee.id
$$;
