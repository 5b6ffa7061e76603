-- Employment contracts.
create table public.employee_contracts (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  contract_type text not null check (contract_type in ('fixed', 'open', 'part_time', 'trial', 'seasonal')),
  start_date date not null,
  end_date date check (end_date >= start_date),
  probation_end date check (probation_end >= start_date),
  basic_salary numeric not null,
  allowances numeric default 0,
  notes text,
  status text default 'active' check (status in ('active', 'renewed', 'terminated')),
  renewed_from text,
  terminated_on date,
  created_by text
);
select app.tenant_table('employee_contracts', writers => '{view:hr}', readers => '{view:hr}', person => 'employee_id');
create index on public.employee_contracts (tenant_id, employee_id);

-- Offboarding cases with clearance and settlement.
create table public.employee_offboardings (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  reason text not null check (reason in (
    'employer_termination', 'contract_end', 'resignation', 'force_majeure_resignation', 'misconduct_termination'
  )),
  notice_date date,
  last_day date not null check (last_day >= notice_date),
  deductions numeric default 0,
  notes text,
  hire_date date,
  years_of_service numeric,
  final_wage numeric,
  eosb_amount numeric, -- end-of-service award
  net_amount numeric, -- award less deductions
  clearance jsonb,
  status text default 'open' check (status in ('open', 'cleared', 'settled', 'cancelled')),
  settled_at timestamptz,
  created_by text
);
select app.tenant_table('employee_offboardings', writers => '{view:hr}', readers => '{view:hr}');
create unique index on public.employee_offboardings (tenant_id, employee_id) where status in ('open', 'cleared');

-- Custody items handed to employees.
create table public.employee_assets (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  asset_name text not null,
  category text default 'other' check (category in (
    'laptop', 'phone', 'vehicle', 'card_keys', 'tools', 'uniform', 'other'
  )),
  serial_no text,
  issued_date date not null,
  condition_out text, -- when handed over
  condition_in text, -- when returned
  returned_date date,
  notes text,
  status text default 'issued' check (status in ('issued', 'returned', 'lost')),
  created_by text
);
select app.tenant_table('employee_assets', writers => '{view:hr}', readers => '{view:hr}', person => 'employee_id');
create index on public.employee_assets (tenant_id, employee_id);
