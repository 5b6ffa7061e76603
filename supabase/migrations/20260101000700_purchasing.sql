-- Purchasing documents, from the wish of a department to the supplier's bill.

-- Purchase bills; only inserted, and taken back whole.
create table public.purchases (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null, -- "PUR-" and 6 clock digits, which repeat
  date date not null,
  supplier_id text, -- null: in no register
  supplier_name text not null,
  items jsonb not null, -- numbers may be numeric text
  total numeric not null,
  vat_total numeric not null,
  payment_method text not null check (payment_method in ('cash', 'bank', 'credit')),
  payment_ref text,
  freight_cost numeric not null default 0, -- always SAR
  tracking_number text,
  po_number text, -- purchase_orders.number; its presence switches the match on
  currency_code text, -- all seven currency columns are null for SAR
  functional_currency_code text,
  exchange_rate numeric,
  exchange_rate_date date,
  exchange_rate_source text,
  total_functional numeric,
  vat_total_functional numeric,
  supplier_tax_number text, -- up to 15 digits or empty
  subtotal numeric not null,
  carrier_name text,
  supplier_invoice_number text, -- only read
  supplier_ref text, -- only read, after supplier_invoice_number
  subtotal_functional numeric, -- only read, before subtotal is converted
  status text, -- null, or why it doesn't stand: 'cancelled', 'reversed' or 'reversal', as app.cancel_bill knows them
  freight_party_id text,
  freight_party_name text -- to whom the freight is owed, where not to the supplier
);
select app.tenant_table('purchases', writers => '{procedures}');
select app.own_ids('purchases');
select app.concerns('purchases', 'supplier');
select app.concerns('purchases', 'supplier', 'freight_party_id', 'freight_party_name');
-- Codes of goods and a cancellation become known later.
select app.closes_with_period('purchases', 'date', '{status,items}');

-- Whether a bill stands in any figure.
create function app.bill_counts(p_status text) returns boolean
language sql immutable
return coalesce(lower(trim(p_status)) not in ('canceled', 'cancelled', 'void'), true);

-- Whether a bill still holds: its order, its goods and what is owed. One of a closed period counts there, and so does the
-- later one that takes it back, but neither holds anything.
create function app.bill_holds(p_status text) returns boolean
language sql immutable
return coalesce(lower(trim(p_status)) not in ('canceled', 'cancelled', 'void', 'reversed', 'reversal'), true);

-- Purchase orders; never deleted by a screen.
create table public.purchase_orders (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  status text not null check (status in ('draft', 'awaiting_approval', 'dispatched', 'received', 'cancelled')),
  received_date date,
  currency_code text, -- all seven currency columns are null for SAR
  functional_currency_code text,
  exchange_rate numeric,
  exchange_rate_date date,
  exchange_rate_source text,
  total_functional numeric,
  vat_total_functional numeric,
  items jsonb not null, -- numbers may be numeric text
  freight_cost numeric not null default 0, -- always SAR
  number text not null, -- "PO-" and 6 clock digits, which repeat
  supplier_id text,
  supplier_name text not null,
  date date not null,
  expected_date date,
  subtotal numeric not null,
  vat_total numeric not null,
  total numeric not null, -- checked against the approval limit
  carrier_name text,
  tracking_number text,
  received_at timestamptz,
  edition text -- as app.check_edition knows it
);
select app.tenant_table('purchase_orders', writers => '{procedures}');
select app.own_ids('purchase_orders');
select app.concerns('purchase_orders', 'supplier');

-- Staff's purchase requisitions; never deleted by a screen.
create table public.purchase_requisitions (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null, -- PR-YYYY-NNNNNN
  requester_name text,
  department text,
  lines jsonb not null,
  status text not null check (status in ('draft', 'submitted', 'approved', 'rfq', 'ordered')), -- submitted is only read
  branch_id text,
  warehouse_id text
);
select app.tenant_table('purchase_requisitions', writers => '{procedures}');
select app.own_ids('purchase_requisitions');

-- Requests for quotation.
create table public.rfqs (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text not null, -- RFQ-YYYY-NNNNNN
  requisition_id text not null,
  due_date date, -- written by no screen
  status text not null check (status in ('open', 'awarded')),
  awarded_quote_id text,
  purchase_order_id text
);
select app.tenant_table('rfqs', writers => '{procedures}');

-- Suppliers' quotes for quotation requests.
create table public.rfq_quotes (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  rfq_id text not null,
  supplier_id text,
  supplier_name text not null,
  lines jsonb not null, -- id = line id of the requisition
  total numeric not null, -- VAT included
  currency_code text default 'SAR',
  delivery_days numeric
);
select app.tenant_table('rfq_quotes', writers => '{procedures}');
select app.own_ids('rfq_quotes');
select app.concerns('rfq_quotes', 'supplier');
create index on public.rfq_quotes (tenant_id, rfq_id);
