-- What is sold and never came, such as a visit or a membership, can't run low: nobody orders it again.

create function app.can_run_low(item public.inventory) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(item.qty, 0) >= 0 or app.ever_came(item.tenant_id, item.id);
end $$;

-- A page of the items that ran low, the shortest first.
create or replace function public.low_stock_page(
  p_limit integer default 50, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language sql stable set search_path = ''
return app.list_page(
  'public.inventory', 'coalesce(qty, 0) <= coalesce(min_stock, 3) and app.can_run_low(listed)',
  'coalesce(qty, 0) - coalesce(min_stock, 3), created_at desc', p_limit, p_offset, p_sums);

-- One of the figures that administrators see at home.
create or replace function app.home_figure(p_name text) returns numeric
language plpgsql stable set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  month constant daterange := daterange(date_trunc('month', today)::date, (date_trunc('month', today) + interval '1 month')::date);
begin
  case p_name
    when 'monthSales' then
      return (select coalesce(sum(total), 0) from app.counted_sales where date <@ month);
    when 'monthExpenses' then
      return (select coalesce(round(sum(amount), 2), 0) from public.expenses where date <@ month);
    when 'receivables' then
      return (select coalesce(sum(outstanding), 0) from app.debts());
    when 'headcount' then
      return (select count(*) from public.employees where active is not false);
    when 'saudisationPct' then
      return (
        select coalesce(round(100.0 * count(*) filter (where is_saudi) / nullif(count(*), 0), 1), 0)
        from public.employees where active is not false);
    when 'openRequests' then
      return (select count(*) from public.requests where status = 'in_progress')
        + (select count(*) from app.departmental_requests(app.tenant_id()) where status = 'in_progress');
    when 'overdueRequests' then
      return (
        select count(hours_late)
        from public.requests as request cross join lateral app.stage_clock(request, now()) as clock
        where request.status = 'in_progress');
    when 'openVacancies' then
      return (select count(*) from public.hiring_requests where status = 'approved');
    when 'pendingHiring' then
      return (select count(*) from public.hiring_requests where status = 'pending_hr');
    when 'lowStock' then
      return (
        select count(*) from public.inventory as item
        where coalesce(qty, 0) <= coalesce(min_stock, 3) and app.can_run_low(item));
    when 'activeProjects' then
      return (select count(*) from public.projects where status = 'active');
    when 'overdueTasks' then
      return (
        select count(*)
        from public.project_tasks as task join public.projects as project on project.id = project_id
        where task.status = 'open' and due_date < today and project.status not in ('completed', 'cancelled'));
  end case;
end $$;

create or replace function public.cash_position(p_today date default app.riyadh_day()) returns jsonb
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
    from public.inventory as item where coalesce(qty, 0) <= coalesce(min_stock, 3) and app.can_run_low(item)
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

-- For what pages show of the stock.
create or replace function public.never_in_stock() returns text[]
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:inventory', 'view:scm', 'view:reports');
  return array(
    select id from public.inventory as item
    where tenant_id = company and qty < 0 and not app.ever_came(company, id));
end $$;
