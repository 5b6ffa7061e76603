-- Due dates and payments of purchase bills; sales targets and price lists.

-- Payments to suppliers.
create table public.supplier_payments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  supplier_id text, -- null: in no register
  supplier_name text not null,
  purchase_id text, -- null = oldest bill first
  amount numeric not null check (amount <> 0), -- below 0: came back with a voucher that was voided
  method text not null check (method in ('bank', 'cash')),
  date date not null,
  ref text, -- voucher number, or "CHQ " and the cheque number
  note text, -- payment voucher's purpose
  created_by text
);
select app.tenant_table('supplier_payments', writers => '{procedures}');
select app.own_ids('supplier_payments');
select app.concerns('supplier_payments', 'supplier');

alter table public.purchases
  add column due_date date; -- credit only; its presence switches payables on
select app.cover_columns('purchases');

-- Monthly sales targets and commission rates.
create table public.sales_targets (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  period text not null check (period ~ '^[0-9]{4}-[0-9]{2}$'),
  owner_name text, -- salesperson as on invoices; empty = the company's target
  target_amount numeric not null default 0 check (target_amount >= 0), -- net sales before VAT; 0 = no target
  commission_pct numeric not null default 0 check (commission_pct between 0 and 100)
);
select app.tenant_table('sales_targets', writers => '{approve:finance}', readers => '{view:sales,approve:finance}');

alter table public.invoices
  add column salesperson text;

-- Special prices by item and period.
create table public.price_lists (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  active boolean not null default true,
  valid_from date, -- inclusive; null: open
  valid_to date, -- inclusive; null: open
  items jsonb not null
);
select app.tenant_table('price_lists', writers => '{approve:finance}');

alter table public.customers
  add column price_list_id text; -- keeps the id of a deleted list
select app.decision('customers', 'price_list_id', by => '{approve:finance}');
