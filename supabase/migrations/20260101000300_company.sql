-- The company itself: its details on documents, where it works, and the projects and sites it accounts for.

-- Company settings, one row per tenant.
create table public.settings (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  company_name text,
  company_name_en text,
  tax_number text, -- saved unchecked; documents want 15 digits, first and last 3
  cr_number text,
  address text,
  national_address text, -- where empty, address is used
  phone text,
  email text,
  logo text, -- PNG data URL, at most 300 x 300, or an https address
  invoice_terms text -- printed on invoices
);
select app.tenant_table('settings');
select app.writers('settings', 'view:settings');
create unique index on public.settings (tenant_id);

-- The company's branches.
create table public.branches (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null check (code ~ '^[A-Z0-9][A-Z0-9_-]{0,19}$'),
  name text not null,
  active boolean not null default true,
  is_default boolean not null default false
);
select app.tenant_table('branches');
select app.writers('branches', 'admin');
create unique index on public.branches (tenant_id, upper(code));
create unique index on public.branches (tenant_id) where is_default;

-- Warehouses.
create table public.warehouses (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null check (code ~ '^[A-Z0-9][A-Z0-9_-]{0,19}$'),
  name text not null, -- key in inventory.stock_by_warehouse
  branch_id text, -- null = the whole company
  is_default boolean not null default false,
  active boolean not null default true
);
select app.tenant_table('warehouses');
select app.writers('warehouses', 'admin');
create unique index on public.warehouses (tenant_id, upper(code));
create unique index on public.warehouses (tenant_id) where is_default;

-- Cost centres; never deleted.
create table public.cost_centers (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text,
  name text not null,
  kind text check (kind in ('project', 'site', 'branch')),
  status text default 'active' check (status in ('active', 'closed'))
);
select app.tenant_table('cost_centers');
