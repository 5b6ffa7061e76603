-- Projects and their tasks.

-- The project portfolio; never deleted by a screen.
create table public.projects (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  status text not null default 'planned' check (status in ('planned', 'active', 'on_hold', 'completed', 'cancelled')),
  name text not null,
  code text not null check (code ~ '^[A-Z0-9][A-Z0-9_-]{0,19}$'),
  customer_name text,
  manager_name text,
  notes text,
  cost_center_id text,
  budget_amount numeric not null default 0 check (budget_amount >= 0),
  contract_value numeric not null default 0 check (contract_value >= 0),
  start_date date,
  end_date date check (end_date >= start_date)
);
select app.tenant_table('projects', writers => '{approve:finance}');
create unique index on public.projects (tenant_id, code);
create unique index on public.projects (tenant_id, cost_center_id);

-- Projects' tasks.
create table public.project_tasks (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  status text not null default 'open' check (status in ('open', 'done', 'cancelled')),
  due_date date,
  project_id text not null,
  title text not null,
  stage text check (stage in ('todo', 'doing', 'review', 'done')), -- null: worked out from progress
  progress integer not null default 0 check (progress between 0 and 100),
  priority text not null default 'normal' check (priority in ('urgent', 'high', 'normal', 'low')),
  assignee text, -- a name, free text
  start_date date,
  estimated_hours numeric,
  depends_on jsonb not null default '[]', -- may hold ids of deleted tasks
  weight numeric not null default 1,
  sort_order numeric not null default 0,
  unique (tenant_id, id)
);
select app.tenant_table('project_tasks', writers => '{approve:finance}');
create index on public.project_tasks (tenant_id, project_id);
