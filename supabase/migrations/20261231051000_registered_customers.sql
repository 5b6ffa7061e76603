-- Who isn't in the register, like most who come to a till, is no one customer on whom sales could depend. Nor is he in the
-- register whom tills mean by "عميل نقدي", however he is spelled or called by now: their sales are his.

-- What the company sells, over all years: by month, customer and weekday, and how its quotations and orders stand. In
-- riyals, less what came back, with what was charged later.
create or replace function public.sales_figures() returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off
set work_mem = '32MB' set random_page_cost = 1.1 as $$
declare
  today constant date := app.riyadh_day();
  year constant date := date_trunc('year', today);
  two_years constant date := date_trunc('month', today) - interval '23 months';
  at_tills constant text := app.account_asked('customer', 'عميل نقدي');
  answer jsonb;
begin
  perform app.demand('view:sales');

  -- The documents of two years are read once: for the sums of each day, of each customer and of each way to pay.
  with recent as materialized (
    select date, party, method, this_year, sum(invoices) as count, sum(total) as amount, max(date) as latest,
      min(customer_name collate "C") as written
    from (
      select date, coalesce(customer_id, ' ' || customer_name) as party, coalesce(payment_method, '—') as method,
        invoices, total, date >= year as this_year, customer_name
      from app.counted_sales where date >= two_years
    ) as sold
    group by grouping sets ((date), (party, this_year), (method, this_year))
  ),
  -- Of those before only their number is asked, and who bought: summing up their money takes as long as all else.
  earlier as materialized (
    select date, party, count(*) as count
    from (
      select date, coalesce(customer_id, ' ' || customer_name) as party from app.counted_invoices where date < two_years
    ) as sold
    group by grouping sets ((date), (party))
  ),
  parties as materialized (
    select min(party collate "C") as party, min(written) as written, sum(amount) as value, max(latest) as latest
    from (
      select party, written, case when this_year then amount end as amount, latest from recent where party is not null
      union all
      select party, null, null, '-infinity' from earlier where party is not null
      union all -- whose only invoice was credited, but not what was charged for it later
      select coalesce(customer_id, ' ' || customer_name), null, null, '-infinity' from app.counted_charges
    ) as bought
    group by case when party like ' %' then app.account_of(null, party) else party end
  ),
  days as (
    select date, count, amount from recent where date is not null
    union all
    select date, count, null from earlier where date is not null
  ),
  months as (
    select to_char(date, 'YYYY-MM') as key, sum(amount) as value
    from days where date >= date_trunc('month', today) - interval '23 months' group by 1
  ),
  customers as (
    select * from parties where value is not null
  ),
  -- Only the largest are called by a name, and who else sold as much as the last of them.
  ranked as (
    select value, party not like ' %' and party <> at_tills as registered,
      coalesce(known.name, nullif(case when party like ' %' then substr(party, 2) else written end, ''), '—') as name
    from (select * from customers order by value desc fetch first 6 rows with ties) as largest
    left join app.called_parties as known on known.kind = 'customer' and known.id = party
    order by value desc, name limit 6
  ),
  methods as (
    select method as name, count as value from recent where this_year and method is not null
  ),
  -- Each is looked at with its notes until there are enough.
  latest as (
    select id, number, coalesce(nullif(customer_name, ''), '—') as customer, date, counted.total, created_at
    from public.invoices as invoice
    cross join lateral (select total from app.counted_invoices as it where it.id = invoice.id limit 1) as counted
    order by date desc, created_at desc, id limit 5
  ),
  quotes as materialized (
    select status, count(*), count(*) filter (where status in ('draft', 'sent') and valid_until < today) as expired
    from public.sales_quotes group by status
  )
  select jsonb_build_object(
    'today', today,
    'invoices', (select coalesce(sum(count), 0) from days),
    'monthInvoices', (
      select coalesce(sum(count), 0) from days where date_trunc('month', date) = date_trunc('month', today)),
    'months', (select coalesce(jsonb_agg(months), '[]') from months),
    'weekdays', (
      select jsonb_agg(coalesce(count, 0) order by weekday)
      from generate_series(0, 6) as weekday
      left join (select extract(dow from date) as weekday, sum(count) as count from days group by 1) as counts
        using (weekday)),
    'year', jsonb_build_object(
      'sales', (select coalesce(sum(value), 0) from customers),
      'invoices', (select coalesce(sum(value), 0) from methods),
      'customers', (select count(*) from customers),
      'ranked', (
        select coalesce(jsonb_agg(ranked order by value desc, name), '[]') from ranked),
      'payMix', (select coalesce(jsonb_agg(methods order by value desc, name), '[]') from methods)),
    'dormant', (select count(*) from parties where party <> ' ' and latest < today - 90),
    'latest', (
      select coalesce(jsonb_agg(to_jsonb(latest) - 'created_at' order by date desc, created_at desc, id), '[]') from latest),
    'customers', (select count(*) from public.customers),
    'quotes', (select coalesce(jsonb_object_agg(status, count), '{}') from quotes),
    'expiredQuotes', (select coalesce(sum(expired), 0) from quotes),
    'openOrders', (
      select count(*) from public.sales_orders where status in ('confirmed', 'partially_delivered')))
  into answer;
  return answer;
end $$;
