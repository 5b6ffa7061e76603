-- What the operator pays, and what he pays every month.

create table public.platform_recurring_expenses (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  name text not null check (trim(name) <> ''),
  category text not null constraint platform_recurring_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other')),
  vendor text,
  amount numeric not null check (amount > 0 and amount = round(amount, 2)), -- VAT included
  vat_amount numeric not null default 0 check (vat_amount >= 0 and vat_amount = round(vat_amount, 2)),
  day_of_month integer not null check (day_of_month between 1 and 28),
  start_date date not null,
  end_date date,
  pay_method text check (pay_method in ('bank_transfer', 'card', 'cash', 'other')),
  active boolean not null default true,
  constraint vat_within_amount check (vat_amount <= amount)
);
select app.platform_table('platform_recurring_expenses');
revoke insert, update, delete on public.platform_recurring_expenses from authenticated;
grant insert (id, name, category, vendor, amount, vat_amount, day_of_month, start_date, pay_method),
  update (active) on public.platform_recurring_expenses to authenticated;

create table public.platform_expenses (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  date date not null,
  category text not null constraint platform_expenses_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other')),
  amount numeric not null check (amount > 0 and amount = round(amount, 2)), -- VAT included
  vat_amount numeric check (vat_amount >= 0 and vat_amount = round(vat_amount, 2)),
  vendor text,
  description text,
  pay_method text check (pay_method in ('bank_transfer', 'card', 'cash', 'other')),
  ref text, -- 'fee:' and the id of a statement's line for a provider's fee
  bank_account text,
  recurring_id text references public.platform_recurring_expenses (id), -- with the date: which month of it this is
  constraint vat_within_amount check (vat_amount <= amount)
);
select app.platform_table('platform_expenses');
revoke insert, update on public.platform_expenses from authenticated;
grant insert (id, date, category, amount, vat_amount, vendor, description, pay_method, ref, bank_account)
  on public.platform_expenses to authenticated;
create index on public.platform_expenses (date desc, created_at desc, id);
create unique index on public.platform_expenses (ref) where ref like 'fee:%';
create unique index on public.platform_expenses (recurring_id, date);
create trigger paid_by_now before insert on public.platform_expenses for each row execute function app.check_paid_day();

-- A month that was written down and deleted stays deleted.
create table app.dropped_months (
  recurring_id text not null,
  day date not null,
  primary key (recurring_id, day)
);
alter table app.dropped_months enable row level security;

create function app.drop_month() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.dropped_months values (old.recurring_id, old.date) on conflict do nothing;
  return null;
end $$;
create trigger drops_month after delete on public.platform_expenses
  for each row when (old.recurring_id is not null) execute function app.drop_month();

-- The months of recurring expenses that are due by a day and not written down, out of the first 240 of each. Who takes one up
-- again after a pause finds the months between.
create function app.due_recurring_expenses(p_today date) returns table (id text, day date)
language sql stable set search_path = '' as $$
  select recurring.id, due.day
  from public.platform_recurring_expenses as recurring
  cross join lateral (
    select (date_trunc('month', start_date::timestamp) + make_interval(months => month, days => day_of_month - 1))::date as day
    from generate_series(0, 239) as month
  ) as due
  where active and due.day between start_date and least(p_today, end_date)
    and not exists (select from public.platform_expenses where recurring_id = recurring.id and date = due.day)
    and not exists (select from app.dropped_months as dropped where recurring_id = recurring.id and dropped.day = due.day)
$$;

-- Writes down all that are due; tells how many. What another console wrote meanwhile isn't written twice.
create function public.platform_record_recurring() returns integer
language plpgsql security definer set search_path = '' as $$
declare
  recorded integer;
begin
  perform app.demand_operator();
  insert into public.platform_expenses (date, category, amount, vat_amount, vendor, description, pay_method, recurring_id)
  select day, category, amount, vat_amount, vendor, name, pay_method, id
  from app.due_recurring_expenses(app.riyadh_day(now())) join public.platform_recurring_expenses using (id)
  order by day, id
  on conflict (recurring_id, date) do nothing;
  get diagnostics recorded = row_count;
  if recorded > 0 then
    perform app.owner_audit('recurring_generate', recorded::text);
  end if;
  return recorded;
end $$;

-- What was spent this month, and what recurs.
create function public.platform_expense_figures() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant date := app.riyadh_day(now());
  month constant date := date_trunc('month', today::timestamp);
begin
  perform app.demand_operator();
  return (
    select jsonb_build_object(
      'month', coalesce(sum(amount), 0), 'vat', coalesce(sum(vat_amount), 0),
      'recurring', (select count(*) from public.platform_recurring_expenses where active),
      'due', (
        select coalesce(jsonb_agg(jsonb_build_object('name', name, 'months', months, 'amount', months * amount) order by name), '[]')
        from (select id, count(*) as months from app.due_recurring_expenses(today) group by id) as due
        join public.platform_recurring_expenses using (id)))
    from public.platform_expenses where date >= month and date < month + interval '1 month');
end $$;

-- A page of the expenses that hold a typed text, the latest first or the oldest. Without a category or a period it lists all;
-- `p_taxed` those with VAT alone. The sums are those of all pages.
create function public.platform_expenses_page(
  p_q text default null, p_category text default null, p_from date default null, p_to date default null,
  p_taxed boolean default false, p_oldest boolean default false, p_limit integer default 20, p_offset integer default 0,
  p_sums boolean default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  found constant text := format(
    'from public.platform_expenses where %s and %s and %s and date between %L and %L',
    app.holds_typed(p_q, 'vendor', 'description', 'ref'),
    case when p_category is null then 'true' else format('category = %L', p_category) end,
    case when p_taxed then 'vat_amount > 0' else 'true' end,
    coalesce(p_from, '-infinity'), coalesce(p_to, 'infinity'));
  sorted constant text := case when p_oldest then 'date, created_at, id desc' else 'date desc, created_at desc, id' end;
  rows jsonb;
  count bigint;
  sums jsonb;
begin
  perform app.demand_operator();
  if p_sums is not true then
    execute format(
      'select coalesce(jsonb_agg(page order by %s), ''[]'')
       from (select *, amount - coalesce(vat_amount, 0) as net %s order by %s limit $1 offset $2) as page',
      sorted, found, sorted)
    into rows using p_limit, p_offset;
  end if;
  if p_sums is not false then
    execute 'select count(*), jsonb_build_object(''net'', coalesce(sum(amount), 0) - coalesce(sum(vat_amount), 0),
      ''vat_amount'', coalesce(sum(vat_amount), 0), ''amount'', coalesce(sum(amount), 0)) ' || found
    into count, sums;
  end if;
  return jsonb_build_object('rows', rows, 'count', count, 'summary', sums);
end $$;
