-- The hub: announcements, vacancies, meetings and occasions.

-- Keeps who wrote a row, by the id, because names repeat. Besides administrators only he changes and deletes it; where
-- rights are named, their holders change it instead.
create function app.keep_author(p_table text, edited_by text[] default '{}') returns void
language plpgsql set search_path = '' as $$
begin
  execute format(
    'create trigger author before insert or update or delete on public.%I
       for each row when (current_user = ''authenticated'') execute function app.check_author(%L)', p_table, edited_by);
end $$;

create function app.check_author() returns trigger
language plpgsql set search_path = '' as $$
declare
  me constant app.person := app.acting();
  my_id constant text := coalesce(me.id, 'owner');
  editors constant text[] := tg_argv[0];
begin
  if tg_op = 'INSERT' then
    new.created_by_id := my_id;
    return new;
  elsif not (me.is_admin or case
    when tg_op = 'UPDATE' and editors <> '{}' then app.may(variadic editors)
    -- Older rows have no id.
    else coalesce(my_id = old.created_by_id, me.name = trim(old.created_by), false) end)
  then
    perform app.refuse();
  elsif tg_op = 'DELETE' then
    return old;
  end if;
  new.created_by_id := old.created_by_id;
  return new;
end $$;

-- Keeps since when a row tells what it tells: it is new to everybody again once one of these columns was changed.
create function app.news_since(p_table text, p_columns text[]) returns void
language plpgsql set search_path = '' as $$
begin
  execute format(
    'create trigger news before insert or update on public.%I for each row execute function app.note_news(%s)',
    p_table, (select string_agg(quote_literal(name), ', ') from unnest(p_columns) as name));
end $$;

create function app.note_news() returns trigger
language plpgsql set search_path = '' as $$
declare
  before constant jsonb := to_jsonb(old);
  written constant jsonb := to_jsonb(new);
begin
  new.changed_at := case
    when tg_op = 'INSERT' then new.created_at
    when exists (select from unnest(tg_argv) as name where written -> name <> before -> name) then now()
    else old.changed_at end;
  return new;
end $$;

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
  created_by text, -- author's name
  created_by_id text, -- employees.id, "owner" for the owner; the author may delete
  changed_at timestamptz not null default now(),
  check (ends_on >= starts_on)
);
select app.news_since('announcements', '{title,body,starts_on}');
select app.tenant_table('announcements', writers => '{
  grant:shared_services.news.create, grant:shared_services.news.edit, grant:shared_services.news.publish,
  grant:shared_services.decisions.create}');
select app.keep_author('announcements',
  edited_by => '{grant:shared_services.news.edit,grant:shared_services.news.publish}');

-- Who writes, who rewords and who puts on the wall or takes off it needn't be the same.
create function app.check_announcement() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    perform app.demand('grant:shared_services.news.create', 'grant:shared_services.news.publish',
      'grant:shared_services.decisions.create');
    return new;
  end if;
  if new.active is distinct from old.active then
    perform app.demand('grant:shared_services.news.publish');
  end if;
  if to_jsonb(new) - 'active' <> to_jsonb(old) - 'active' then
    perform app.demand('grant:shared_services.news.edit');
  end if;
  return new;
end $$;
create trigger rights before insert or update on public.announcements
  for each row when (current_user = 'authenticated') execute function app.check_announcement();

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

-- Whoever asked stays who asked, because the salary is shown to him. Human resources change what was asked, and decide on it
-- once; besides administrators only he takes it back.
create function app.check_vacancy() returns trigger
language plpgsql set search_path = '' as $$
declare
  me constant app.person := app.acting(new.requested_by_name);
begin
  if tg_op = 'INSERT' then
    new.requested_by_id := me.id;
    new.requested_by_name := me.name;
    return new;
  elsif tg_op = 'DELETE' then
    if not me.is_admin and me.id is distinct from old.requested_by_id then
      perform app.refuse();
    end if;
    return old;
  end if;
  perform app.demand('approve:hr');
  if new.status <> old.status and (old.status, new.status) not in (
    ('pending_hr', 'approved'), ('pending_hr', 'rejected'), ('approved', 'closed'))
  then
    perform app.refuse();
  elsif new.status = 'rejected' and coalesce(trim(new.rejection_reason), '') = '' then
    raise exception 'vacancy_reason: سبب الرفض مطلوب' using errcode = 'check_violation';
  elsif new.status = old.status and old.status <> 'pending_hr' then
    -- A colleague who decides alike at the same moment doesn't take the place of the first.
    new.decided_by := old.decided_by;
    new.decided_at := old.decided_at;
    new.rejection_reason := old.rejection_reason;
  end if;
  new.requested_by_id := old.requested_by_id;
  new.requested_by_name := old.requested_by_name;
  return new;
end $$;
create trigger asker before insert or update or delete on public.hiring_requests
  for each row when (current_user = 'authenticated') execute function app.check_vacancy();
select app.hide('hiring_requests', '{target_salary}', seen_by => '{approve:hr}', person => 'requested_by_id');

-- Applications and referrals to vacancies; the page inserts and reads only.
create table public.job_applications (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  hiring_id text not null,
  applicant_name text not null check (length(applicant_name) <= 10000),
  contact text check (length(contact) <= 10000),
  note text check (length(note) <= 10000),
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
  created_by_id text, -- as in announcements
  status text default 'scheduled' check (status in ('scheduled', 'cancelled')),
  changed_at timestamptz not null default now()
);
select app.news_since('meetings', '{title,starts_at}');
select app.tenant_table('meetings', writers => '{approve:hr,approve:warehouse,approve:finance}');
select app.keep_author('meetings');
-- Whoever reads a meeting can join it.
drop policy own_company on public.meetings;
create policy invited on public.meetings to authenticated using (
  tenant_id = (select app.tenant_id()) and (
    audience = 'all' or created_by_id = (select app.employee_id())
    or audience = any ((select app.chat_rooms())::text[]) or (select app.may('admin'))));
create index on public.meetings (tenant_id, starts_at);

-- Nobody would hear of what is changed in a cancelled one.
create function app.keep_cancelled() returns trigger
language plpgsql set search_path = '' as $$
begin
  perform app.refuse();
end $$;
create trigger cancelled before update on public.meetings for each row
  when (current_user = 'authenticated' and old.status = 'cancelled'
    and (new.status, new.title, new.starts_at, new.duration_min, new.link)
      is distinct from (old.status, old.title, old.starts_at, old.duration_min, old.link))
  execute function app.keep_cancelled();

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
  created_by_id text, -- as in announcements
  -- What a gift cost is nobody's business here: whoever sends it along, it isn't kept.
  amount numeric
);
create function app.drop_amount() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.amount := null;
  return new;
end $$;
create trigger no_amount before insert or update on public.milestones
  for each row when (new.amount is not null) execute function app.drop_amount();
select app.tenant_table('milestones',
  writers => '{approve:hr,grant:shared_services.celebrations.publish,grant:shared_services.celebrations.templates}');
select app.keep_author('milestones');

alter table public.hr_requests
  add column meta jsonb check (length(meta::text) <= 10000),
  add column rejection_reason text check (length(rejection_reason) <= 10000);
select app.cover_columns('hr_requests');
