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
