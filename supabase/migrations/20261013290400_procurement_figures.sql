-- What purchasing comes to, over all years: by month, supplier and weekday, and how its orders stand. In riyals, less what
-- went back. A bill that was taken back is none, whatever the books still hold of it.
create function public.procurement_figures() returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  year constant date := date_trunc('year', today);
  last_day constant date := year + interval '1 year - 1 day';
begin
  return (
    with bills as not materialized (
      select *, round(coalesce(total_functional, total), 2) as amount
      from public.purchases where app.bill_holds(status)
    ),
    days as materialized (
      select date, count(*) as bills, sum(amount) as amount from bills group by date
    ),
    sent_back as materialized (
      select * from app.trade_adjustments('purchases', '-infinity', 'infinity')
    ),
    months as (
      select to_char(date, 'YYYY-MM') as key, sum(amount) as value
      from (select date, amount from days union all select date, amount from sent_back) as bought
      where date >= date_trunc('month', today) - interval '23 months' group by 1
    ),
    weekdays as (
      select extract(dow from date) as weekday, sum(bills) as bills from days group by 1
    ),
    -- By the names as they are written first, of which there are few.
    names as (
      select supplier_id, supplier_name, sum(amount) as amount
      from bills where date between year and last_day group by 1, 2
    ),
    suppliers as materialized (
      select coalesce(min(known.name), nullif(min(supplier_name), ''), '—') as name, sum(amount) as value
      from (
        select * from names
        union all
        select party_id, party, amount from sent_back where date between year and last_day
      ) as bought
      left join public.suppliers as known on known.id = supplier_id
      group by app.account_of(supplier_id, supplier_name)
    ),
    payments as (
      select payment_method as name, count(*) as value from bills where date between year and last_day group by 1
    ),
    orders as materialized (
      select id, number, supplier_name, date, created_at, status, expected_date,
        coalesce(total_functional, total) as total,
        coalesce(received_date, app.riyadh_day(received_at)) as received
      from public.purchase_orders
    ),
    latest as (
      select * from orders order by date desc, created_at desc, id limit 5
    )
    select jsonb_build_object(
      'today', today,
      'bills', (select coalesce(sum(bills), 0) from days),
      'months', (select coalesce(jsonb_agg(months), '[]') from months),
      'weekdays', (
        select jsonb_agg(coalesce(bills, 0) order by weekday)
        from generate_series(0, 6) as weekday left join weekdays using (weekday)),
      'year', jsonb_build_object(
        'spend', (select coalesce(sum(value), 0) from suppliers),
        'suppliers', (select count(*) from suppliers),
        'ranked', (
          select coalesce(jsonb_agg(top order by value desc, name), '[]')
          from (select * from suppliers order by value desc, name limit 6) as top),
        'payMix', (select coalesce(jsonb_agg(payments order by value desc, name), '[]') from payments)),
      'orders', jsonb_build_object(
        'flow', (
          select coalesce(jsonb_object_agg(status, count), '{}')
          from (select status, count(*) from orders group by status) as stages),
        'late', count(*) filter (where status not in ('received', 'cancelled') and expected_date < today),
        'judged', count(*) filter (where status = 'received' and expected_date is not null and received is not null),
        'onTime', count(*) filter (where status = 'received' and received <= expected_date),
        'cycleDays', round(avg(received - date) filter (where received >= date), 1),
        'latest', (
          select coalesce(jsonb_agg(jsonb_build_object(
            'id', id, 'number', number, 'supplier', coalesce(nullif(trim(supplier_name), ''), '—'), 'date', date,
            'total', total, 'status', status) order by date desc, created_at desc, id), '[]')
          from latest)),
      'suppliers', (select count(*) from public.suppliers),
      'pendingRequisitions', (
        select count(*) from public.purchase_requisitions where status in ('submitted', 'approved')),
      'openRfqs', (select count(*) from public.rfqs where status = 'open'))
    from orders);
end $$;
