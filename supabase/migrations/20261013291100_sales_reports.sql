-- What reports call customers and suppliers: by the names of today, told apart where several have the same.
create view app.called_parties with (security_invoker = true) as
select kind, id, case when count(*) over (partition by kind, name) > 1 then app.told_apart(name, code, phone) else name end as name
from (
  select 'customer' as kind, tenant_id, id, name, code, phone from public.customers
  union all
  select 'supplier', tenant_id, id, name, code, phone from public.suppliers
) as registered
where tenant_id = (select app.tenant_id());
grant select on app.called_parties to authenticated, service_role;

-- What was sold and bought, by the documents as they are stored: notes are no part of them.
create view app.traded with (security_invoker = true) as
select
  'sales' as kind, id, coalesce(nullif(number, ''), id) as number, date, created_at, 'customer' as party_kind,
  customer_id as party_id, customer_name as written, total, coalesce(currency_code, 'SAR') as currency,
  coalesce(total_functional, total) as riyals, coalesce(vat_total_functional, vat_total, 0) as vat_riyals
from public.invoices where tenant_id = (select app.tenant_id()) and status = 'active'
union all
select
  'purchases', id, coalesce(nullif(number, ''), id), date, created_at, 'supplier', supplier_id, supplier_name, total,
  coalesce(currency_code, 'SAR'), coalesce(total_functional, total), coalesce(vat_total_functional, vat_total, 0)
from public.purchases where tenant_id = (select app.tenant_id()) and app.bill_counts(status);

-- The same with what their parties are called.
create view app.trade_documents with (security_invoker = true) as
select traded.*, coalesce(known.name, nullif(written, ''), '—') as party
from app.traded left join app.called_parties as known on known.kind = party_kind and known.id = party_id;

-- What notes and returns to suppliers change of that, in riyals.
create function app.trade_adjustments(p_kind text, p_from date, p_to date)
returns table (date date, party_id text, party text, amount numeric)
language plpgsql stable set search_path = '' as $$
#variable_conflict use_column
begin
  if p_kind = 'sales' then
    return query
    select date, customer_id, coalesce(known.name, nullif(customer_name, ''), '—'),
      case type when 'credit' then -1 else 1 end * coalesce(total_functional, total)
    from public.invoice_notes as note left join app.called_parties as known on known.kind = 'customer' and known.id = customer_id
    where note.tenant_id = (select app.tenant_id()) and date between p_from and p_to;
  elsif to_regclass('public.purchase_returns') is not null then
    return query
    select date, supplier_id, coalesce(known.name, nullif(supplier_name, ''), '—'), -(total + vat_total)
    from public.purchase_returns as returned left join app.called_parties as known on known.kind = 'supplier' and known.id = supplier_id
    where returned.tenant_id = (select app.tenant_id()) and app.return_counts(status) and date between p_from and p_to;
  end if;
end $$;
grant select on app.traded, app.trade_documents to authenticated, service_role;

-- Who may see the sales or the purchases of the company.
create function app.demand_trade(p_kind text) returns void
language plpgsql stable set search_path = '' as $$
begin
  perform app.demand(case p_kind when 'sales' then 'view:invoices' else 'view:purchases' end);
end $$;

-- Here and below, "work_mem" keeps the documents of years from being sorted on the disk, and "random_page_cost" has them
-- read from their index, without their lines.

-- Sales or purchases by month and by party, in riyals: of a range, or of the last twelve months. An open start is the
-- first document, an open end today. No more than 36 months are shown.
create function public.trade_report(
  p_kind text, p_from date default null, p_to date default null, p_party text default null
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off
set work_mem = '32MB' set random_page_cost = 1.1 as $$
declare
  today constant date := app.riyadh_day();
  ranged constant boolean := coalesce(p_from <= p_to, coalesce(p_from, p_to) is not null);
  first_day date := date_trunc('month', today) - interval '11 months';
  wanted_end date := date_trunc('month', today) + interval '1 month - 1 day';
  last_day date;
  before date;
  answer jsonb;
begin
  perform app.demand_trade(p_kind);
  if ranged then
    select coalesce(p_from, least(min(date), p_to)), coalesce(p_to, greatest(p_from, today, max(date)))
      into first_day, wanted_end
      from app.trade_documents where kind = p_kind and (p_party is null or party = p_party);
  end if;
  last_day := least(wanted_end, date_trunc('month', first_day) + interval '36 months - 1 day');
  before := first_day - (last_day - first_day + 1);

  with documents as not materialized (
    select *, date >= first_day as shown from app.trade_documents
    where kind = p_kind and date between before and last_day and (p_party is null or party = p_party)
  ),
  -- All documents are read once: for the sums of each day, and for those of each party, which have no date.
  sums as materialized (
    select date, party, shown, count(*) as count, sum(riyals) as total, sum(vat_riyals) as vat
    from documents group by grouping sets ((date, shown), (party, shown))
  ),
  days as (
    select * from sums where shown and date is not null
  ),
  notes as (
    select date_trunc('month', date) as month, sum(amount) as adj
    from app.trade_adjustments(p_kind, first_day, last_day) where p_party is null or party = p_party group by 1
  ),
  months as (
    select to_char(month, 'YYYY-MM') as key, coalesce(sum(count), 0) as count,
      round(coalesce(sum(total - vat), 0), 2) as net, round(coalesce(sum(vat), 0), 2) as vat,
      round(coalesce(sum(total), 0), 2) as total, round(coalesce(min(adj), 0), 2) as adj
    from generate_series(date_trunc('month', first_day)::timestamp, last_day, interval '1 month') as month
    left join days on date_trunc('month', date) = month
    left join notes using (month)
    group by month
  ),
  parties as (
    select party as name, count, round(total, 2) as total from sums where shown and date is null
  )
  select jsonb_build_object(
    'from', first_day, 'to', last_day, 'ranged', ranged, 'cut', last_day < wanted_end,
    'months', (select jsonb_agg(months order by key) from months),
    'parties', (select coalesce(jsonb_agg(parties order by total desc, name), '[]') from parties),
    'topDay', (
      select jsonb_build_object('day', date, 'total', round(total, 2)) from days order by total desc, date limit 1),
    'prev', case when ranged then jsonb_build_object(
      'from', before, 'to', first_day - 1,
      'total', (select round(coalesce(sum(total), 0), 2) from sums where not shown and date is not null)) end)
  into answer;
  return answer;
end $$;

-- Everybody that the company sold to or bought from.
create function public.trade_parties(p_kind text) returns text[]
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off
set work_mem = '32MB' set random_page_cost = 1.1 as $$
begin
  perform app.demand_trade(p_kind);
  return array(
    select party
    from (
      select coalesce(known.name, nullif(written, ''), '—') as party
      from (select distinct party_kind, party_id, written from app.traded where kind = p_kind) as traded
      left join app.called_parties as known on known.kind = party_kind and known.id = party_id
    ) as called
    group by party order by party = '—', party);
end $$;

-- The documents behind a figure of the report, the latest first.
create function public.trade_documents(
  p_kind text, p_from date, p_to date, p_party text default null, p_limit integer default 50, p_offset integer default 0
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off
set work_mem = '32MB' set random_page_cost = 1.1 as $$
begin
  perform app.demand_trade(p_kind);
  return (
    with matching as not materialized (
      select * from app.traded
      where kind = p_kind and date between p_from and p_to and (p_party is null or id in (
        select id from app.trade_documents
        where kind = p_kind and date between p_from and p_to and party = p_party))
    ),
    page as ( -- only these are called by a name
      select page.*, coalesce(known.name, nullif(written, ''), '—') as party
      from (select * from matching order by date desc, created_at desc, id limit p_limit offset p_offset) as page
      left join app.called_parties as known on known.kind = party_kind and known.id = party_id
    )
    select jsonb_build_object(
      'count', (select count(*) from matching),
      'rows', coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'number', number, 'date', date, 'party', party, 'total', total, 'currency', currency)
        order by date desc, created_at desc, id), '[]'))
    from page);
end $$;

-- What the company sells, over all years: by month, customer and weekday, and how its quotations and orders stand. In
-- riyals, less what came back, with what was charged later.
create function public.sales_figures() returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off
set work_mem = '32MB' set random_page_cost = 1.1 as $$
declare
  today constant date := app.riyadh_day();
  year constant date := date_trunc('year', today);
  two_years constant date := date_trunc('month', today) - interval '23 months';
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
    select value,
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
