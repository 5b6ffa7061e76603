-- What a project task can hold beside its dates: a description, tags, sub-tasks, a checklist and comments.

alter table public.project_tasks
  add column description text,
  add column parent_id text,
  add column tags jsonb not null default '[]',
  add foreign key (tenant_id, parent_id) references public.project_tasks (tenant_id, id) on delete cascade;
create index on public.project_tasks (tenant_id, parent_id);

create table public.project_task_checklist (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  task_id text not null,
  item text not null,
  done boolean not null default false,
  sort_order integer not null default 0,
  foreign key (tenant_id, task_id) references public.project_tasks (tenant_id, id) on delete cascade
);
select app.tenant_table('project_task_checklist', writers => '{approve:finance}');
create index on public.project_task_checklist (tenant_id, task_id);

create table public.project_task_comments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  task_id text not null,
  author text,
  body text not null,
  foreign key (tenant_id, task_id) references public.project_tasks (tenant_id, id) on delete cascade
);
select app.tenant_table('project_task_comments', writers => '{approve:finance}');
create index on public.project_task_comments (tenant_id, task_id);
