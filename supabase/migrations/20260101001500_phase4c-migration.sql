-- The hub: announcements, vacancies, meetings and occasions.

-- Announcements and decisions of the hub.
create table public.announcements (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  kind text check (kind in ('decree', 'compliance', 'calendar')),
  title text not null,
  body text,
  starts_on date,
  ends_on date, -- last day in force
  active boolean default true, -- only false counts as off
  created_by text -- author's name; the author may delete
);
select app.tenant_table('announcements', writers => '{
  grant:shared_services.news.create, grant:shared_services.news.edit, grant:shared_services.news.publish,
  grant:shared_services.decisions.create}');

-- Hiring requests and published vacancies.
create table public.hiring_requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  department text not null,
  job_title text not null,
  skills text,
  description text,
  target_salary numeric check (target_salary >= 0), -- shown only to requester, HR and administrators
  external_url text check (external_url ~ '^(https://.*)?$'),
  status text not null check (status in ('pending_hr', 'approved', 'rejected', 'closed')), -- approved: published
  rejection_reason text,
  requested_by_id text,
  requested_by_name text,
  decided_by text,
  decided_at timestamptz,
  jd_pdf text check (length(jd_pdf) <= 2200000), -- "data:application/pdf;base64," link
  jd_pdf_name text,
  unique (tenant_id, id)
);
select app.tenant_table('hiring_requests',
  writers => '{approve:hr,approve:warehouse,approve:finance,grant:shared_services.jobs.manage}');
select app.decision('hiring_requests', 'status',
  becomes => '{approved,rejected,closed}',
  by => '{approve:hr,grant:shared_services.jobs.manage}');
select app.hide('hiring_requests', '{target_salary}', seen_by => '{approve:hr}', person => 'requested_by_id');

-- Applications and referrals to vacancies; the page inserts and reads only.
create table public.job_applications (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  hiring_id text not null,
  applicant_name text not null,
  contact text,
  note text,
  referred_by text, -- name of the sending employee
  sent_by text default app.employee_id(),
  foreign key (tenant_id, hiring_id) references app.hiring_requests (tenant_id, id) on delete cascade
);
select app.tenant_table('job_applications',
  writers => '{person}',
  readers => '{view:hr,approve:hr}',
  person => 'sent_by');
revoke update, delete on public.job_applications from authenticated;
create index on public.job_applications (tenant_id, hiring_id);

-- Video meetings.
create table public.meetings (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  title text not null,
  starts_at timestamptz not null,
  duration_min integer default 30 check (duration_min between 5 and 480), -- empty or 0 reads as 30
  provider text check (provider in ('jitsi', 'meet', 'zoom', 'manual')),
  link text check (link ~ '^(https://.*)?$'), -- on an accepted meeting host
  audience text,
  emergency boolean default false,
  created_by text, -- organiser's name
  status text default 'scheduled' check (status in ('scheduled', 'cancelled'))
);
select app.tenant_table('meetings', writers => '{approve:hr,approve:warehouse,approve:finance}');

-- Company occasions and greeting cards.
create table public.milestones (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  kind text not null check (kind in ('personal', 'project')),
  occasion text check (occasion in ('marriage', 'birth', 'certification', 'other')), -- null for project
  title text not null,
  person_name text,
  event_date date,
  note text,
  created_by text,
  amount numeric
);
select app.tenant_table('milestones',
  writers => '{approve:hr,grant:shared_services.celebrations.publish,grant:shared_services.celebrations.templates}');

alter table public.hr_requests
  add column meta jsonb,
  add column rejection_reason text;
select app.cover_columns('hr_requests');
