-- What the hosted service brings by itself: its roles, its schemas and its extensions.
-- The local backend runs this once, before the migrations; no migration may make any of it.

create role anon nologin noinherit;
create role authenticated nologin noinherit;
create role service_role nologin noinherit bypassrls;
-- Migrations run as the hosted service's deployment role does: an owner of its objects, but no superuser.
create role deployer nologin inherit createrole bypassrls;
grant anon, authenticated, service_role to deployer;

create schema extensions;
grant usage on schema extensions to public;
create extension pgcrypto schema extensions;

grant create on database postgres to deployer;
alter schema public owner to deployer;
grant usage on schema public to anon, authenticated, service_role;
-- Everybody may use whatever a migration makes there, unless it takes that away.
alter default privileges for role deployer in schema public
  grant all on functions to anon, authenticated, service_role;
alter default privileges for role deployer in schema public
  grant all on tables to anon, authenticated, service_role;
alter default privileges for role deployer in schema public
  grant all on sequences to anon, authenticated, service_role;

-- Whoever remembers what the schema holds is told when it changes.
create function extensions.pgrst_ddl_watch() returns event_trigger language plpgsql set search_path = '' as $$
begin
  notify pgrst, 'reload schema';
end $$;
create event trigger pgrst_ddl_watch on ddl_command_end execute function extensions.pgrst_ddl_watch();

-- Sign-in ------------------------------------------------------------------------------------------------------------

create schema auth;
grant usage on schema auth to anon, authenticated, service_role, deployer;

create table auth.users (
  id uuid primary key default gen_random_uuid(),
  email text unique,
  phone text unique,
  encrypted_password text,
  email_confirmed_at timestamptz,
  last_sign_in_at timestamptz,
  banned_until timestamptz,
  raw_app_meta_data jsonb not null default '{}',
  raw_user_meta_data jsonb not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
grant select, insert, update, delete, references, trigger on auth.users to deployer;
grant select on auth.users to service_role;

-- One row for each device that is signed in. An access token names its session, a refresh token belongs to one.
create table auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  created_at timestamptz not null default now()
);
create index on auth.sessions (user_id);
grant select, delete on auth.sessions to deployer;
create table auth.refresh_tokens (
  token_hash text primary key,
  session_id uuid not null references auth.sessions (id) on delete cascade,
  used_at timestamptz
);
create index on auth.refresh_tokens (session_id);
-- The link that was mailed last, for each user and purpose.
create table auth.one_time_tokens (
  user_id uuid not null references auth.users (id) on delete cascade,
  token_type text not null check (token_type in ('signup', 'recovery')),
  token_hash text not null unique,
  created_at timestamptz not null default now(),
  primary key (user_id, token_type)
);

-- These two bear no search_path, as on the hosted service: so they become part of the query that calls them.
-- Null where nobody calls, as in a scheduled job.
create function auth.jwt() returns jsonb language sql stable as $$
  select nullif(current_setting('request.jwt.claims', true), '')::jsonb
$$;
create function auth.uid() returns uuid language sql stable as $$
  select nullif(auth.jwt() ->> 'sub', '')::uuid
$$;
create function auth.role() returns text language sql stable set search_path = '' as $$
  select auth.jwt() ->> 'role'
$$;
create function auth.email() returns text language sql stable set search_path = '' as $$
  select auth.jwt() ->> 'email'
$$;

-- Storage ------------------------------------------------------------------------------------------------------------

create schema storage;
grant usage on schema storage to anon, authenticated, service_role, deployer;

create table storage.buckets (
  id text primary key,
  name text not null unique,
  public boolean not null default false,
  file_size_limit bigint,
  allowed_mime_types text[],
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create table storage.objects (
  id uuid primary key default gen_random_uuid(),
  bucket_id text not null references storage.buckets (id),
  name text not null,
  owner uuid,
  owner_id text,
  -- Names the file that holds the bytes; no request can choose it.
  version uuid not null unique,
  metadata jsonb,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (bucket_id, name)
);
alter table storage.buckets enable row level security;
alter table storage.objects enable row level security;
grant all on storage.buckets, storage.objects to anon, authenticated, service_role;
-- The deployment role writes the policies of the buckets, which takes ownership.
alter table storage.buckets owner to deployer;
alter table storage.objects owner to deployer;

create function storage.foldername(name text) returns text[] language sql immutable set search_path = '' as $$
  select (string_to_array(name, '/'))[1 : array_length(string_to_array(name, '/'), 1) - 1]
$$;
create function storage.filename(name text) returns text language sql immutable set search_path = '' as $$
  select (string_to_array(name, '/'))[array_length(string_to_array(name, '/'), 1)]
$$;
create function storage.extension(name text) returns text language sql immutable set search_path = '' as $$
  select reverse(split_part(reverse(storage.filename(name)), '.', 1))
$$;

-- Calls that the database makes ---------------------------------------------------------------------------------------

create schema net;
grant usage on schema net to deployer;

-- Sent and forgotten a moment later.
create table net.http_request_queue (
  id bigint generated always as identity primary key,
  url text not null,
  body jsonb not null,
  headers jsonb not null,
  timeout_milliseconds integer not null
);

create function net.http_post(
  url text, body jsonb default '{}', params jsonb default '{}', headers jsonb default '{"Content-Type": "application/json"}',
  timeout_milliseconds integer default 5000
) returns bigint
language sql security definer set search_path = '' as $$
  insert into net.http_request_queue (url, body, headers, timeout_milliseconds)
  values (url, body, headers, timeout_milliseconds)
  returning id
$$;

-- Scheduled jobs -----------------------------------------------------------------------------------------------------
-- Last, because tests on Postgres have this as an extension that a migration turns on.

create schema cron;
grant usage on schema cron to deployer;

create table cron.job (
  jobid bigint generated always as identity primary key,
  jobname text unique,
  -- Five fields in UTC, or "30 seconds".
  schedule text not null check (schedule ~ '^([0-9*/,-]+ ){4}[0-9*/,-]+$|^[1-9][0-9]? seconds?$'),
  command text not null,
  active boolean not null default true,
  scheduled_at timestamptz not null default now()
);
create table cron.job_run_details (
  runid bigint generated always as identity primary key,
  jobid bigint not null,
  command text,
  status text check (status in ('running', 'succeeded', 'failed')),
  return_message text,
  start_time timestamptz,
  end_time timestamptz
);
create index on cron.job_run_details (jobid, start_time);
grant select on cron.job, cron.job_run_details to deployer;

create function cron.schedule(job_name text, schedule text, command text) returns bigint
language sql security definer set search_path = '' as $$
  insert into cron.job (jobname, schedule, command) values (job_name, schedule, command)
  on conflict (jobname) do update
    set schedule = excluded.schedule, command = excluded.command, active = true, scheduled_at = now()
  returning jobid
$$;
create function cron.unschedule(job_name text) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  delete from cron.job where jobname = job_name;
  return found;
end $$;
