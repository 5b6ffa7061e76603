-- The checklists of project tasks, and what people say about them.

create table public.project_task_checklist (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  task_id text not null,
  item text not null check (trim(item) <> ''),
  done boolean not null default false,
  sort_order integer not null default 0,
  foreign key (tenant_id, project_id, task_id)
    references public.project_tasks (tenant_id, project_id, id) on delete cascade
);
select app.tenant_table('project_task_checklist', writers => '{approve:finance}', readers => '{view:projects}');
create index on public.project_task_checklist (tenant_id, project_id, task_id);
create trigger running before insert or update or delete on public.project_task_checklist for each row
  when (current_user = 'authenticated') execute function app.check_running_project();

create table public.project_task_comments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  task_id text not null,
  author text not null check (author <> ''), -- whoever is signed in
  body text not null check (trim(body) <> ''),
  foreign key (tenant_id, project_id, task_id)
    references public.project_tasks (tenant_id, project_id, id) on delete cascade
);
select app.tenant_table('project_task_comments', writers => '{approve:finance}', readers => '{view:projects}');
create index on public.project_task_comments (tenant_id, project_id, task_id);
-- What was said stands.
revoke update, delete on public.project_task_comments from authenticated;
