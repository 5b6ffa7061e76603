-- What the overview of a company's money is drawn from, in riyals: what was sold, bought and spent in the last two years,
-- what there is in cash and at the banks, what runs low, and for administrators the requests that wait for their word.
create index on public.hr_requests (tenant_id, created_at) where status = 'dept_approved';
create function public.cash_position(p_today date default app.riyadh_day()) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  this_month constant date := date_trunc('month', p_today);
  next_month constant date := this_month + interval '1 month';
  openings constant text[] := app.entries_by(app.tenant_id(), 'opening_balances'); -- what there was before is no movement
  answer jsonb;
begin
  perform app.demand('view:dashboard');

  with sales as materialized (
    select date, sum(total) as amount
    from app.counted_sales where date >= this_month - interval '23 months' and date < next_month group by date
  ),
  costs as materialized (
    select 'buys' as kind, date, null as category, coalesce(total_functional, total) as amount
    from public.purchases
    where date >= this_month - interval '11 months' and date < next_month and app.bill_counts(status)
    union all
    select 'exps', date, coalesce(nullif(trim(category), ''), '—'), amount
    from public.expenses where date >= this_month - interval '11 months' and date < next_month
  ),
  months as (
    select 'sales' as kind, to_char(date, 'YYYY-MM') as key, sum(amount) as value from sales group by 2
    union all
    select kind, to_char(date, 'YYYY-MM'), sum(amount) from costs group by 1, 2
  ),
  categories as (
    select category as name, round(sum(amount), 2) as value
    from costs where kind = 'exps' and date >= date_trunc('year', p_today) group by category having sum(amount) <> 0
  ),
  money as materialized (
    select
      count(*) as movements,
      coalesce(sum(amount) filter (where method = 'cash'), 0) as cash,
      coalesce(sum(amount) filter (where method = 'bank'), 0) as bank,
      coalesce(sum(amount) filter (where date = p_today and (document_id = any (openings)) is not true), 0) as flow
    from public.cashbox where method is distinct from 'credit'
  ),
  low as materialized (
    select id, name, coalesce(qty, 0) as qty, coalesce(min_stock, 3) as min
    from public.inventory where coalesce(qty, 0) <= coalesce(min_stock, 3)
  ),
  latest as (
    select id, number, customer_name, date, riyals, status
    from app.credited_invoices order by date desc, created_at desc, id limit 6
  )
  select jsonb_build_object(
    'today', p_today,
    'months', (select coalesce(jsonb_agg(months), '[]') from months),
    'todaySales', (select coalesce(sum(amount), 0) from sales where date = p_today),
    'categories', (select coalesce(jsonb_agg(categories order by value desc, name), '[]') from categories),
    'cash', cash, 'bank', bank, 'todayFlow', flow,
    'traded', movements > 0 or exists (select from app.counted_invoices),
    'lowStock', (select count(*) from low),
    'lowItems', (
      select coalesce(jsonb_agg(items order by qty - min, name), '[]')
      from (select * from low order by qty - min, name limit 200) as items),
    'recent', (select coalesce(jsonb_agg(latest), '[]') from latest),
    'requests', (
      select coalesce(jsonb_agg(request order by created_at desc, id), '[]')
      from public.hr_requests as request where status = 'dept_approved' and app.may('admin')))
  into answer from money;
  return answer;
end $$;
