-- Who shares the operator's profit, and what each got and took.

create table public.platform_partners (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  name text not null,
  share_percent numeric not null check (share_percent between 0 and 100),
  note text,
  sort integer not null default 0,
  active boolean not null default true
);
select app.platform_table('platform_partners');
revoke delete on public.platform_partners from authenticated;

create table public.platform_profit_periods (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  label text not null,
  period_from date not null,
  period_to date not null,
  revenue_net numeric not null,
  expenses_net numeric not null,
  profit numeric not null,
  reserve_percent numeric not null default 0,
  reserve_amount numeric not null,
  distributable numeric not null,
  split jsonb not null,
  status text not null default 'draft' check (status in ('draft', 'closed'))
);
select app.platform_table('platform_profit_periods');

-- Movements of the partners' accounts: above 0 what they are owed. They are never changed; another one corrects them.
create table public.platform_partner_ledger (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  partner_id text not null references public.platform_partners (id),
  entry_date date not null,
  kind text not null check (kind in ('profit_share', 'withdrawal', 'contribution', 'adjustment')),
  amount numeric not null,
  method text check (method in ('bank_transfer', 'card', 'cash', 'other')),
  reference text,
  note text,
  period_id text references public.platform_profit_periods (id), -- of a profit share
  created_by text default auth.jwt() ->> 'email',
  check (kind <> 'withdrawal' or amount < 0),
  check (kind <> 'contribution' or amount > 0)
);
select app.platform_table('platform_partner_ledger');
revoke update, delete on public.platform_partner_ledger from authenticated;
create index on public.platform_partner_ledger (partner_id, entry_date, created_at);
create index on public.platform_partner_ledger (period_id);
