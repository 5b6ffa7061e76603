-- Official holidays, which everybody sees.
create table public.mobile_holidays (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null check (length(trim(name)) between 2 and 80),
  date_from date not null,
  date_to date not null,
  check (date_to between date_from and date_from + 29) -- 30 days
);
select app.tenant_table('mobile_holidays', writers => '{view:hr}');
