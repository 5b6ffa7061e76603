-- Monthly commission of a salesperson.
create table public.commission_statements (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  period text not null check (period ~ '^[0-9]{4}-[0-9]{2}$'),
  owner_name text not null, -- salesperson
  net_sales numeric, -- when generated
  target_amount numeric, -- when generated
  commission_pct numeric, -- when generated
  taken_back numeric not null default 0, -- given earlier for sales that came back since
  amount numeric, -- the commission, less that
  status text not null default 'draft' check (status in ('draft', 'approved', 'paid', 'cancelled')),
  created_by text,
  approved_by text,
  paid_by text,
  paid_date date
);
select app.tenant_table('commission_statements', writers => '{procedures}', readers => '{view:sales,approve:finance}');
create unique index on public.commission_statements (tenant_id, period, owner_name) where status <> 'cancelled';
select app.names_salesperson('commission_statements', 'owner_name', $$status = 'cancelled' or not exists (
  select from public.commission_statements as own
  where own.tenant_id = named.tenant_id and own.period = named.period and own.owner_name = $1 and own.status <> 'cancelled')$$);

-- Employees' goals.
create table public.performance_goals (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  title text not null,
  period text, -- free text such as 2026-Q4
  unit text,
  target_value numeric not null check (target_value > 0),
  current_value numeric not null default 0,
  weight numeric not null default 1 check (weight > 0),
  status text not null default 'active' check (status in ('active', 'done', 'cancelled')),
  created_by text
);
select app.personnel_table('performance_goals');

-- Employees' reviews.
create table public.performance_reviews (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  period text not null, -- free text such as 2026-H2
  quality integer not null default 0 check (quality between 0 and 5), -- 0: not scored
  productivity integer not null default 0 check (productivity between 0 and 5),
  teamwork integer not null default 0 check (teamwork between 0 and 5),
  attendance integer not null default 0 check (attendance between 0 and 5),
  initiative integer not null default 0 check (initiative between 0 and 5),
  strengths text,
  improvements text,
  overall numeric not null default 0, -- average score, 1 decimal
  rating text not null default 'none' check (rating in ('outstanding', 'exceeds', 'meets', 'below', 'none')),
  reviewer text,
  status text not null default 'submitted' check (status = 'submitted'),
  created_by text
);
select app.personnel_table('performance_reviews');

-- The average and what it is called follow from the scores. Whoever wrote a review last stands behind it.
create function app.rate_review() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.overall := coalesce((
    select round(avg(score), 1)
    from unnest(array[new.quality, new.productivity, new.teamwork, new.attendance, new.initiative]) as score
    where score > 0), 0);
  new.rating := case
    when new.overall >= 4.5 then 'outstanding'
    when new.overall >= 3.5 then 'exceeds'
    when new.overall >= 2.5 then 'meets'
    when new.overall > 0 then 'below'
    else 'none' end;
  new.reviewer := app.signer(new.reviewer);
  return new;
end $$;
create trigger rating before insert or update on public.performance_reviews
  for each row execute function app.rate_review();

-- Training courses with attendees.
create table public.training_courses (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  title text not null,
  provider text,
  start_date date not null,
  end_date date check (end_date >= start_date),
  hours numeric not null check (hours > 0),
  cost_per_person numeric default 0 check (cost_per_person >= 0),
  location text,
  attendees jsonb,
  status text not null default 'planned' check (status in ('planned', 'completed', 'cancelled')),
  created_by text
);
select app.tenant_table('training_courses', writers => '{view:hr}', readers => '{view:hr}');

-- A course that was held stays as it is, because certificates were printed of it. Nobody passes himself, or attends twice.
create function app.check_course() returns trigger
language plpgsql set search_path = '' as $$
declare
  own constant jsonb := jsonb_build_array(jsonb_build_object('employee_id', (app.acting()).id, 'passed', true));
begin
  if old.status = 'completed' or tg_op = 'INSERT' and new.status <> 'planned'
    or new.attendees @> own and old.attendees @> own is not true
  then
    perform app.refuse();
  elsif new.status = 'completed' and coalesce(new.attendees, '[]') = '[]' then
    raise exception 'course_empty: لا يوجد مشاركون في الدورة';
  end if;
  if tg_op <> 'DELETE' then
    new.attendees := (
      select coalesce(jsonb_agg(person order by place), new.attendees) from (
        select distinct on (person ->> 'employee_id') person, place
        from jsonb_array_elements(new.attendees) with ordinality as listed (person, place)
        order by person ->> 'employee_id', person -> 'passed' desc, place) as once);
  end if;
  return coalesce(new, old);
end $$;
create trigger moves before insert or update or delete on public.training_courses
  for each row when (current_user = 'authenticated') execute function app.check_course();
