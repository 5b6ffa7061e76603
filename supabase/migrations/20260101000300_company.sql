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
select app.tenant_table('settings', writers => '{view:settings}');
create unique index on public.settings (tenant_id);

-- What the company calls itself.
create function app.company_name() returns text
language plpgsql stable set search_path = '' as $$
begin
  return (select left(nullif(trim(company_name), ''), 200) from public.settings where tenant_id = app.tenant_id());
end $$;

-- What a new owner told on signing up stands in the company's details already.
create function app.introduce_company() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.settings (tenant_id, company_name, phone)
  select new.id, name, left(new.raw_user_meta_data ->> 'owner_phone', 30)
  from left(trim(new.raw_user_meta_data ->> 'company_name'), 200) as name
  where name <> '';
  return new;
end $$;
create trigger introduce_company after insert on auth.users for each row execute function app.introduce_company();

-- The company's branches.
create table public.branches (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null default '' check (code ~ '^[A-Z0-9][A-Z0-9_-]{0,19}$'),
  name text not null,
  active boolean not null default true,
  is_default boolean not null default false check (active or not is_default)
);
select app.tenant_table('branches', writers => '{admin}');
create unique index on public.branches (tenant_id, code);
create unique index on public.branches (tenant_id) where is_default;

-- A new default takes the place of the old one, in the same write.
create function app.keep_one_default() returns trigger
language plpgsql set search_path = '' as $$
begin
  execute format('update public.%I set is_default = false where tenant_id = $1 and is_default and id <> $2', tg_table_name)
    using new.tenant_id, new.id;
  return new;
end $$;
create trigger one_default before insert or update of is_default on public.branches
  for each row when (new.is_default) execute function app.keep_one_default();

-- A branch without a code gets the next of BR01, BR02 …
create function app.give_branch_code() returns trigger
language plpgsql set search_path = '' as $$
declare
  next text := (
    select coalesce(max(substr(code, 3)::integer), 0) + 1
    from public.branches where tenant_id = new.tenant_id and code ~ '^BR[0-9]{1,6}$'
  );
begin
  new.code := 'BR' || lpad(next, greatest(2, length(next)), '0');
  return new;
end $$;
create trigger code before insert on public.branches
  for each row when (coalesce(new.code, '') = '') execute function app.give_branch_code();

-- Warehouses.
create table public.warehouses (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null check (code ~ '^[A-Z0-9][A-Z0-9_-]{0,19}$'),
  name text not null, -- key in inventory.stock_by_warehouse
  branch_id text, -- null = the whole company
  is_default boolean not null default false check (active or not is_default),
  active boolean not null default true
);
select app.tenant_table('warehouses', writers => '{admin}');
create trigger one_default before insert or update of is_default on public.warehouses
  for each row when (new.is_default) execute function app.keep_one_default();
create unique index on public.warehouses (tenant_id, code);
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
select app.tenant_table('cost_centers', writers => '{view:cost_centers,approve:finance}');
