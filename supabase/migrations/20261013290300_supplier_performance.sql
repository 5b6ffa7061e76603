-- How well suppliers deliver and keep their prices, by all orders that they ever got. Those added last come first.
create function public.supplier_performance() returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
begin
  return (
    with orders as materialized (
      select supplier_id as supplier, status, date, created_at, expected_date, received_date, items,
        coalesce(exchange_rate, 1) as rate, coalesce(total_functional, total) as total,
        row_number() over (partition by supplier_id order by created_at desc, id) as newest
      from public.purchase_orders where supplier_id is not null and status <> 'cancelled'
    ),
    prices as (
      select supplier, array_agg(app.figure(line ->> 'unit_price') * rate order by date, created_at, place) as paid
      from orders cross join jsonb_array_elements(items) with ordinality as bought (line, place)
      left join app.known_codes as known
        on known.tenant_id = (select app.tenant_id()) and known.code = lower(trim(line ->> 'item_code'))
      where line ->> 'item_code' <> ''
      group by supplier, coalesce(known.item_id, line ->> 'item_code')
      having count(*) > 1
    ),
    drifts as (
      select supplier, avg(coalesce((paid[cardinality(paid)] - paid[1]) / nullif(paid[1], 0), 0)) * 100 as drift
      from prices group by supplier
    ),
    rated as (
      select known.id, name as supplier, known.created_at as added, count(*) as "poCount",
        -- What wasn't sent to him yet, or isn't due, says nothing of him.
        round(avg((status = 'received')::integer) filter (
          where status = 'received'
            or status = 'dispatched' and expected_date < app.riyadh_day()) * 100, 2) as "fulfillmentRate",
        round(avg(received_date - expected_date) filter (where status = 'received'), 2) as "avgDelay",
        round(min(drift), 2) as "avgPriceVariance",
        array_agg(total order by newest desc) filter (where newest <= 6) as trend
      from public.suppliers as known join orders on supplier = known.id left join drifts using (supplier)
      group by known.id
    )
    select coalesce(jsonb_agg(to_jsonb(rated) - '{id,added}'::text[] order by added desc, supplier, id), '[]') from rated);
end $$;
