-- Shipments with their customs steps.
create table public.shipments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null, -- proposed SHP-0001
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
  )), -- the insert sends none
  events jsonb not null default '[]', -- oldest first
  docs jsonb not null default '{}',
  customs_declaration_no text,
  delivered_date date,
  created_by text
);
select app.tenant_table('shipments', writers => '{approve:warehouse}');
create unique index on public.shipments (tenant_id, lower(trim(number)));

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
select app.tenant_table('shipment_costs', writers => '{approve:warehouse}');
create index on public.shipment_costs (tenant_id, shipment_id);
