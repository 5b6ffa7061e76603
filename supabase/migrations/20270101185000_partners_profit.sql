-- How much the stock of a day is worth more than in the books, and the profit until then too high or low by that. Of a company
-- that kept none by then it is 0.
create function app.unvalued_stock(p_tenant uuid, p_day date) returns numeric
language plpgsql stable set search_path = '' as $$
begin
  if not exists (
    select from app.stock_changes
    where tenant_id = p_tenant and app.riyadh_day(created_at) <= p_day and item_id not like 'demo-%')
  then
    return 0;
  end if;
  return app.purchased_stock(p_tenant, p_day) - (
    select coalesce(sum(debit - credit), 0) from public.journal_lines
    where tenant_id = p_tenant and account = '1200' and entry_date <= p_day);
end $$;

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
      'unvalued_stock', app.unvalued_stock(company, last_day));
  end if;
  return preview || jsonb_build_object('ready',
    preview @> '{"year_ended": true, "previous_year_open": false, "already_closed": false, "reconciliation_diffs": 0}'
      and preview -> 'rows' <> '[]');
end $$;

-- The same for whoever shares out the profit until a day, or until today.
create function public.stk_unvalued_stock(p_day date) returns numeric
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform app.demand('view:stakeholders');
  return app.unvalued_stock(app.tenant_id(), least(p_day, app.riyadh_day()));
end $$;

-- The profit that the books said when somebody had entered the difference in a later period.
alter table public.stk_periods add column balanced_profit numeric;
select app.cover_columns('stk_periods');

-- The closed periods whose profit by the books leaves something else to share by now than was shared out. Nothing of a loss is.
create or replace function public.stk_changed_periods() returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:stakeholders');
  return (
    select coalesce(
      jsonb_agg(jsonb_build_object('id', id, 'profit', booked, 'difference', difference) order by date_from), '[]')
    from public.stk_periods
    cross join lateral (select round(app.booked_profit(company, date_from, date_to), 2) as booked) as books
    cross join lateral (
      select greatest(0, booked + adjustment)
        - greatest(0, coalesce(balanced_profit, round(revenue, 2) - round(expenses, 2)) + adjustment) as difference
    ) as shares
    where tenant_id = company and status = 'closed' and source = 'books' and difference <> 0);
end $$;

-- Notes that a later period takes in what the books have learned of a closed one, as far as whoever says so has read it.
create function public.stk_balance_period(p_id text, p_profit numeric) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if not app.manages_stakeholders() then
    perform app.refuse();
  end if;
  update public.stk_periods set balanced_profit = p_profit
  where id = p_id and tenant_id = app.tenant_id() and status = 'closed' and source = 'books'
    and p_profit = round(app.booked_profit(tenant_id, date_from, date_to), 2);
end $$;

-- What a withdrawal on a day is measured by: what somebody drew in that year, what he earned in it or had left of the shares of
-- earlier ones, how much of that he may draw by the company's rules, and what is owed to him. Profit that no period shared out
-- yet counts by his percentage, as far as it was earned between his joining and his leaving.
create or replace function public.stk_withdrawal_basis(p_party text, p_date date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  first_day constant date := date_trunc('year', p_date);
  last_day constant date := first_day + interval '1 year' - interval '1 day';
  percentage constant numeric := app.profit_share(company, p_party, p_date);
  tolerance constant numeric := (select alert_tolerance_pct from public.stk_settings where tenant_id = company);
  joined date;
  left_on date;
  unshared numeric := 0;
  kept numeric;
begin
  perform app.demand('view:stakeholders');
  select greatest(first_day, joined_on), least(p_date, exit_on) into joined, left_on
  from public.stk_parties where id = p_party and tenant_id = company;
  if percentage > 0 and joined <= left_on then
    -- Closed periods are shared out, but for what the books have learned of them since. The adjustment of a later one takes that
    -- in: what is left of another year, or of the time before he joined, only makes up for such an adjustment.
    select greatest(0, app.booked_profit(company, joined, left_on) - in_periods + least(own + earlier, greatest(0, own)))
    into unshared
    from (
      select
        coalesce(sum(app.booked_profit(company, greatest(date_from, joined), least(date_to, left_on)))
          filter (where date_to >= joined), 0) as in_periods,
        coalesce(sum(greatest(0, booked) - greatest(0, known + adjustment))
          filter (where date_from >= joined and date_to <= left_on), 0) as own,
        coalesce(sum(greatest(0, case source when 'books' then booked else known end) - greatest(0, known + least(0, adjustment)))
          filter (where date_from < joined), 0) as earlier
      from public.stk_periods
      cross join lateral app.booked_profit(company, date_from, date_to) as booked
      cross join lateral (select round(revenue, 2) - round(expenses, 2) as known) as shared
      where tenant_id = company and status = 'closed' and date_from <= left_on
    ) as closed;
  end if;
  -- What he drew ahead of a share is taken from that, and from no other year's. What he drew of these since isn't left, either.
  with years as (
    select extract(year from entry_date) as year, sum(case direction when 'credit' then amount else -amount end) as rest
    from public.stk_ledger as movement
    where tenant_id = company and party_id = p_party and not app.is_undone(movement)
      and (kind = 'profit_share' and status = 'posted' or kind = 'withdrawal' and status <> 'rejected')
    group by 1
  )
  select greatest(0, (
      select max(rest)
      from (select sum(rest) over (order by year desc) as rest from years where year < extract(year from p_date)) as since))
    + least(0, (select sum(rest) from years where year > extract(year from p_date)))
  into kept;
  return (
    select jsonb_build_object(
      'drawn', drawn, 'earned', earned, 'allowed', round(earned * (1 + coalesce(tolerance, 0) / 100), 2),
      'balance', balance)
    from (
      select greatest(0, sum(-signed) filter (where this_year and kind = 'withdrawal')) as drawn,
        coalesce(sum(signed) filter (where this_year and kind = 'profit_share' and status = 'posted'), 0)
          + round(unshared * coalesce(percentage, 0) / 100, 2) + kept as earned,
        coalesce(sum(signed), 0) as balance
      from public.stk_ledger as movement
      cross join lateral (
        select entry_date between first_day and last_day and not app.is_undone(movement) as this_year,
          case direction when 'credit' then amount else -amount end as signed
      ) as sides
      where tenant_id = company and party_id = p_party and status <> 'rejected'
    ) as account);
end $$;

-- The books take money of partners on accounts of the chart alone. Whoever changes another rule isn't held up by one that has
-- left it since.
create function app.check_equity_account() returns trigger
language plpgsql set search_path = '' as $$
begin
  if (tg_op = 'INSERT' or new.equity_account <> old.equity_account) and not app.is_account(new.equity_account) then
    raise exception 'stk_no_account: الحساب % ليس في دليل الحسابات', new.equity_account;
  end if;
  return new;
end $$;
create trigger equity_account before insert or update of equity_account on public.stk_settings
  for each row when (current_user = 'authenticated') execute function app.check_equity_account();
