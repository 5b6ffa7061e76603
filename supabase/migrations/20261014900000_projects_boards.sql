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
  created_by text,
  foreign key (tenant_id, project_id) references public.projects (tenant_id, id) on delete cascade
);
select app.tenant_table('project_risks', writers => '{approve:finance}', readers => '{view:projects}');
create index on public.project_risks (tenant_id, project_id);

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
  foreign key (tenant_id, project_id) references public.projects (tenant_id, id) on delete cascade,
  foreign key (tenant_id, project_id, task_id)
    references public.project_tasks (tenant_id, project_id, id) on delete set null (task_id)
);
select app.tenant_table('project_time_entries', writers => '{approve:finance}', readers => '{view:projects}');
create index on public.project_time_entries (tenant_id, project_id, task_id);
create trigger running before insert on public.project_time_entries for each row
  when (current_user = 'authenticated') execute function app.check_running_project();
-- Hours that were logged stay as they are.
revoke update, delete on public.project_time_entries from authenticated;
