-- What customers ordered before it is invoiced, and the goods handed over against it. Neither moves stock or money: the
-- invoice does.

create table public.sales_orders (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null, -- given here
  customer_name text not null,
  customer_id text,
  lines jsonb not null,
  subtotal numeric,
  vat_total numeric,
  total numeric,
  status text not null check (status in ('draft', 'confirmed', 'partially_delivered', 'delivered', 'cancelled')),
  branch_id text,
  warehouse_id text
);
select app.tenant_table('sales_orders', writers => '{procedures}');
select app.own_ids('sales_orders');
select app.concerns('sales_orders', 'customer');
create trigger number before insert on public.sales_orders
  for each row when (new.number is null) execute function app.give_number('SO-YYYY-');
create unique index on public.sales_orders (tenant_id, number);

-- Delivery notes.
create table public.sales_deliveries (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null, -- given here
  order_id text not null,
  lines jsonb not null, -- id = line id of the order
  delivered_by text,
  taken_back_at timestamptz -- it was a mistake, and counts no more
);
select app.tenant_table('sales_deliveries', writers => '{procedures}');
select app.own_ids('sales_deliveries');
create trigger number before insert on public.sales_deliveries
  for each row when (new.number is null) execute function app.give_number('DN-YYYY-');
create unique index on public.sales_deliveries (tenant_id, number);
create index on public.sales_deliveries (tenant_id, order_id);

-- Stores a draft. What it comes to is shown by the form before (salesOrderTotals in salesOrders.ts), to the same halala.
create function public.save_sales_order(p_order jsonb) returns public.sales_orders
language plpgsql security definer set search_path = '' as $$
declare
  sale public.sales_orders := jsonb_populate_record(null::public.sales_orders, p_order);
  stored public.sales_orders;
begin
  perform app.demand('view:sales');
  perform app.check_lines(sale.lines);
  select
    jsonb_agg(jsonb_build_object(
      'id', id, 'description', trim(description), 'qty', pieces, 'unit_price', price, 'tax_rate', rate) order by place),
    round(sum(pieces * price), 2), round(sum(pieces * price * rate / 100), 2)
  into sale.lines, sale.subtotal, sale.vat_total
  from rows from (jsonb_to_recordset(sale.lines) as (
    id text, description text, qty text, unit_price text, tax_rate text
  )) with ordinality as line (id, description, qty, unit_price, tax_rate, place)
  cross join lateral (
    select round(app.figure(qty), 6) as pieces, app.figure(unit_price) as price,
      app.figure(coalesce(nullif(tax_rate, ''), app.vat_rate()::text)) as rate
  ) as figures
  where pieces > 0 and trim(description) <> '';
  if (jsonb_array_length(sale.lines) = jsonb_array_length(p_order -> 'lines') and trim(sale.customer_name) <> '') is not true
  then
    raise exception 'bad_order' using errcode = 'check_violation';
  end if;
  sale.total := sale.subtotal + sale.vat_total;
  sale.tenant_id := app.tenant_id();
  sale.created_at := now();
  sale.number := null;
  sale.status := 'draft';

  stored := app.already_stored(sale, 'number', 'status');
  if stored.id is null then
    insert into public.sales_orders values (sale.*) returning * into stored;
  end if;
  return stored;
end $$;

-- Confirms a draft, or cancels an order of which nothing was delivered. Who decides says where he saw it: somebody else may
-- have been first.
create function public.decide_sales_order(p_id text, p_confirmed boolean, p_seen text default 'draft')
returns public.sales_orders
language plpgsql security definer set search_path = '' as $$
declare
  sale public.sales_orders;
begin
  perform app.demand('approve:finance');
  select * into sale from public.sales_orders where id = p_id and tenant_id = app.tenant_id() for update;
  if sale.id is null then
    perform app.refuse();
  elsif sale.status = p_seen and (p_seen = 'draft' or p_seen = 'confirmed' and not p_confirmed) then
    update public.sales_orders set status = case when p_confirmed then 'confirmed' else 'cancelled' end
    where id = sale.id returning * into sale;
  elsif p_confirmed = (sale.status = 'cancelled') then
    raise exception 'order_decided: سبق البت في الأمر %', sale.number;
  end if;
  return sale;
end $$;

-- Moves an order to where its deliveries lead: never beyond what was ordered.
create function app.follow_deliveries(p_order public.sales_orders) returns void
language plpgsql set search_path = '' as $$
declare
  goods record;
begin
  with ordered as (
    select id, qty from jsonb_to_recordset(p_order.lines) as line (id text, qty numeric)
  ),
  delivered as (
    select line.id, sum(line.qty) as qty
    from public.sales_deliveries as delivery, jsonb_to_recordset(delivery.lines) as line (id text, qty numeric)
    where tenant_id = p_order.tenant_id and order_id = p_order.id and taken_back_at is null group by line.id
  )
  select
    bool_or(ordered.id is null) as unknown, bool_or(delivered.qty > ordered.qty) as exceed,
    bool_and(coalesce(delivered.qty >= ordered.qty, false)) as complete, count(delivered.id) as begun
  into goods
  from ordered full join delivered using (id);
  if goods.unknown then
    raise exception 'line_not_in_order: أحد البنود ليس من بنود الأمر %', p_order.number;
  elsif goods.exceed then
    raise exception 'over_delivery: الكمية أكبر من المتبقي في الأمر %', p_order.number;
  end if;
  update public.sales_orders
  set status = case when goods.complete then 'delivered' when goods.begun > 0 then 'partially_delivered' else 'confirmed' end
  where id = p_order.id;
end $$;

-- Records goods that were handed over, never more than ordered, and moves the order on.
create function public.deliver_order(p_delivery jsonb) returns public.sales_deliveries
language plpgsql security definer set search_path = '' as $$
declare
  note public.sales_deliveries := jsonb_populate_record(null::public.sales_deliveries, p_delivery);
  stored public.sales_deliveries;
  sale public.sales_orders;
begin
  perform app.demand('view:sales');
  perform app.check_lines(note.lines);
  note.tenant_id := app.tenant_id();
  note.created_at := now();
  note.number := null;
  note.taken_back_at := null;
  note.delivered_by := nullif(app.signer(note.delivered_by), '');
  select jsonb_agg(jsonb_build_object('id', id, 'qty', pieces) order by place) into note.lines
  from rows from (jsonb_to_recordset(note.lines) as (id text, qty text)) with ordinality as line (id, qty, place)
  cross join lateral (select round(app.figure(qty), 6) as pieces) as figures
  where pieces > 0;
  stored := app.already_stored(note, 'number', 'taken_back_at');
  if stored.taken_back_at is not null then
    raise exception 'changed_meanwhile: أُلغي التسليم %', stored.number;
  elsif stored.id is not null then
    return stored;
  end if;

  -- One delivery after the other.
  select * into sale from public.sales_orders where id = note.order_id and tenant_id = note.tenant_id for update;
  if sale.id is null then
    perform app.refuse();
  elsif sale.status not in ('confirmed', 'partially_delivered') then
    raise exception 'not_deliverable: لا تسليم على الأمر % في حالته الحالية', sale.number;
  end if;
  insert into public.sales_deliveries values (note.*) returning * into note;
  perform app.follow_deliveries(sale);
  return note;
end $$;

-- Takes the last delivery of an order back, whose quantities were a mistake.
create function public.take_back_delivery(p_id text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  sale public.sales_orders;
  note public.sales_deliveries;
begin
  perform app.demand('view:sales');
  select * into sale from public.sales_orders where tenant_id = company and id = (
    select order_id from public.sales_deliveries where id = p_id and tenant_id = company) for update;
  if sale.id is null then
    perform app.refuse();
  end if;
  select * into note from public.sales_deliveries where id = p_id;
  if note.taken_back_at is not null then
    return;
  elsif exists (
    select from public.sales_deliveries
    where tenant_id = company and order_id = sale.id and taken_back_at is null
      and (created_at, id) > (note.created_at, note.id))
  then
    raise exception 'delivery_followed: تلا التسليم % تسليم آخر', note.number;
  end if;
  update public.sales_deliveries set taken_back_at = now() where id = p_id;
  perform app.follow_deliveries(sale);
end $$;

-- A page of the orders with their deliveries, the newest first, those alone whose number or customer holds what was typed.
create function public.sales_orders_page(
  p_q text default null, p_limit integer default 20, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  company constant uuid := app.tenant_id();
  sought constant text := app.search_pattern(p_q);
begin
  return jsonb_build_object(
    'count', case when p_sums is not false then (
      select count(*) from public.sales_orders
      where tenant_id = company and (sought is null or number || chr(10) || customer_name ~* sought)) end,
    'rows', case when p_sums is not true then (
      select coalesce(jsonb_agg(to_jsonb(sale) || jsonb_build_object('deliveries', (
        select coalesce(jsonb_agg(delivery order by created_at, id), '[]')
        from public.sales_deliveries as delivery where tenant_id = company and order_id = sale.id
      )) order by created_at desc, id), '[]')
      from (
        select * from public.sales_orders
        where tenant_id = company and (sought is null or number || chr(10) || customer_name ~* sought)
        order by created_at desc, id limit p_limit offset p_offset
      ) as sale) end);
end $$;
