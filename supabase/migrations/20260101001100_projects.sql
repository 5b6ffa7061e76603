-- Projects and their tasks.

-- The project portfolio; never deleted by a screen.
create table public.projects (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  status text not null default 'planned' check (status in ('planned', 'active', 'on_hold', 'completed', 'cancelled')),
  name text not null check (trim(name) <> ''),
  code text not null check (code ~ '^[A-Z0-9][A-Z0-9_-]{0,19}$'),
  customer_id text,
  customer_name text,
  manager_name text,
  notes text,
  cost_center_id text,
  budget_amount numeric not null default 0 check (budget_amount >= 0),
  contract_value numeric not null default 0 check (contract_value >= 0),
  start_date date,
  end_date date check (end_date >= start_date),
  unique (tenant_id, id)
);
select app.tenant_table('projects', writers => '{approve:finance}');
select app.concerns('projects', 'customer');
create unique index project_code_taken on public.projects (tenant_id, code);
create unique index project_centre_taken on public.projects (tenant_id, cost_center_id);
-- Other screens name projects, and so everybody reads them, but for their money. They are changed where they are managed.
create trigger managers before insert or update on public.projects for each statement
  when (current_user = 'authenticated') execute function app.check_writer('{view:projects}');
revoke delete on public.projects from authenticated;

-- Whether the books hold anything of a cost centre of the caller's company.
create function app.is_booked_on(p_centre text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.journal_lines where tenant_id = app.tenant_id() and cost_center_id = p_centre);
end $$;

-- What was typed wrongly is corrected while the project runs. Its cost centre stays once something is booked on it, which would
-- be the cost of another project then.
create function app.check_correction() returns trigger
language plpgsql set search_path = '' as $$
begin
  if old.status in ('completed', 'cancelled') and to_jsonb(new) - 'status' <> to_jsonb(old) - 'status' then
    raise exception 'project_ended';
  elsif new.cost_center_id is distinct from old.cost_center_id and app.is_booked_on(old.cost_center_id) then
    raise exception 'project_centre_booked';
  end if;
  return new;
end $$;
create trigger corrected before update on public.projects for each row
  when (current_user = 'authenticated') execute function app.check_correction();

select app.hide('projects', '{budget_amount,contract_value}', seen_by => '{view:projects}');

create table public.project_tasks (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  status text not null default 'open' check (status in ('open', 'done', 'cancelled')),
  due_date date,
  project_id text not null,
  title text not null check (trim(title) <> ''),
  description text,
  stage text check (stage in ('todo', 'doing', 'review', 'done')), -- null: worked out from progress
  progress integer not null default 0 check (progress between 0 and 100),
  priority text not null default 'normal' check (priority in ('urgent', 'high', 'normal', 'low')),
  assignee text, -- a name, free text
  start_date date,
  estimated_hours numeric check (estimated_hours >= 0),
  depends_on jsonb not null default '[]' check (jsonb_typeof(depends_on) = 'array'), -- may hold ids of deleted tasks
  parent_id text check (parent_id <> id),
  weight numeric not null default 1 check (weight >= 0),
  tags jsonb not null default '[]' check (jsonb_typeof(tags) = 'array'),
  sort_order numeric not null default 0,
  constraint task_ends_before_start check (due_date >= start_date),
  -- The rows of a task, and its sub-tasks, belong to its project.
  unique (tenant_id, project_id, id),
  foreign key (tenant_id, project_id) references app.projects (tenant_id, id) on delete cascade,
  foreign key (tenant_id, project_id, parent_id)
    references public.project_tasks (tenant_id, project_id, id) on delete cascade
);
select app.tenant_table('project_tasks', writers => '{approve:finance}', readers => '{view:projects}');
create index on public.project_tasks (tenant_id, project_id, parent_id);

-- Nobody works on a project that has ended.
create function app.check_running_project() returns trigger
language plpgsql set search_path = '' as $$
begin
  if exists (
    select from app.projects
    where id = coalesce(new.project_id, old.project_id) and status in ('completed', 'cancelled'))
  then
    raise exception 'project_ended';
  end if;
  return coalesce(new, old);
end $$;
create trigger running before insert or update or delete on public.project_tasks for each row
  when (current_user = 'authenticated') execute function app.check_running_project();

-- A task waits for others of its project, and never for itself, by whatever way round. Sub-tasks have none of their own.
create function app.check_task_links() returns trigger
language plpgsql set search_path = '' as $$
declare
  known constant jsonb := case when tg_op = 'UPDATE' then old.depends_on else '[]' end;
begin
  if new.project_id <> old.project_id then
    perform app.refuse();
  elsif new.parent_id is null and new.depends_on = '[]' then
    return null;
  end if;
  -- One after the other in each project: two colleagues could close a circle together that neither of them sees.
  perform from app.projects where id = new.project_id for no key update;
  if new.parent_id is not null and exists (
    select from public.project_tasks
    where project_id = new.project_id and tenant_id = new.tenant_id
      and (id = new.parent_id and parent_id is not null or parent_id = new.id))
  then
    raise exception 'subtask_of_subtask';
  end if;
  if exists (
    select from jsonb_array_elements_text(new.depends_on) as awaited
    where not known ? awaited and not exists (
      select from public.project_tasks where id = awaited and project_id = new.project_id))
  then
    raise exception 'task_elsewhere';
  end if;
  if exists (
    with recursive awaited (id) as (
      select jsonb_array_elements_text(new.depends_on)
      union
      select jsonb_array_elements_text(depends_on) from awaited join public.project_tasks using (id)
    )
    select from awaited where id = new.id)
  then
    raise exception 'task_circle';
  end if;
  return null;
end $$;
create trigger links after insert or update of project_id, parent_id, depends_on on public.project_tasks
  for each row execute function app.check_task_links();

-- Saves what somebody changed of a task's plan. Of what it waits for he names only those that he added and took away, because
-- a colleague can be changing the same list.
create function public.plan_task(p_id text, p_changes jsonb, p_awaits text[], p_frees text[])
returns setof public.project_tasks
language plpgsql set search_path = '' as $$
begin
  return query
  update public.project_tasks as task set
    (start_date, due_date, priority, estimated_hours, assignee) = (
      select start_date, due_date, priority, estimated_hours, assignee from jsonb_populate_record(task, p_changes)),
    depends_on = (depends_on - p_frees - p_awaits) || to_jsonb(p_awaits)
  where id = p_id
  returning *;
end $$;

-- What all projects come to: what each cost by its cost centre, how far its tasks are and how many are late, and the tasks
-- that are due next. Wages count for everybody who sees projects.
create function public.project_figures() returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
declare
  today constant date := app.riyadh_day();
begin
  perform app.demand('view:projects');
  return jsonb_build_object(
    'projects', (
      with costs as (
        select cost_center_id, round(sum(cost), 2) as cost
        from (
          select cost_center_id, app.added_cost(expense) as cost from public.expenses as expense where date is not null
          union all
          select cost_center_id, wages from app.centre_wages('-infinity', 'infinity')
          union all
          select cost_center_id, typed.cost from app.centre_entries('-infinity', 'infinity') as typed
        ) as booked
        where cost_center_id is not null
        group by cost_center_id
      ), work as (
        select
          project_id,
          -- A task with sub-tasks is as far as these are.
          round(sum(share * done) filter (where counts) / nullif(sum(share) filter (where counts), 0)) as progress,
          count(*) filter (where status = 'open' and due_date < today) as overdue
        from (
          select
            project_id, status, due_date, coalesce(nullif(weight, 0), 1) as share,
            case status when 'done' then 100 else progress end as done,
            status <> 'cancelled' and parent.id is null as counts
          from public.project_tasks as task
          left join (select distinct parent_id as id from public.project_tasks) as parent on parent.id = task.id
        ) as task
        group by project_id
      )
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', project.id, 'cost', coalesce(cost, 0), 'progress', coalesce(progress, 0), 'overdue', coalesce(overdue, 0),
        'booked', app.is_booked_on(cost_center_id)
      )), '[]')
      from public.projects as project
      left join costs using (cost_center_id)
      left join work on project_id = project.id),
    'upcoming', (
      select coalesce(jsonb_agg(to_jsonb(task)), '[]')
      from (
        select task.id, task.title, task.project_id, project.code, task.due_date, task.assignee
        from public.project_tasks as task
        join public.projects as project on project.id = task.project_id
        where task.status = 'open' and task.due_date between today and today + 7
        order by task.due_date, project.created_at desc, project.id, task.created_at, task.id
        limit 6
      ) as task));
end $$;
