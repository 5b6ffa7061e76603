-- Shipments with their customs steps.
create table public.shipments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null check (trim(number) <> ''), -- proposed SHP-0001
  direction text not null check (direction in ('import', 'export', 'domestic')),
  mode text check (mode in ('sea', 'air', 'land', 'courier')),
  party_name text, -- supplier or customer
  po_number text, -- free text
  carrier text,
  tracking_no text,
  bl_no text, -- bill of lading or air waybill
  container_no text,
  incoterm text,
  origin text,
  destination text,
  port_of_entry text,
  hs_code text,
  etd date, -- expected departure
  eta date check (eta >= etd), -- expected arrival
  goods_value numeric check (goods_value >= 0), -- in currency
  currency text default 'SAR',
  exchange_rate numeric default 1 check (exchange_rate > 0), -- SAR for one unit of currency
  status text not null default 'booked' check (status in (
    'booked', 'in_transit', 'at_port', 'customs', 'cleared', 'delivered', 'cancelled'
  )),
  events jsonb not null default '[]', -- oldest first
  docs jsonb not null default '{}' check (docs - '{
    commercial_invoice,packing_list,bill_of_lading,certificate_of_origin,saber_certificate,customs_declaration,
    insurance_policy,export_declaration,delivery_note}'::text[] = '{}'),
  customs_declaration_no text,
  delivered_date date,
  created_by text
);
select app.tenant_table('shipments', writers => '{procedures}');
select app.own_ids('shipments');
-- The name is told to users.
create unique index shipment_number_taken on public.shipments (tenant_id, lower(trim(number)));

-- Costs of shipments in SAR.
create table public.shipment_costs (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  shipment_id text not null,
  kind text not null check (kind in (
    'freight', 'insurance', 'customs_duty', 'import_vat', 'clearance_fee', 'port_fees', 'inland_transport',
    'demurrage', 'other'
  )),
  amount numeric not null check (amount >= 0),
  vendor text, -- payee
  paid boolean not null default false,
  cost_date date
);
select app.tenant_table('shipment_costs', writers => '{approve:warehouse}', edits => '{paid}');
select app.own_ids('shipment_costs');
grant delete on public.shipment_costs to authenticated;
create index on public.shipment_costs (tenant_id, shipment_id);

-- A cost that was typed by mistake can go. One that is paid was real.
create function app.keep_paid_cost() returns trigger
language plpgsql set search_path = '' as $$
begin
  raise exception 'shipment_cost_paid: التكلفة مدفوعة';
end $$;
create trigger paid_stays before delete on public.shipment_costs
  for each row when (old.paid and current_user = 'authenticated') execute function app.keep_paid_cost();

create function app.shipment_event(p_status text, p_by text) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'status', p_status, 'date', app.riyadh_day(), 'note', '', 'by', app.signer(p_by))
$$;

-- Books a shipment.
create function public.save_shipment(p_shipment jsonb) returns public.shipments
language plpgsql security definer set search_path = '' as $$
declare
  shipment public.shipments;
  stored public.shipments;
begin
  perform app.demand('approve:warehouse');
  shipment := jsonb_populate_record(null::public.shipments, p_shipment);
  shipment.tenant_id := app.tenant_id();
  shipment.created_at := now();
  shipment.number := trim(shipment.number);
  shipment.created_by := app.signer(shipment.created_by);
  shipment.status := 'booked';
  shipment.events := jsonb_build_array(app.shipment_event('booked', shipment.created_by));
  shipment.docs := '{}';
  shipment.customs_declaration_no := null;
  shipment.delivered_date := null;

  stored := app.already_stored(shipment, 'status', 'events', 'docs', 'customs_declaration_no', 'delivered_date');
  if stored.id is null then
    insert into public.shipments values (shipment.*) returning * into stored;
  end if;
  return stored;
end $$;

-- Moves a shipment on its way, or cancels it. Imports pass customs: they are cleared with the number of their declaration,
-- and delivered only then. Whoever asks for a move that was made since changes nothing.
create function public.advance_shipment(p_id text, p_status text, p_declaration text, p_by text)
returns public.shipments
language plpgsql security definer set search_path = '' as $$
declare
  flow constant text[] := '{booked,in_transit,at_port,customs,cleared,delivered}';
  shipment public.shipments;
  declaration text;
begin
  perform app.demand('approve:warehouse');
  select * into shipment from public.shipments where id = p_id and tenant_id = app.tenant_id() for update;
  if shipment.id is null then
    perform app.refuse();
  end if;
  declaration := coalesce(nullif(trim(p_declaration), ''), shipment.customs_declaration_no);
  if shipment.status = p_status and declaration is not distinct from shipment.customs_declaration_no then
    return shipment;
  elsif shipment.status in ('delivered', 'cancelled') then
    raise exception 'shipment_closed: الشحنة مغلقة';
  elsif p_status is distinct from 'cancelled' then
    if coalesce(array_position(flow, p_status), 0) <= array_position(flow, shipment.status) then
      raise exception 'shipment_backwards: لا رجوع للخلف';
    elsif shipment.direction = 'import' and p_status in ('cleared', 'delivered') then
      if declaration is null then
        raise exception 'shipment_undeclared: أدخل رقم البيان الجمركي قبل التخليص';
      elsif p_status = 'delivered' and shipment.status <> 'cleared' then
        raise exception 'shipment_not_cleared: يجب التخليص أولاً';
      end if;
    end if;
  end if;

  update public.shipments
  set status = p_status,
      events = events || app.shipment_event(p_status, p_by),
      customs_declaration_no = declaration,
      delivered_date = case p_status when 'delivered' then app.riyadh_day() end
  where id = shipment.id
  returning * into shipment;
  return shipment;
end $$;

-- Notes whether one of a shipment's documents is in hand. Two people can do so for two documents at the same moment.
create function public.tick_shipment_document(p_id text, p_document text, p_in_hand boolean) returns public.shipments
language plpgsql security definer set search_path = '' as $$
declare
  shipment public.shipments;
begin
  perform app.demand('approve:warehouse');
  select * into shipment from public.shipments where id = p_id and tenant_id = app.tenant_id() for update;
  if shipment.id is null then
    perform app.refuse();
  elsif shipment.status in ('delivered', 'cancelled') then
    raise exception 'shipment_closed: الشحنة مغلقة';
  end if;
  update public.shipments set docs = docs || jsonb_build_object(p_document, coalesce(p_in_hand, false))
  where id = shipment.id returning * into shipment;
  return shipment;
end $$;

-- Adds what a shipment costs, also after it was delivered.
create function public.save_shipment_cost(p_cost jsonb) returns public.shipment_costs
language plpgsql security definer set search_path = '' as $$
declare
  cost public.shipment_costs;
  stored public.shipment_costs;
begin
  perform app.demand('approve:warehouse');
  cost := jsonb_populate_record(null::public.shipment_costs, p_cost);
  cost.tenant_id := app.tenant_id();
  cost.created_at := now();
  cost.amount := round(cost.amount, 2);
  cost.vendor := nullif(trim(cost.vendor), '');
  cost.paid := false;
  cost.cost_date := app.riyadh_day();
  if not exists (select from public.shipments where id = cost.shipment_id and tenant_id = cost.tenant_id) then
    perform app.refuse();
  end if;

  stored := app.already_stored(cost, 'paid', 'cost_date');
  if stored.id is null then
    insert into public.shipment_costs values (cost.*) returning * into stored;
  end if;
  return stored;
end $$;
