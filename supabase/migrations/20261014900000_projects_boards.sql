-- Projects' risks.
create table public.project_risks (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  title text not null check (trim(title) <> ''),
  probability integer not null check (probability between 1 and 5),
  impact integer not null check (impact between 1 and 5),
  mitigation text,
  owner text,
  status text not null default 'open' check (status in ('open', 'mitigated')),
  created_by text,
  foreign key (tenant_id, project_id) references app.projects (tenant_id, id) on delete cascade
);
select app.tenant_table('project_risks', writers => '{approve:finance}', readers => '{view:projects}');
create index on public.project_risks (tenant_id, project_id);

-- Hours worked on projects.
create table public.project_time_entries (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  employee_id text, -- null: works for somebody else
  employee_name text not null check (trim(employee_name) <> ''),
  task_id text,
  work_date date not null,
  hours numeric not null check (hours > 0 and hours <= 24),
  note text,
  created_by text,
  foreign key (tenant_id, project_id) references app.projects (tenant_id, id) on delete cascade,
  foreign key (tenant_id, project_id, task_id)
    references public.project_tasks (tenant_id, project_id, id) on delete set null (task_id)
);
select app.tenant_table('project_time_entries', writers => '{approve:finance}', readers => '{view:projects}');
select app.concerns('project_time_entries', 'employee');
create index on public.project_time_entries (tenant_id, project_id, task_id);
create trigger running before insert on public.project_time_entries for each row
  when (current_user = 'authenticated') execute function app.check_running_project();
-- Hours that were logged stay as they are.
revoke update, delete on public.project_time_entries from authenticated;

-- A branch that opens soon: its plan, what went wrong before, and who works on it.
create function app.sample_projects(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  project constant text := 'demo-' || gen_random_uuid();
  centre constant text := 'demo-' || gen_random_uuid();
  ids constant text[] := array(select 'demo-' || gen_random_uuid() from generate_series(1, 8));
begin
  insert into public.cost_centers (id, code, name, kind) values (centre, 'DEMO-P1', 'افتتاح فرع جديد', 'project');
  insert into public.projects (
    id, code, name, manager_name, notes, status, cost_center_id, budget_amount, start_date, end_date)
  values
    (project, 'DEMO-P1', 'افتتاح فرع جديد', 'عمران حسين', 'تجهيز الموقع وتوظيف الفريق وافتتاح الفرع قبل بداية الموسم.', 'active',
      centre, 180000, today - 30, today + 45),
    ('demo-' || gen_random_uuid(), 'DEMO-P2', 'تجديد واجهة المعرض', null, null, 'planned', null, 35000, today + 20, today + 50);
  perform public.post_expense(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'date', today - 13, 'description', 'مخططات الفرع الجديد', 'category', 'أخرى',
    'amount', 3500, 'vat_rate', 15, 'vat_amount', 525, 'vendor', 'مكتب الأفق الهندسي', 'method', 'bank',
    'cost_center_id', centre));
  insert into public.project_tasks (
    id, project_id, created_at, title, status, stage, progress, priority, assignee, start_date, due_date, estimated_hours,
    depends_on)
  select
    ids[place], project, now() - interval '30 days' + place * interval '1 minute', title, status, stage, progress, priority,
    assignee, today + first, today + last, hours, case when awaited > 0 then jsonb_build_array(ids[awaited]) else '[]' end
  from (values
    (1, 'توقيع عقد الإيجار', 'done', 'done', 100, 'high', 'عمران حسين', -30, -24, 12, 0),
    (2, 'المخططات والتراخيص', 'done', 'done', 100, 'normal', 'عمران حسين', -23, -12, 30, 1),
    (3, 'أعمال الكهرباء والتكييف', 'open', 'doing', 60, 'high', null, -11, -1, 60, 2),
    (4, 'الديكور والأرفف', 'open', 'doing', 20, 'normal', null, -2, 12, 80, 3),
    (5, 'توظيف فريق الفرع', 'open', 'review', 80, 'urgent', 'عمران حسين', -10, 5, 25, 0),
    (6, 'نقل البضاعة', 'open', 'todo', 0, 'normal', null, 13, 20, 40, 4),
    (7, 'حملة الافتتاح', 'open', 'todo', 0, 'low', null, 15, 35, 20, 0),
    (8, 'يوم الافتتاح', 'open', 'todo', 0, 'high', 'عمران حسين', 40, 40, 8, 6)
  ) as task (place, title, status, stage, progress, priority, assignee, first, last, hours, awaited)
  order by place;
  insert into public.project_time_entries (id, project_id, task_id, employee_name, work_date, hours, created_by)
  values
    ('demo-' || gen_random_uuid(), project, ids[1], 'عمران حسين', today - 26, 7.5, 'المالك'),
    ('demo-' || gen_random_uuid(), project, ids[1], 'عمران حسين', today - 25, 6, 'المالك'),
    ('demo-' || gen_random_uuid(), project, ids[5], 'عمران حسين', today - 4, 8, 'المالك');
  insert into public.project_risks (id, project_id, title, probability, impact, mitigation, created_by)
  values
    ('demo-' || gen_random_uuid(), project, 'تأخر رخصة البلدية', 3, 5, 'متابعة أسبوعية مع المكتب الهندسي', 'المالك'),
    ('demo-' || gen_random_uuid(), project, 'ارتفاع أسعار الأرفف', 2, 3, null, 'المالك');
end $$;
