-- Statements of the operator's banks and payment providers, and which payment or expense each of their lines is.

create table public.platform_bank_accounts (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  bank_name text not null
);
select app.platform_table('platform_bank_accounts');

create table public.platform_bank_statements (
  id text primary key default gen_random_uuid()::text,
  source text not null default 'bank' check (source in ('bank', 'gateway')),
  account_label text not null,
  file_name text,
  period_from date not null, -- first and last day of the lines that were new
  period_to date not null,
  line_count integer not null,
  mapping jsonb not null, -- which column held what
  imported_by text default auth.jwt() ->> 'email',
  imported_at timestamptz not null default now()
);
select app.platform_table('platform_bank_statements');

create table public.platform_bank_lines (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default clock_timestamp(), -- the order in which a day's lines came
  statement_id text not null references public.platform_bank_statements (id) on delete cascade,
  line_date date not null,
  description text,
  reference text,
  amount numeric not null, -- above 0: money in
  fee numeric not null default 0 check (fee >= 0),
  balance numeric,
  hash text not null unique, -- the same line of another file
  status text not null default 'unmatched' check (status in ('unmatched', 'matched', 'ignored')),
  matched_kind text check (matched_kind in ('revenue', 'expense')),
  matched_id text
);
select app.platform_table('platform_bank_lines');
create index on public.platform_bank_lines (statement_id, line_date, created_at);
create unique index one_line_per_entry on public.platform_bank_lines (matched_kind, matched_id) where status = 'matched';
