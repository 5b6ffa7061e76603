-- Planning parameters of items.
create table public.supply_params (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  item_code text not null, -- inventory.code, or inventory.id where the code is empty
  lead_time_days integer check (lead_time_days between 0 and 365),
  safety_days integer check (safety_days between 0 and 365),
  min_order_qty numeric check (min_order_qty > 0), -- orders are multiples of it
  supplier_name text,
  updated_by text
);
select app.tenant_table('supply_params', writers => '{approve:warehouse}');
create unique index on public.supply_params (tenant_id, item_code);
