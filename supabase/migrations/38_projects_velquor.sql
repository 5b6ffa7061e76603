-- Descriptions, tags and sub-tasks of project tasks.

alter table public.project_tasks
  add column description text,
  add column parent_id text references public.project_tasks (id) on delete cascade,
  add column tags jsonb not null default '[]';
