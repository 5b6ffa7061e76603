-- Sales or purchases by month and by party, in riyals: of a range, or of the last twelve months. An open start is the
-- first document, an open end today. No more than 36 months are shown. A month holds its documents as they are stored, and
-- apart from that what its notes change. Wherever documents are compared (months, days, parties, periods), each counts with
-- what its notes left of it, and a cancelled one not at all.
create or replace function public.trade_report(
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

  with credited as materialized (
    select id, status <> 'canceled' as sold, riyals - left_riyals as back
    from app.credited_invoices
    where p_kind = 'sales' and date between before and last_day and id in (
      select invoice_id from public.invoice_notes where tenant_id = (select app.tenant_id()) and type = 'credit')
  ),
  documents as not materialized (
    select date, party, date >= first_day as shown, 1 as stored, riyals, vat_riyals, coalesce(sold, true)::integer as sold,
      case when sold is null then riyals when sold then riyals - back else 0 end as worth
    from app.trade_documents left join credited using (id)
    where kind = p_kind and date between before and last_day and (p_party is null or party = p_party)
    union all
    select date, party, date >= first_day, 0, 0, 0, 0, total
    from (
      select date, total, coalesce(known.name, nullif(customer_name, ''), '—') as party
      from app.counted_sales left join app.called_parties as known on known.kind = 'customer' and known.id = customer_id
      where p_kind = 'sales' and invoices = 0 and date between before and last_day
    ) as charged
    where p_party is null or party = p_party
  ),
  -- All documents are read once: for the sums of each day, and for those of each party, which have no date.
  sums as materialized (
    select date, party, shown, sum(stored) as count, sum(riyals) as total, sum(vat_riyals) as vat, sum(sold) as sold,
      sum(worth) as worth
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
      round(coalesce(sum(total), 0), 2) as total, round(coalesce(min(adj), 0), 2) as adj,
      round(coalesce(sum(worth), 0), 2) as worth
    from generate_series(date_trunc('month', first_day)::timestamp, last_day, interval '1 month') as month
    left join days on date_trunc('month', date) = month
    left join notes using (month)
    group by month
  ),
  parties as (
    select party as name, sold as count, round(worth, 2) as total from sums where shown and date is null and worth <> 0
  )
  select jsonb_build_object(
    'from', first_day, 'to', last_day, 'ranged', ranged, 'cut', last_day < wanted_end,
    'months', (select jsonb_agg(months order by key) from months),
    'parties', (select coalesce(jsonb_agg(parties order by total desc, name), '[]') from parties),
    'topDay', (
      select jsonb_build_object('day', date, 'total', round(worth, 2)) from days where worth > 0
      order by worth desc, date limit 1),
    'prev', case when ranged then jsonb_build_object(
      'from', before, 'to', first_day - 1,
      'total', (select round(coalesce(sum(worth), 0), 2) from sums where not shown and date is not null)) end)
  into answer;
  return answer;
end $$;

-- The documents of a period as they are stored, the latest first. "worth" is what their notes left of them, in riyals.
create or replace function public.trade_documents(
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
      select page.*, coalesce(known.name, nullif(written, ''), '—') as party, riyals + coalesce(noted, 0) as worth
      from (select * from matching order by date desc, created_at desc, id limit p_limit offset p_offset) as page
      left join app.called_parties as known on known.kind = party_kind and known.id = party_id
      cross join lateral (
        select sum(case type when 'credit' then -1 else 1 end * coalesce(total_functional, note.total)) as noted
        from public.invoice_notes as note where tenant_id = (select app.tenant_id()) and invoice_id = page.id
      ) as notes
    )
    select jsonb_build_object(
      'count', (select count(*) from matching),
      'rows', coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'number', number, 'date', date, 'party', party, 'total', total, 'currency', currency, 'worth', worth)
        order by date desc, created_at desc, id), '[]'))
    from page);
end $$;
