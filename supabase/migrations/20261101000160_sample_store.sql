-- A sample store: what it offers, and orders at each step of their way.
create function app.sample_shop(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  shop constant text := 'demo-' || gen_random_uuid();
  buyer record;
begin
  if p_activity <> 'retail' then
    return;
  end if;
  insert into public.ecom_stores (id, name, slug, domain, env, track_enabled, track_token)
  values (shop, 'متجر تجريبي', 'demo', 'demo.example', 'live', true, shop);
  insert into public.ecom_listings (id, store_id, inventory_id, published, pricing_mode, adjust_kind, adjust_value)
  select 'demo-' || gen_random_uuid(), shop, id, true, 'markup', 'percent', 5
  from public.inventory where tenant_id = app.tenant_id() and id like 'demo-%' and sale_price > 0;

  for buyer in
    select 'demo-' || gen_random_uuid() as id, place, name, (
      select jsonb_agg(jsonb_build_object('listing_id', id, 'qty', 1 + (place + turn) % 3))
      from (select id, row_number() over (order by inventory_id) as turn from public.ecom_listings where store_id = shop
        ) as listing
      where (place + turn) % 3 = 0) as items
    from unnest('{سارة العتيبي,خالد الزهراني,نورة القحطاني,فهد الشمري,ريم الغامدي,ماجد الدوسري,هند المطيري,ياسر الحربي}'::text[])
      with ordinality as buyers (name, place)
  loop
    insert into public.ecom_orders_in (
      id, created_at, store_id, external_id, customer_name, customer_phone, currency, items, payment, content_hash)
    values (
      buyer.id, now() - make_interval(hours => 7 * (9 - buyer.place)::integer), shop, 'W-' || 1000 + buyer.place, buyer.name,
      '', 'SAR', buyer.items, case when buyer.place % 3 = 0 then '{"method": "cod"}'::jsonb end, '');
    -- One of the stores' own totals is off.
    update public.ecom_orders_in
    set declared_total = (public.ecom_order_preview(id) ->> 'total')::numeric - case buyer.place when 7 then 5 else 0 end
    where id = buyer.id;
    if buyer.place <= 6 then
      perform public.ecom_accept_order(buyer.id);
      if buyer.place % 3 > 0 then
        perform public.ecom_set_payment(buyer.id, total, 'mada', 'بوابة الدفع', 0, 'demo-' || buyer.place)
        from public.ecom_order_fin where order_id = buyer.id;
      end if;
      perform public.ecom_set_fulfilment(
        buyer.id, case when buyer.place <= 3 then 'delivered' when buyer.place = 4 then 'shipped' else 'packed' end);
    end if;
  end loop;
end $$;
