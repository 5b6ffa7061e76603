-- Who the callers are: owners of companies, their staff with sign-ins of their own, and the operators of the service.

-- Helpers that policies, triggers and procedures share. The service's interface doesn't expose this schema.
create schema app;
grant usage on schema app to authenticated, service_role;
alter default privileges in schema app grant execute on functions to authenticated, service_role;

-- The hosted service gives everybody, visitors too, whatever is made in this schema. Here each table says itself who uses it,
-- and procedures are for signed-in users, also those of files to come, unless a migration opens one to visitors.
alter default privileges in schema public revoke all on tables from anon, authenticated, service_role;
alter default privileges in schema public revoke all on sequences from anon, authenticated, service_role;
alter default privileges in schema public revoke all on functions from anon, authenticated, service_role;
alter default privileges revoke execute on functions from public;
alter default privileges in schema public grant execute on functions to authenticated, service_role;

-- A company's id is that of its owner's sign-in; the rows of all tenant tables carry it as tenant_id.
create table public.companies (
  id uuid primary key,
  code text,
  legal_name text,
  trade_name text,
  status text not null default 'active',
  created_at timestamptz not null default now()
);

create table public.company_members (
  company_id uuid not null references public.companies (id) on delete cascade,
  user_id uuid not null references auth.users (id) on delete cascade,
  status text not null default 'active',
  is_company_admin boolean not null default false,
  created_at timestamptz not null default now(),
  primary key (company_id, user_id)
);
create index on public.company_members (user_id);

-- Employees' own sign-ins. Written only by procedures.
create table public.staff_logins (
  user_id uuid primary key references auth.users (id) on delete cascade,
  company_id uuid, -- whose rows the login works with
  staff_id text, -- employees.id
  is_admin boolean not null default false,
  permissions jsonb not null default '{"ver": 2}' check (jsonb_typeof(permissions) = 'object'),
  active boolean not null default true, -- false once disabled
  paused boolean not null default false, -- not active only as long as the employee isn't
  created_at timestamptz not null default now()
);
create index on public.staff_logins (company_id, staff_id);

-- Who operates the service. Written only by procedures.
create table public.platform_owners (
  user_id uuid primary key references auth.users (id) on delete cascade,
  role text not null unique check (role in ('primary', 'recovery')),
  created_at timestamptz not null default now()
);

-- Whose accounts may take the operators' seats. Whoever deploys the service writes this row; no client can even read it.
create table app.platform_owner_config (
  only_one boolean primary key default true check (only_one),
  primary_email text not null,
  recovery_email text check (lower(trim(recovery_email)) <> lower(trim(primary_email)))
);
alter table app.platform_owner_config enable row level security;

create function app.is_operators_address(p_email text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from app.platform_owner_config
    where lower(trim(p_email)) in (lower(trim(primary_email)), lower(trim(recovery_email))))
$$;

alter table public.companies enable row level security;
alter table public.company_members enable row level security;
alter table public.staff_logins enable row level security;
alter table public.platform_owners enable row level security;
revoke all on public.companies, public.company_members, public.staff_logins, public.platform_owners
  from anon, authenticated;
grant select on public.companies, public.company_members, public.staff_logins to authenticated;
grant all on public.companies, public.company_members, public.staff_logins, public.platform_owners to service_role;

create policy own_memberships on public.company_members for select to authenticated
  using (user_id = (select auth.uid()));
create policy own_companies on public.companies for select to authenticated
  using (id in (
    select company_id from public.company_members where user_id = (select auth.uid()) and status = 'active'
  ));
create policy own_login on public.staff_logins for select to authenticated
  using (user_id = (select auth.uid()));

-- These run for nearly every request. Written in plpgsql, because that keeps their plans from one request to the next.

-- The company whose rows the caller works with: that of an active staff login, else the caller's own.
-- A disabled login has none.
create function app.tenant_id() returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  caller uuid := auth.uid();
  login record;
begin
  select company_id, active into login from public.staff_logins where user_id = caller;
  return case when login.active is not false then coalesce(login.company_id, caller) end;
end $$;

-- What a staff login was granted, as one list: 'view:hr', 'approve:finance', 'grant:requests.oversight', 'branch:7'.
create function app.granted(p_permissions jsonb) returns text[]
language plpgsql immutable set search_path = '' as $$
begin
  return array(
    select kind.prefix || key
    from (values ('view:', 'views'), ('approve:', 'approvals'), ('grant:', 'grants'), ('branch:', 'branches'))
      as kind (prefix, list)
    cross join jsonb_array_elements_text(
      case jsonb_typeof(p_permissions -> kind.list) when 'array' then p_permissions -> kind.list else '[]' end) as key
    union
    -- Records of the first version were written before these views stood on their own.
    select 'view:' || added.view
    from (values ('crm', 'sales'), ('invoices', 'sales'), ('crm', 'marketing'), ('cost_centers', 'projects'))
      as added (earlier, view)
    where p_permissions -> 'ver' is distinct from '2' and p_permissions -> 'views' ? added.earlier
    order by 1
  );
end $$;

-- Whether the caller holds any of these rights in the company. Its owner and its administrators hold all;
-- 'admin' is a right that nobody else holds, and the hub and the requests are open to every member. The service's own
-- functions check their callers themselves.
create function app.may(variadic p_rights text[]) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  caller uuid := auth.uid();
  login record;
begin
  if caller is null then
    return coalesce(auth.jwt() ->> 'role' = 'service_role', false);
  end if;
  select is_admin, active, permissions into login from public.staff_logins where user_id = caller;
  return login.active is null or login.active and (
    login.is_admin or p_rights && '{view:hub,view:requests}' or app.granted(login.permissions) && p_rights);
end $$;

-- The branches that the caller was limited to; null for whoever works for all of them.
create function app.branch_scope() returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select array_agg(substr(granted, length('branch:') + 1))
    from public.staff_logins cross join unnest(app.granted(permissions)) as granted
    where user_id = auth.uid() and not is_admin and granted like 'branch:_%');
end $$;

-- Whether the caller's session still lasts. His token outlives it by up to an hour.
create function app.session_lasts() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from auth.sessions where user_id = auth.uid() and id::text = auth.jwt() ->> 'session_id')
$$;

-- Whether the caller operates the service itself. He reaches all companies, and so nobody does with a token that was left over.
create function public.is_platform_owner() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.platform_owners where user_id = auth.uid()) and app.session_lasts()
$$;

-- Lets a company itself act from here on, whoever called, or nobody, as in a scheduled job. Gives the claims until then, for
-- `set_config` to bring them back.
create function app.act_for(p_company uuid) returns text
language plpgsql set search_path = '' as $$
declare
  caller constant text := coalesce(current_setting('request.jwt.claims', true), '');
begin
  perform set_config('request.jwt.claims', (coalesce(auth.jwt(), '{}') || jsonb_build_object('sub', p_company))::text, true);
  return caller;
end $$;

-- Has the database do something again and again by itself, at times in UTC, if it can.
create function app.schedule_job(p_name text, p_schedule text, p_command text) returns void
language plpgsql set search_path = '' as $$
begin
  if exists (select from pg_available_extensions where name = 'pg_cron') then
    create extension if not exists pg_cron;
  end if;
  if to_regclass('cron.job') is not null then
    perform cron.schedule(p_name, p_schedule, p_command);
  end if;
end $$;

revoke execute on function app.act_for, app.schedule_job from authenticated, service_role;

-- A new sign-up owns a company. What the form told of it is only ever shown, it grants nothing.
create function app.welcome_owner() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.companies (id, trade_name)
  values (new.id, left(nullif(trim(new.raw_user_meta_data ->> 'company_name'), ''), 200));
  insert into public.company_members (company_id, user_id, is_company_admin) values (new.id, new.id, true);
  return new;
end $$;
create trigger welcome_owner after insert on auth.users for each row execute function app.welcome_owner();

-- The account behind a staff login is made like any other, but works for its employer and owns nothing.
create function app.employ() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.companies where id = new.user_id;
  return new;
end $$;
create trigger employ after insert on public.staff_logins for each row execute function app.employ();

-- The day of a moment where the company is, or its day now.
create function app.riyadh_day(p_moment timestamptz default now()) returns date
language sql immutable
return (p_moment at time zone 'Asia/Riyadh')::date;

-- When a day begins there.
create function app.day_start(p_day date) returns timestamptz
language sql immutable
return p_day::timestamp at time zone 'Asia/Riyadh';
