-- What came in and went out in each month from one to another ("2026-03"), for the operator's cockpit. Amounts below 0 count
-- as if they were above, credit notes are taken off since their invoice was paid, and costs outside the four kinds of the
-- cockpit as operating ones; both are counted, so that he hears of them. How many companies paid takes longer, and is counted
-- only for who asks; whose payment was credited whole paid nothing.
create function public.platform_flows(p_from text, p_to text, p_payers boolean default false) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  first_day constant date := p_from || '-01';
  last_day constant date := (p_to || '-01')::date + interval '1 month' - interval '1 day';
begin
  perform app.demand_operator();
  return (with payments as (
    select date, sum(abs(amount)) as paid, count(*) filter (where amount < 0) as negative
    from public.platform_revenue where date between first_day and last_day
    group by date
  ), payers as (
    select date_trunc('month', date::timestamp) as began, count(distinct nullif(lower(trim(tenant_email)), '')) as payers
    from public.platform_revenue where p_payers and date between first_day and last_day and credited < abs(amount)
    group by 1
  ), flows as (
    select date_trunc('month', date::timestamp) as began, sum(paid) as revenue, 0 as opex, 0 as liabilities, 0 as cloud,
      0 as gateway, sum(negative) as negative, 0 as unknown
    from payments group by 1
    union all
    select date_trunc('month', counted_on::timestamp), -sum(total), 0, 0, 0, 0, 0, 0
    from public.platform_invoices where counted_on between first_day and last_day
    group by 1
    union all
    select date_trunc('month', date::timestamp), 0,
      sum(amount) filter (where category not in ('liabilities', 'cloud', 'gateway')),
      sum(amount) filter (where category = 'liabilities'), sum(amount) filter (where category = 'cloud'),
      sum(amount) filter (where category = 'gateway'), 0,
      count(*) filter (where category not in ('opex', 'liabilities', 'cloud', 'gateway'))
    from public.platform_expenses where date between first_day and last_day
    group by 1
  ), months as (
    select to_char(began, 'YYYY-MM') as month, sum(revenue) as revenue, coalesce(sum(opex), 0) as opex,
      coalesce(sum(liabilities), 0) as liabilities, coalesce(sum(cloud), 0) as cloud,
      coalesce(sum(gateway), 0) as gateway, coalesce(max(payers), 0) as paying_tenants, sum(negative) as negative_rows,
      sum(unknown) as unknown_rows
    from flows left join payers using (began) group by began
  )
  select coalesce(jsonb_agg(months order by month), '[]') from months);
end $$;

-- The months in which anything was paid or taken back, the newest first. It steps from month to month and reads no month's rows.
create function public.platform_months() returns text[]
language plpgsql stable security definer set search_path = '' as $$
declare
  months text[] := '{}';
  day date := 'infinity';
begin
  perform app.demand_operator();
  loop
    day := greatest(
      (select max(date) from public.platform_revenue where date < day),
      (select max(date) from public.platform_expenses where date < day),
      (select max(counted_on) from public.platform_invoices where counted_on < day));
    exit when day is null;
    months := months || to_char(day, 'YYYY-MM');
    day := date_trunc('month', day::timestamp);
  end loop;
  return months;
end $$;
