-- Projects' risks.
create table public.project_risks (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  title text not null,
  probability integer not null check (probability between 1 and 5),
  impact integer not null check (impact between 1 and 5),
  mitigation text,
  owner text,
  status text not null default 'open' check (status in ('open', 'mitigated')),
  created_by text
);
select app.tenant_table('project_risks', writers => '{approve:finance}');

-- Hours worked on projects.
create table public.project_time_entries (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  employee_name text not null,
  task_id text,
  work_date date not null,
  hours numeric not null check (hours > 0 and hours <= 24),
  note text,
  created_by text,
  foreign key (tenant_id, task_id) references public.project_tasks (tenant_id, id) on delete set null (task_id)
);
select app.tenant_table('project_time_entries', writers => '{approve:finance}');
create index on public.project_time_entries (tenant_id, task_id);
