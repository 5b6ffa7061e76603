-- The sample company's online store, in the language of whoever loads it.

-- What it offers, and orders at each step of their way.
create or replace function app.sample_shop(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  shop constant text := 'demo-' || gen_random_uuid();
  payer constant text := app.sample_text('بوابة الدفع', 'Payment gateway');
  buyer record;
begin
  if p_activity <> 'retail' then
    return;
  end if;
  insert into public.ecom_stores (id, name, slug, domain, env, track_enabled, track_token, branch_id)
  values (shop, app.sample_text('المتجر الإلكتروني', 'Online store'), 'demo', 'demo.example', 'live', true, shop, (
    select id from public.branches where tenant_id = app.tenant_id() and id like 'demo-%' and code = 'DEMO-1'));
  insert into public.ecom_listings (id, store_id, inventory_id, published, pricing_mode, adjust_kind, adjust_value)
  select 'demo-' || gen_random_uuid(), shop, inventory.id, true, 'markup', 'percent', 5
  from app.sample_items(p_activity) as item
  join public.inventory on tenant_id = app.tenant_id() and inventory.id like 'demo-%' and code = 'DEMO-' || place
  where price is not null;

  for buyer in
    select 'demo-' || gen_random_uuid() as id, place, app.sample_text(name, name_en) as name, (
      select jsonb_agg(jsonb_build_object('listing_id', id, 'qty', 1 + (place + turn) % 3))
      from (select id, row_number() over (order by inventory_id) as turn from public.ecom_listings where store_id = shop
        ) as listing
      where (place + turn) % 3 < 2) as items
    from (values
      (1, 'سارة العتيبي', 'Sarah Alotaibi'), (2, 'خالد الزهراني', 'Khalid Alzahrani'),
      (3, 'دلال الشهري', 'Dalal Alshehri'), (4, 'فهد الشمري', 'Fahad Alshammari'),
      (5, 'ريم الغامدي', 'Reem Alghamdi'), (6, 'ماجد الدوسري', 'Majed Aldosari'),
      (7, 'رنا السهلي', 'Rana Alsahli'), (8, 'ياسر الحربي', 'Yasser Alharbi'), (9, 'جود العنزي', 'Joud Alanazi'),
      (10, 'تركي السلمي', 'Turki Alsulami'), (11, 'سارة العتيبي', 'Sarah Alotaibi'), (12, 'مها الخالدي', 'Maha Alkhaldi'),
      (13, 'فيصل العمري', 'Faisal Alomari'), (14, 'لطيفة البقمي', 'Latifa Albaqami'),
      (15, 'خالد الزهراني', 'Khalid Alzahrani'), (16, 'وليد الرشيدي', 'Waleed Alrashidi')
    ) as buyers (place, name, name_en)
  loop
    insert into public.ecom_orders_in (
      id, created_at, store_id, external_id, customer_name, customer_phone, currency, items, payment, content_hash)
    values (
      buyer.id, now() - make_interval(hours => 19 * (17 - buyer.place)), shop, 'W-' || 1000 + buyer.place, buyer.name,
      '', 'SAR', buyer.items, case when buyer.place % 3 = 0 then '{"method": "cod"}'::jsonb end, '');
    -- One of the stores' own totals is off.
    update public.ecom_orders_in
    set declared_total = (public.ecom_order_preview(id) ->> 'total')::numeric - case buyer.place when 15 then 5 else 0 end
    where id = buyer.id;
    if buyer.place <= 14 then
      perform public.ecom_accept_order(buyer.id);
      if buyer.place % 3 > 0 then
        perform public.ecom_set_payment(buyer.id, total, 'mada', payer, 0, 'demo-' || buyer.place)
        from public.ecom_order_fin where order_id = buyer.id;
      end if;
      perform public.ecom_set_fulfilment(
        buyer.id, case when buyer.place <= 10 then 'delivered' when buyer.place <= 12 then 'shipped' else 'packed' end);
    end if;
  end loop;
end $$;

-- A month of the store's visitors, fewer at each step towards a purchase.
create or replace function app.sample_visitors(p_activity text) returns void
language plpgsql set search_path = '' as $$
begin
  insert into public.ecom_track_events (
    id, created_at, store_id, visitor_id, session_id, event, product_ref, product_name, term, source, campaign, device,
    country)
  select
    'demo-' || gen_random_uuid(), now() - visit * interval '107 minutes', store.id, 'demo-' || visit % 230, 'demo-' || visit,
    event, case when event in ('product_view', 'add_to_cart', 'purchase') then item.code end,
    case when event in ('product_view', 'add_to_cart', 'purchase') then item.name end,
    case when event = 'search' then split_part(item.name, ' ', 1) end,
    (array['google', 'instagram.com', 'google', null, 'snapchat.com'])[1 + visit % 5],
    case when visit % 5 = 1 then app.sample_text('عروض الأسبوع', 'Offers of the week') end,
    case when visit % 7 < 5 then 'mobile' else 'desktop' end, 'SA'
  from public.ecom_stores as store
  cross join generate_series(1, 400) as visit
  cross join lateral (values
    ('pageview', 1), ('product_view', 2), ('search', 7), ('add_to_cart', 6), ('checkout_start', 12), ('purchase', 24)
  ) as step (event, every)
  join lateral (
    select code, name from public.inventory
    where tenant_id = store.tenant_id and id like 'demo-%' and sale_price > 0 order by code offset visit % 5 limit 1
  ) as item on visit % every = 0
  where store.tenant_id = app.tenant_id() and store.id like 'demo-%';
end $$;

-- A payout of what the gateway held of the first orders.
create or replace function app.sample_payouts(p_activity text) returns void
language plpgsql set search_path = '' as $$
begin
  perform public.ecom_record_settlement(
    app.sample_text('بوابة الدفع', 'Payment gateway'), app.riyadh_day(now()), amount, round(amount * 0.02, 2),
    round(amount * 0.003, 2), 'PAY-1001', orders)
  from (
    select sum(unsettled) as amount, array_agg(order_id) as orders
    from public.ecom_order_fin
    where tenant_id = app.tenant_id() and order_id like 'demo-%' and unsettled > 0 and fulfil_status = 'delivered'
  ) as held
  where amount > 0;
end $$;
