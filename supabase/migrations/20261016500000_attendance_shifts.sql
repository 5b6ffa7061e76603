-- Who works when and where. Times are those on the wall, "HH:MM", and belong to no time zone.

create table public.work_shifts (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  start_time text not null check (start_time ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  end_time text not null check (end_time ~ '^([01]\d|2[0-3]):[0-5]\d$'), -- at or before the start: on the next day
  break_minutes integer default 0 check (break_minutes >= 0),
  grace_minutes integer default 0 check (grace_minutes >= 0), -- from then on a check-in is late
  work_days jsonb check (jsonb_typeof(work_days) = 'array'), -- 0 (Sunday) to 6; null: Sunday to Thursday
  active boolean not null default true
);
select app.tenant_table('work_shifts', writers => '{view:hr}');

-- Nobody ends an assignment: a later one takes its place, and it stays as what was true before.
create table public.shift_assignments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text,
  employee_name text, -- how people call the employee, or whoever else it is for
  shift_id text, -- a shift that is gone leaves its employees without one
  from_date date not null,
  to_date date check (to_date >= from_date) -- null: open
);
select app.tenant_table(
  'shift_assignments', writers => '{view:hr}', readers => '{view:hr}', person => 'employee_id');
select app.others_decide('shift_assignments', person => 'employee_id');

-- Zones in which employees check in: circles, or polygons.
create table public.work_sites (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  lat numeric not null check (lat between -90 and 90),
  lng numeric not null check (lng between -180 and 180),
  radius_m numeric not null default 150 check (radius_m > 0), -- of a polygon: what covers it
  polygon jsonb check (
    jsonb_typeof(polygon) = 'array' and jsonb_array_length(polygon) between 3 and 60
    and jsonb_array_length(polygon) = jsonb_array_length(jsonb_path_query_array(polygon,
      'strict $[*] ? (@.size() == 2 && @[0] >= -90 && @[0] <= 90 && @[1] >= -180 && @[1] <= 180)'))),
  temp_radius_m numeric check (temp_radius_m between 50 and 5000),
  temp_until date,
  valid_from date,
  valid_to date,
  employee_ids jsonb check (jsonb_typeof(employee_ids) = 'array'), -- null: everybody
  max_accuracy_m numeric check (max_accuracy_m between 10 and 500), -- null: 150
  edge_buffer_m numeric default 0 check (edge_buffer_m between 0 and 100),
  notes text,
  active boolean not null default true,
  check (temp_radius_m is null or temp_until is not null),
  check (valid_to >= valid_from)
);
select app.tenant_table('work_sites', writers => '{view:hr}', readers => '{view:hr}');
