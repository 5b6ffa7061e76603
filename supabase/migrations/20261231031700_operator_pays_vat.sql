-- VAT that the operator pays to the authority leaves his bank, and is neither a cost nor VAT that he gets back.

alter table public.platform_expenses
  drop constraint platform_expenses_category_chk,
  add constraint platform_expenses_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other', 'vat'));
alter table public.platform_recurring_expenses
  drop constraint platform_recurring_category_chk,
  add constraint platform_recurring_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other', 'vat'));

-- What each day from one to another came to, payments, documents and expenses in rows of their own. Payments and what credit
-- notes take off them (`credits`) count net of VAT, and so do expenses. `p_vat_effective` is the day since which VAT is
-- charged ("2026-02-01"; empty: always).
create or replace function app.book_days(p_from date, p_to date, p_vat_effective text) returns table (
  day date, revenue numeric, expenses numeric, out_net numeric, out_vat numeric, cr_net numeric, cr_vat numeric,
  input_base numeric, input_vat numeric, invoices bigint, credit_notes bigint, credits numeric
)
language plpgsql stable set search_path = '' set jit = off as $$
declare
  percent constant numeric := app.operator_vat_percent();
  first_day constant date := coalesce(p_from, '-infinity');
  last_day constant date := coalesce(p_to, 'infinity');
begin
  return query
    select date, sum(app.payment_net(amount, invoice_net, date, percent, p_vat_effective)), 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0,
      0::bigint, 0::bigint, 0.0
    from public.platform_revenue where date between first_day and last_day group by date
    union all
    select issue_date, 0, 0, coalesce(sum(net) filter (where kind = 'invoice'), 0),
      coalesce(sum(vat) filter (where kind = 'invoice'), 0), coalesce(sum(net) filter (where kind = 'credit_note'), 0),
      coalesce(sum(vat) filter (where kind = 'credit_note'), 0), 0, 0, count(*) filter (where kind = 'invoice'),
      count(*) filter (where kind = 'credit_note'), 0
    from public.platform_invoices where issue_date between first_day and last_day and status <> 'void' group by issue_date
    union all
    select date, 0, sum(amount) - coalesce(sum(vat_amount), 0), 0, 0, 0, 0,
      coalesce(sum(amount - vat_amount) filter (where vat_amount > 0), 0), coalesce(sum(vat_amount), 0), 0, 0, 0
    from public.platform_expenses where date between first_day and last_day and category <> 'vat' group by date
    union all
    select counted_on, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, sum(net)
    from public.platform_invoices where counted_on between first_day and last_day group by counted_on;
end $$;

-- Expenses of a period by category, the largest first.
create or replace function public.platform_expense_split(p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(split order by net desc, key), '[]') from (
      select category as key, count(*) as count, sum(amount) - coalesce(sum(vat_amount), 0) as net,
        coalesce(sum(vat_amount), 0) as vat, sum(amount) as gross
      from public.platform_expenses
      where date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity') and category <> 'vat'
      group by category
    ) as split);
end $$;

-- What was spent this month, and what recurs.
create or replace function public.platform_expense_figures() returns jsonb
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
    from public.platform_expenses where date >= month and date < month + interval '1 month' and category <> 'vat');
end $$;

-- A page of the expenses that hold a typed text, the latest first or the oldest. Without a category or a period it lists all;
-- `p_taxed` those with VAT alone. The sums are those of all pages. VAT that was paid comes as a liability that `pays_vat`:
-- pages that were open before know no other name for it.
create or replace function public.platform_expenses_page(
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
      'select coalesce(jsonb_agg(
         to_jsonb(page) || case category when ''vat'' then ''{"category": "liabilities", "pays_vat": true}'' else ''{}'' end::jsonb
         order by %s), ''[]'')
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

-- What came in and went out in each month from one to another ("2026-03"), for the operator's cockpit. Amounts below 0 count
-- as if they were above, credit notes are taken off since their invoice was paid, and costs outside the four kinds of the
-- cockpit as operating ones; both are counted, so that he hears of them. Payments hold their VAT here, so what the authority
-- got of it is taken off as a liability. How many companies paid takes longer, and is counted only for who asks; whose payment
-- was credited whole paid nothing.
create or replace function public.platform_flows(p_from text, p_to text, p_payers boolean default false) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  first_day constant date := p_from || '-01';
  last_day constant date := (p_to || '-01')::date + interval '1 month' - interval '1 day';
begin
  perform app.demand_operator();
  return (with payments as (
    select date, sum(abs(amount)) as paid, count(*) filter (where amount < 0) as negative
    from public.platform_revenue where date between first_day and last_day
    group by date
  ), payers as (
    select date_trunc('month', date::timestamp) as began, count(distinct nullif(lower(trim(tenant_email)), '')) as payers
    from public.platform_revenue where p_payers and date between first_day and last_day and credited < abs(amount)
    group by 1
  ), flows as (
    select date_trunc('month', date::timestamp) as began, sum(paid) as revenue, 0 as opex, 0 as liabilities, 0 as cloud,
      0 as gateway, sum(negative) as negative, 0 as unknown
    from payments group by 1
    union all
    select date_trunc('month', counted_on::timestamp), -sum(total), 0, 0, 0, 0, 0, 0
    from public.platform_invoices where counted_on between first_day and last_day
    group by 1
    union all
    select date_trunc('month', date::timestamp), 0,
      sum(amount) filter (where category not in ('liabilities', 'vat', 'cloud', 'gateway')),
      sum(amount) filter (where category in ('liabilities', 'vat')), sum(amount) filter (where category = 'cloud'),
      sum(amount) filter (where category = 'gateway'), 0,
      count(*) filter (where category not in ('opex', 'liabilities', 'vat', 'cloud', 'gateway'))
    from public.platform_expenses where date between first_day and last_day
    group by 1
  ), months as (
    select to_char(began, 'YYYY-MM') as month, sum(revenue) as revenue, coalesce(sum(opex), 0) as opex,
      coalesce(sum(liabilities), 0) as liabilities, coalesce(sum(cloud), 0) as cloud,
      coalesce(sum(gateway), 0) as gateway, coalesce(max(payers), 0) as paying_tenants, sum(negative) as negative_rows,
      sum(unknown) as unknown_rows
    from flows left join payers using (began) group by began
  )
  select coalesce(jsonb_agg(months order by month), '[]') from months);
end $$;

-- Each movement of money in a period: above 0 what came in. `account` is what it was for; VAT is told apart, and owed no more
-- once it was paid. Shares of profit and adjustments move none.
create or replace function app.cash_movements(p_from date, p_to date, p_percent numeric, p_vat_effective text) returns table (
  day date, source text, ref text, description text, account text, net numeric, vat numeric, total numeric,
  created_at timestamptz, id text
)
language sql stable
begin atomic -- without a search_path, so that who only sums doesn't look up numbers
  select date, 'payment', coalesce((
      select number from public.platform_invoices
      where revenue_id = payment.id and kind = 'invoice' and status <> 'void'), reference),
    tenant_email, 'revenue', app.payment_net(amount, invoice_net, date, p_percent, p_vat_effective),
    amount - app.payment_net(amount, invoice_net, date, p_percent, p_vat_effective), amount, created_at, id
  from public.platform_revenue as payment where date between p_from and p_to
  union all
  select counted_on, 'credit_note', number, customer_email, 'revenue', -net, -vat, -total, created_at, id
  from public.platform_invoices where counted_on between p_from and p_to
  union all
  select date, 'expense', ref, concat_ws(' - ', nullif(vendor, ''), nullif(description, '')),
    coalesce(nullif(category, 'vat'), 'vat_out'),
    coalesce(vat_amount, 0) - amount, -coalesce(vat_amount, 0), -amount, created_at, id
  from public.platform_expenses where date between p_from and p_to
  union all
  select entry_date, kind, reference, name, 'partner', amount, 0, amount, ledger.created_at, ledger.id
  from public.platform_partner_ledger as ledger join public.platform_partners as partner on partner.id = partner_id
  where kind in ('withdrawal', 'contribution') and entry_date between p_from and p_to;
end;
