-- How companies reach the operators.
alter table public.platform_settings
  add column support_phone text,
  add column support_email text;

-- What companies ask of the operators: a new service, a change, another department. The operators answer with a status and
-- a message. Who sends a request says what they want; who they are, the database says.
create table public.service_requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  user_id uuid default auth.uid(),
  email text default auth.jwt() ->> 'email',
  company_name text default app.company_name(),
  kind text not null check (kind in ('new_service', 'change', 'new_department', 'integration', 'other')),
  title text not null check (length(trim(title)) between 3 and 140),
  priority text not null default 'normal' check (priority in ('low', 'normal', 'high')),
  contact_pref text not null default 'whatsapp' check (contact_pref in ('whatsapp', 'email', 'phone')),
  form jsonb not null -- the answers, each a text
    check (jsonb_typeof(form) = 'object' and not form @? 'strict $.* ? (@.type() != "string")')
    check (length(form::text) <= 50000),
  status text not null default 'new'
    check (status in ('new', 'reviewing', 'quoted', 'accepted', 'done', 'declined')),
  customer_note text, -- what the operators tell the company
  updated_at timestamptz -- of their last answer
);
select app.tenant_table('service_requests', writers => '{procedures}', readers => '{admin}');
-- Answers can speak of prices, which aren't every colleague's business.
create policy sender on public.service_requests to authenticated
  using (tenant_id = (select app.tenant_id()) and user_id = (select auth.uid()));
create policy operators on public.service_requests for select to authenticated
  using ((select public.is_platform_owner()));
grant insert (id, kind, title, priority, contact_pref, form) on public.service_requests to authenticated;
create index on public.service_requests (created_at desc);

-- Keeps one company from burying what the others ask.
create function app.limit_requests() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if 50 <= (
    select count(*) from app.service_requests
    where tenant_id = new.tenant_id and created_at > now() - interval '1 day')
  then
    raise exception 'too_many_requests';
  end if;
  return new;
end $$;
create trigger not_too_many before insert on public.service_requests
  for each row when (current_user = 'authenticated') execute function app.limit_requests();
alter table public.service_requests set schema app;

-- What the operators note for themselves. It stands apart, so that no log or copy of a company's rows can hold it.
create table app.service_request_notes (
  request_id text primary key references app.service_requests (id) on delete cascade,
  owner_note text
);
alter table app.service_request_notes enable row level security;
create policy operators on app.service_request_notes for select to authenticated
  using ((select public.is_platform_owner()));
grant select on app.service_request_notes to authenticated, service_role;

create view public.service_requests with (security_invoker = true) as
select (select owner_note from app.service_request_notes where request_id = id) as owner_note, *
from app.service_requests;
revoke all on public.service_requests from anon, authenticated;
grant select, insert (id, kind, title, priority, contact_pref, form),
  update (status, customer_note, owner_note, updated_at) on public.service_requests to authenticated;
grant select on public.service_requests to service_role;

create function app.answer_service_request() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.updated_at := clock_timestamp();
  update app.service_requests
  set status = new.status, customer_note = new.customer_note, updated_at = new.updated_at
  where id = old.id and updated_at is not distinct from old.updated_at;
  if not found then -- two answered at the same moment
    raise exception 'request_changed';
  end if;
  insert into app.service_request_notes values (old.id, new.owner_note)
  on conflict (request_id) do update set owner_note = excluded.owner_note;
  return new;
end $$;
create trigger operators before update on public.service_requests
  for each statement execute function app.check_operator();
create trigger answer instead of update on public.service_requests
  for each row execute function app.answer_service_request();
