-- Shifts for a whole company, branch, department, project or site, and cycles of shifts and days of rest.

alter table public.work_shifts
  add column break_start text check (break_start ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  add column break_end text check (break_end ~ '^([01]\d|2[0-3]):[0-5]\d$');
select app.cover_columns('work_shifts');

alter table public.shift_assignments
  add column scope text check (scope in ('company', 'branch', 'department', 'project', 'site', 'employee')), -- null: employee
  add column scope_id text, -- an id, or the department's name
  add column rotation_id text,
  add column rotation_offset integer default 0 check (rotation_offset >= 0), -- days into the cycle at its start
  add check (shift_id is null or rotation_id is null);
select app.cover_columns('shift_assignments');
create index on public.shift_assignments (tenant_id, employee_id);
create index on public.shift_assignments (tenant_id) where scope <> 'employee';

create table public.shift_rotations (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  steps jsonb not null check ( -- a step without a shift is rest
    jsonb_typeof(steps) = 'array'
    and jsonb_array_length(steps) = jsonb_array_length(jsonb_path_query_array(steps,
      '$[*] ? (@.days >= 1 && @.days % 1 == 0)'))),
  notes text,
  active boolean not null default true
);
select app.tenant_table('shift_rotations', writers => '{view:hr}');

-- Who works on a project, and from when to when.
create table public.project_members (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  project_id text not null,
  employee_id text not null,
  employee_name text not null default '',
  from_date date not null,
  to_date date check (to_date >= from_date) -- null: open
);
select app.tenant_table('project_members', writers => '{view:hr}', readers => '{view:hr}', person => 'employee_id');

-- Two shifts and a cycle of them, the first in the sample branches alone: anywhere else it would make real people late. The
-- site is switched off, because an active one keeps people from checking in anywhere else.
create function app.sample_shifts(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  morning constant text := 'demo-' || gen_random_uuid();
  night constant text := 'demo-' || gen_random_uuid();
begin
  insert into public.work_shifts (
    id, name, start_time, end_time, break_start, break_end, break_minutes, grace_minutes, work_days)
  values
    (morning, 'الدوام الصباحي', '08:00', '17:00', '12:00', '13:00', 60, 10, '[0, 1, 2, 3, 4]'),
    (night, 'وردية الليل', '22:00', '06:00', null, null, 30, 10, '[0, 1, 2, 3, 4, 5, 6]');
  insert into public.shift_rotations (id, name, steps)
  values ('demo-' || gen_random_uuid(), 'دورة الحراسة', jsonb_build_array(
    jsonb_build_object('shift_id', morning, 'days', 2), jsonb_build_object('shift_id', night, 'days', 2),
    jsonb_build_object('shift_id', null, 'days', 2)));
  insert into public.shift_assignments (id, scope, scope_id, employee_name, shift_id, from_date)
  select 'demo-' || gen_random_uuid(), 'branch', id, name, morning, today - 60
  from public.branches where tenant_id = app.tenant_id() and id like 'demo-%';
  insert into public.work_sites (id, name, lat, lng, active)
  values ('demo-' || gen_random_uuid(), 'فرع العليا', 24.6905, 46.6853, false);
end $$;
