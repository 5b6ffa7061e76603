-- What the operator pays, and what he pays every month.

create table public.platform_recurring_expenses (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  name text not null,
  category text not null constraint platform_recurring_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other')),
  vendor text,
  amount numeric not null check (amount > 0), -- VAT included
  vat_amount numeric not null default 0 check (vat_amount >= 0),
  day_of_month integer not null check (day_of_month between 1 and 28),
  start_date date not null,
  end_date date,
  pay_method text check (pay_method in ('bank_transfer', 'card', 'cash', 'other')),
  active boolean not null default true,
  check (vat_amount <= amount)
);
select app.platform_table('platform_recurring_expenses');

create table public.platform_expenses (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  date date not null,
  category text not null constraint platform_expenses_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other')),
  amount numeric not null check (amount > 0 and amount = round(amount, 2)), -- VAT included
  vat_amount numeric check (vat_amount >= 0),
  vendor text,
  description text,
  pay_method text check (pay_method in ('bank_transfer', 'card', 'cash', 'other')),
  ref text, -- 'fee:' and the id of a statement's line for a provider's fee
  bank_account text,
  recurring_id text references public.platform_recurring_expenses (id)
);
select app.platform_table('platform_expenses');
revoke update on public.platform_expenses from authenticated;
create index on public.platform_expenses (date desc, created_at desc, id);
create unique index on public.platform_expenses (ref) where ref like 'fee:%';
create unique index on public.platform_expenses (recurring_id, date);
