-- Closing a calendar year: what was earned and spent goes to the retained earnings (3100), and the books are locked.

-- Closings of years; written only by procedures.
create table public.year_closings (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  year integer not null,
  status text not null check (status in ('closed', 'reopened')),
  net_profit numeric,
  closed_at timestamptz default now(),
  note text,
  reopen_reason text,
  locked_through date, -- how far the books were closed when it was re-opened
  entry_id text -- the closing entry
);
select app.tenant_table('year_closings',
  writers => '{procedures}', readers => '{view:journal,view:reports,view:stakeholders,approve:finance}');
create unique index on public.year_closings (tenant_id, year) where status = 'closed';

-- What closing a year would post: what it earned (above 0) and spent on each account. It needs the year before to be closed,
-- and books that say what the documents do. By depreciation that isn't posted yet the profit is too high.
create function public.year_close_preview(p_year integer) returns jsonb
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
  return preview || jsonb_build_object('ready',
    preview @> '{"year_ended": true, "previous_year_open": false, "already_closed": false, "reconciliation_diffs": 0}'
      and preview -> 'rows' <> '[]');
end $$;

-- A closed year opens by year_close_reverse alone, which takes its entry back, and not by the lock.
create function app.keep_closed_years() returns trigger
language plpgsql set search_path = '' as $$
declare
  closed constant integer := (
    select max(year) from public.year_closings where tenant_id = old.tenant_id and status = 'closed');
begin
  if closed is not null and (tg_op = 'UPDATE' and new.locked_through >= make_date(closed, 12, 31)) is not true then
    raise exception 'year_closed: سنة % مقفلة، وتُفتح من إقفال نهاية السنة', closed;
  end if;
  return coalesce(new, old);
end $$;
create trigger closed_years before update or delete on public.period_locks
  for each row when (current_user = 'authenticated') execute function app.keep_closed_years();

-- Sets through which day the books are closed.
create function app.lock_books(p_through date) returns void
language sql set search_path = '' as $$
  insert into public.period_locks (locked_through) values (p_through)
  on conflict (tenant_id) do update set locked_through = excluded.locked_through
$$;

create function public.year_close_post(p_year integer, p_note text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  last_day constant date := make_date(p_year, 12, 31);
  closing constant text := 'je-' || gen_random_uuid();
  locked date;
  preview jsonb;
  profit numeric;
begin
  if not app.may('admin') then
    raise exception 'admin_only';
  end if;
  perform app.take_books(company); -- nothing is posted into the year from here on
  preview := public.year_close_preview(p_year);
  if (preview -> 'already_closed')::boolean then
    raise exception 'already_closed';
  elsif not (preview -> 'year_ended')::boolean then
    raise exception 'year_not_ended';
  elsif (preview -> 'previous_year_open')::boolean then
    raise exception 'previous_year_not_closed';
  elsif (preview -> 'reconciliation_diffs')::integer > 0 then
    raise exception 'reconciliation_diff';
  elsif preview -> 'rows' = '[]' then
    raise exception 'nothing_to_close';
  end if;
  profit := preview -> 'net_profit';

  -- The months of the year can have been closed one by one. The last entry still belongs into them.
  select locked_through into locked from public.period_locks where tenant_id = company;
  if locked >= last_day then
    perform app.lock_books(last_day - 1);
  end if;
  perform app.write_entry(closing, last_day, 'إقفال السنة المالية ' || p_year, 'year_closing', (
    select jsonb_agg(jsonb_build_object('account', account, 'debit', greatest(net, 0), 'credit', greatest(-net, 0)))
    from (
      select account, net from jsonb_to_recordset(preview -> 'rows') as row (account text, net numeric)
      union all select '3100', -profit where profit <> 0
    ) as lines));
  insert into public.year_closings (year, status, net_profit, note, entry_id)
  values (p_year, 'closed', profit, nullif(trim(p_note), ''), closing);
  -- Later months that were closed before the year was re-opened are closed again.
  perform app.lock_books(greatest(locked, last_day, (
    select locked_through from public.year_closings
    where tenant_id = company and year = p_year and status = 'reopened' order by created_at desc limit 1)));
end $$;

-- Takes a closing back and opens the books up to the end of the year that was closed before.
create function public.year_close_reverse(p_year integer, p_reason text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  closing public.year_closings;
begin
  if not app.may('admin') then
    raise exception 'admin_only';
  elsif length(trim(coalesce(p_reason, ''))) < 3 then
    raise exception 'reason_required';
  end if;
  perform app.take_books(company);
  if exists (select from public.year_closings where tenant_id = company and status = 'closed' and year > p_year) then
    raise exception 'later_year_closed';
  end if;
  update public.year_closings
  set status = 'reopened', reopen_reason = trim(p_reason),
      locked_through = (select lock.locked_through from public.period_locks as lock where lock.tenant_id = company)
  where tenant_id = company and year = p_year and status = 'closed' returning * into closing;
  if closing.id is null then
    raise exception 'not_closed';
  end if;
  perform app.lock_books((
    select make_date(max(year), 12, 31) from public.year_closings where tenant_id = company and status = 'closed'));
  perform app.take_back(
    closing.entry_id, 'je-' || gen_random_uuid(), make_date(p_year, 12, 31), 'إلغاء إقفال السنة المالية ' || p_year);
end $$;
