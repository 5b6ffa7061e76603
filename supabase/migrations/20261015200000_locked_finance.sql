-- The company's own accounts beside the 16 built-in ones; never deleted.
create table public.chart_accounts (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null check (code ~ '^[0-9]{4}$'),
  name_ar text not null,
  name_en text,
  kind text not null check (kind in ('asset', 'liability', 'equity', 'revenue', 'expense')),
  normal_side text check (normal_side in ('dr', 'cr')), -- empty: the kind's side
  active boolean default true
);
select app.tenant_table('chart_accounts');
create unique index on public.chart_accounts (tenant_id, code);
select app.writers('chart_accounts', 'admin');
revoke delete on public.chart_accounts from authenticated;

-- Purchase approval ceiling of each department; no row means no ceiling.
create table public.approval_limits (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  dept text not null check (dept in ('hr', 'warehouse', 'finance')),
  max_amount numeric not null check (max_amount >= 0),
  updated_by text
);
select app.tenant_table('approval_limits');
select app.writers('approval_limits', 'admin');
create unique index on public.approval_limits (tenant_id, dept);

-- Requests to open locked finance sections; tenants only insert pending rows, only the operator updates.
create table public.unlock_requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  feature text not null check (feature in ('coa', 'approval_limits')),
  requester_name text not null,
  requester_title text not null,
  requester_id_number text not null check (requester_id_number ~ '^[12][0-9]{9}$'),
  requester_email text,
  company_name text,
  letter_version text not null, -- 2026-10-v1
  letter_text text not null, -- whole letter as the requester saw it
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected', 'revoked')),
  decided_by uuid,
  decided_at timestamptz,
  decision_note text -- required to reject
);
select app.tenant_table('unlock_requests');
