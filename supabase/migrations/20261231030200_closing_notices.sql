-- The months of a year in which people worked for wages that the books don't know, by a payroll, a payment or an entry.
create function app.months_without_pay(p_tenant uuid, p_year integer) returns setof text
language sql stable set search_path = '' as $$
  select missing
  from generate_series(0, 11) as passed
  cross join lateral to_char(make_date(p_year, 1, 1) + make_interval(months => passed), 'YYYY-MM') as missing
  cross join lateral app.month_end(missing) as last_day
  where last_day < app.riyadh_day()
    and last_day >= (select app.riyadh_day(min(created_at)) from public.settings where tenant_id = p_tenant)
    and exists (
      select from app.employees
      where tenant_id = p_tenant and active and salary > 0 and id not like 'demo-%'
        and coalesce(hire_date, app.riyadh_day(created_at)) <= last_day)
    and not exists (select from app.known_pay where tenant_id = p_tenant and month = missing)
    and not exists (select from app.paid_wages where tenant_id = p_tenant and strpos(pays, missing) > 0)
    and not exists (
      select from public.journal_lines
      where tenant_id = p_tenant and account = '5300' and entry_date between date_trunc('month', last_day) and last_day)
  order by missing
$$;

-- What closing a year would post: what it earned (above 0) and spent on each account. It needs the year before to be closed,
-- and books that say what the documents do. The profit is wrong by depreciation and wages that aren't posted yet, and by what
-- the stock is worth more or less than in the books.
create or replace function public.year_close_preview(p_year integer) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  first_day constant date := make_date(p_year, 1, 1);
  last_day constant date := make_date(p_year, 12, 31);
  days constant daterange := daterange(null, last_day, '[]');
  preview jsonb;
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
  with posted as materialized (
    select *, false as of_year from app.account_totals(company, null, first_day - 1)
    union all
    select *, true from app.account_totals(company, first_day, last_day)
  ),
  -- The kind is asked for once for each account, not for each line.
  results as materialized (
    select account, of_year, credit - debit as net
    from posted where credit <> debit and app.account_kind(account) in ('revenue', 'expense')
  ),
  differences as (
    select diff from app.compare(days, variadic app.trade_totals(days) || app.asset_totals(days))
    union all
    select diff from public.ledger_sectors_reconciliation(null, last_day)
    union all
    select sum(debit - credit) from posted
    union all
    select amount - coalesce((select sum(debit - credit) from posted where posted.account = book.account), 0)
    from app.cash_totals(days) as book
  )
  select jsonb_build_object(
    'year_ended', app.riyadh_day() > last_day,
    'previous_year_open', exists (select from results where not of_year),
    'already_closed', exists (
      select from public.year_closings where tenant_id = company and year = p_year and status = 'closed'),
    'reconciliation_diffs', (select count(*) from differences where abs(diff) >= 0.005),
    'unposted_depreciation', (
      select coalesce(sum(amount), 0) from public.fixed_assets as asset cross join lateral app.open_months(asset, last_day)
      where tenant_id = company and period >= to_char(first_day, 'YYYY-MM')),
    'rows', coalesce(jsonb_agg(jsonb_build_object('account', account, 'net', net) order by account), '[]'),
    'net_profit', coalesce(sum(net), 0))
  into preview
  from results where of_year;
  if not (preview -> 'already_closed')::boolean then
    preview := preview || jsonb_build_object(
      'months_without_pay', array(select app.months_without_pay(company, p_year)),
      'unvalued_stock', case
        when exists ( -- the stock was kept by then
          select from app.stock_changes
          where tenant_id = company and app.riyadh_day(created_at) <= last_day and item_id not like 'demo-%')
        then app.purchased_stock(company, last_day) - (
          select coalesce(sum(debit - credit), 0) from public.journal_lines
          where tenant_id = company and account = '1200' and entry_date <= last_day)
        else 0 end);
  end if;
  return preview || jsonb_build_object('ready',
    preview @> '{"year_ended": true, "previous_year_open": false, "already_closed": false, "reconciliation_diffs": 0}'
      and preview -> 'rows' <> '[]');
end $$;
