-- The months of a year in which people worked for wages that the books don't know, by a payroll, a payment or an entry.
-- What somebody got who left since, his settlement included, says nothing of the others.
create or replace function app.months_without_pay(p_tenant uuid, p_year integer) returns setof text
language sql stable set search_path = '' as $$
  select missing
  from generate_series(0, 11) as passed
  cross join lateral to_char(make_date(p_year, 1, 1) + make_interval(months => passed), 'YYYY-MM') as missing
  cross join lateral app.month_end(missing) as last_day
  where last_day < app.riyadh_day()
    and last_day >= (select app.riyadh_day(min(created_at)) from public.settings where tenant_id = p_tenant)
    and exists (
      select from app.employees
      where tenant_id = p_tenant and active and salary > 0 and id not like 'demo-%'
        and coalesce(hire_date, app.riyadh_day(created_at)) <= last_day)
    and not exists (select from app.known_pay where tenant_id = p_tenant and month = missing)
    and not exists (
      select from app.paid_wages as paid
      where tenant_id = p_tenant and strpos(pays, missing) > 0 and not exists (
        select from app.employees as person
        where person.tenant_id = p_tenant and person.id = paid.employee_id and active is false))
    and not exists (
      select from public.journal_lines
      where tenant_id = p_tenant and account = '5300' and entry_source <> 'expenses'
        and entry_date between date_trunc('month', last_day) and last_day
      having sum(debit - credit) > 0)
  order by missing
$$;
