-- What a project task can hold beside its dates: a description, tags, sub-tasks, a checklist and comments.

alter table public.project_tasks
  add column description text,
  add column parent_id text references public.project_tasks (id) on delete cascade,
  add column tags jsonb not null default '[]';
create index on public.project_tasks (parent_id);

create table public.project_task_checklist (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  task_id text not null references public.project_tasks (id) on delete cascade,
  item text not null,
  done boolean not null default false,
  sort_order integer not null default 0
);
select app.tenant_table('project_task_checklist', writers => '{view:projects}');
create index on public.project_task_checklist (task_id);

create table public.project_task_comments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  task_id text not null references public.project_tasks (id) on delete cascade,
  author text,
  body text not null
);
select app.tenant_table('project_task_comments', writers => '{view:projects}');
create index on public.project_task_comments (task_id);
