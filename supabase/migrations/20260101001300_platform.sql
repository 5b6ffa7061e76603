-- What the operators of the service tell all companies, and what breaks in their pages.

create table public.platform_settings (
  id text primary key check (id = 'main'),
  vat_percent numeric check (vat_percent between 0 and 100), -- empty reads as 15
  updated_at timestamptz not null default now()
);
select app.platform_table('platform_settings');

-- Errors of the pages, also of those that visitors see.
create table app.client_errors (
  id bigint primary key generated always as identity,
  created_at timestamptz not null default now(),
  user_id uuid,
  message text,
  stack text,
  url text,
  context text
);
create index on app.client_errors (created_at);
alter table app.client_errors enable row level security;

-- Keeps a month of them. Whoever sends too many in an hour is no longer heard; visitors count as one.
create function public.log_client_error(p_message text, p_stack text, p_url text, p_context text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  sender uuid := auth.uid();
begin
  delete from app.client_errors where created_at < now() - interval '30 days';
  if (
    select count(*) < case when sender is null then 300 else 60 end
    from app.client_errors where created_at > now() - interval '1 hour' and user_id is not distinct from sender
  ) then
    insert into app.client_errors (user_id, message, stack, url, context)
    values (sender, left(p_message, 500), left(p_stack, 4000), left(p_url, 200), left(p_context, 20));
  end if;
end $$;
grant execute on function public.log_client_error to anon;
