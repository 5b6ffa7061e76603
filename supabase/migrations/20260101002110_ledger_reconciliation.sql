-- Whether the journal holds what the documents say, and posting those that are missing: documents from before the
-- journal, or of a database that was moved here.

-- Documents of a table that should be in the journal and aren't, the oldest first, each with its entries. What lies in a
-- closed period stays out until that is opened.
create function app.unposted(
  p_table text, p_from date default null, p_to date default null, p_limit integer default null, p_pays text[] default null
) returns table (id text, entries app.entry[])
-- The planner believes that a journal is empty which is being filled, and would read all of it for each document.
language plpgsql stable set search_path = '' set enable_nestloop = off set work_mem = '32MB' as $$
declare
  closed_through constant date := (select locked_through from public.period_locks where tenant_id = app.tenant_id());
begin
  return query execute format(
    $query$
      select document.id, entries
      from public.%1$I as document
      cross join lateral (
        select array_agg(entry) as entries, min(day) as first_day
        from app.entry_of(document) as entry where exists (select from unnest(lines) where amount <> 0)
      ) as said
      where document.id = any (array( -- told by their ids alone: the rows of years are long
          select missing.id from public.%1$I as missing
          where tenant_id = $1 and ($5 is null or app.paid_document(missing.id) = any ($5))
            and not exists (
              select from app.posted_documents as posted
              where posted.tenant_id = $1 and posted.id = missing.id and coalesce(source, %1$L) = %1$L)))
        and first_day > coalesce($6, '-infinity')
        and first_day between coalesce($2, '-infinity') and coalesce($3, 'infinity')
      order by first_day, document.created_at limit $4
    $query$, p_table)
  using app.tenant_id(), p_from, p_to, p_limit, p_pays, closed_through;
end $$;

-- Posts what is missing of some tables, and tells how many documents of each. So that no call takes too long it stops
-- after p_limit of them; the page calls again until nothing is left.
create function app.backfill(p_tables text[], p_from date, p_to date, p_limit integer) returns jsonb
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  counts jsonb := '{}';
  name text;
  posted text[];
  payments integer;
begin
  perform app.demand('approve:finance');
  perform pg_advisory_xact_lock(hashtextextended('backfill ' || company, 0));
  -- The journal grows faster here than the planner hears of it, which would have it read whole for each document.
  analyze public.journal_entries, public.journal_lines;
  foreach name in array p_tables loop
    continue when to_regclass('public.' || name) is null or p_limit <= 0;
    select array_agg(app.post_entries(company, name, id, entries)) into posted
    from app.unposted(name, p_from, p_to, p_limit);
    continue when posted is null;
    -- What was paid with them belongs into their entries.
    select count(app.post_entries(company, 'cashbox', id, entries)) into payments
    from app.unposted('cashbox', p_pays => posted);
    counts := counts || jsonb_build_object(name, cardinality(posted) + coalesce((counts -> name)::integer, 0));
    if payments > 0 then
      counts := counts || jsonb_build_object('cashbox', payments + coalesce((counts -> 'cashbox')::integer, 0));
    end if;
    p_limit := p_limit - cardinality(posted);
  end loop;
  return counts;
end $$;

create function public.backfill_auto_journal(
  p_from date default null, p_to date default null, p_limit integer default 2000
) returns jsonb
language sql security definer set search_path = '' as $$
  select app.backfill('{invoices,invoice_notes,purchases,expenses}', p_from, p_to, p_limit)
$$;

create function public.backfill_auto_journal_assets(
  p_from date default null, p_to date default null, p_limit integer default 2000
) returns jsonb
language sql security definer set search_path = '' as $$
  select app.backfill('{fixed_assets,depreciation_runs}', p_from, p_to, p_limit)
$$;

create function public.backfill_auto_journal_extra(
  p_from date default null, p_to date default null, p_limit integer default 2000
) returns jsonb
language sql security definer set search_path = '' as $$
  select app.backfill('{payroll,purchase_returns,cashbox}', p_from, p_to, p_limit)
$$;

-- All other kinds of documents: those of the modules for one trade.
create function public.backfill_auto_journal_sectors(
  p_from date default null, p_to date default null, p_limit integer default 2000
) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  return app.backfill(array(
    select name from app.journalled_tables() as name
    where name <> all ('{invoices,invoice_notes,purchases,expenses,payroll,purchase_returns,cashbox,fixed_assets,
      depreciation_runs}')), p_from, p_to, p_limit);
end $$;

-- How many documents wait to be posted, so that the page can tell how far it is.
create function public.unposted_documents() returns integer
language plpgsql security definer set search_path = '' as $$
declare
  name text;
  missing integer := 0;
begin
  perform app.demand('view:journal', 'approve:finance');
  for name in select * from app.journalled_tables() loop
    missing := missing + (select count(*) from app.unposted(name));
  end loop;
  return missing;
end $$;

create function app.journalled_tables() returns setof text
language sql stable set search_path = '' as $$
  select relname::text from pg_trigger join pg_class on pg_class.oid = tgrelid where tgname = 'journal' order by relname
$$;

-- Documents against the journal ---------------------------------------------------------------------------------------
-- The documents are summed from their own figures and not from what they say of their entries, so that a wrong entry
-- shows as well as a missing one.

-- What documents come to, the tables that hold them, and the account on which they are posted: 1 as debits, -1 as credits.
create type app.documents_total as (check_key text, amount numeric, tables text[], account text, side integer);

create function app.compare(p_days daterange, variadic p_totals app.documents_total[])
returns table (check_key text, operational numeric, ledger numeric, diff numeric)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set enable_seqscan = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  return query
  select total.check_key, coalesce(amount, 0), posted.ledger, coalesce(amount, 0) - posted.ledger
  from unnest(p_totals) as total
  cross join lateral (
    select side * coalesce(sum(debit) - sum(credit), 0) as ledger from public.journal_lines as line
    where tenant_id = company and line.account = total.account and entry_source = any (tables) and entry_date <@ p_days
  ) as posted;
end $$;

-- What was sold, bought, spent and earned by employees in a period.
create function app.trade_totals(p_days daterange) returns app.documents_total[]
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  sales numeric;
  purchased numeric;
  returned numeric;
  spent numeric;
  wages numeric;
begin
  select sum(amount) into sales
  from (
    select sum(coalesce(total_functional, total) - coalesce(vat_total_functional, vat_total, 0))
    from public.invoices
    where tenant_id = company and date <@ p_days and coalesce(accounts ->> 'revenue', '4000') = '4000'
    union all
    select sum(
      case type when 'credit' then -1 else 1 end
        * (coalesce(total_functional, total) - coalesce(vat_total_functional, vat_total, 0)))
    from public.invoice_notes as note
    where tenant_id = company and date <@ p_days and not exists (
      select from public.invoices
      where id = note.invoice_id and tenant_id = company and accounts ->> 'revenue' <> '4000')
  ) as documents (amount);
  select sum(
    round(coalesce(total_functional, total), 2) - round(coalesce(vat_total_functional, vat_total), 2)
      + round(freight_cost, 2)) into purchased
  from public.purchases
  where tenant_id = company and date <@ p_days and app.bill_counts(status);
  if to_regclass('public.purchase_returns') is not null then
    select sum(round(total, 2)) into returned
    from public.purchase_returns where tenant_id = company and date <@ p_days and app.return_counts(status);
  end if;
  select sum(amount) into spent
  from public.expenses
  where tenant_id = company and date <@ p_days and method is distinct from 'non_cash'
    and coalesce(accounts ->> 'cost', '5000') = '5000';
  select sum(total + advances) into wages from public.payroll where tenant_id = company and app.month_end(month) <@ p_days;
  return array[
    ('sales_net', sales, '{invoices,invoice_notes}', '4000', -1),
    ('purchases_net', purchased, '{purchases}', '5200', 1),
    ('expenses', spent, '{expenses}', '5000', 1),
    ('payroll', wages, '{payroll}', '5300', 1),
    ('purchase_returns', returned, '{purchase_returns}', '5200', -1)
  ]::app.documents_total[];
end $$;

create function public.ledger_reconciliation(p_from date default null, p_to date default null)
returns table (check_key text, operational numeric, ledger numeric, diff numeric)
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  days constant daterange := daterange(p_from, p_to, '[]');
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
  return query
  select * from app.compare(days, variadic app.trade_totals(days))
  union all
  select 'balanced', coalesce(sum(debit), 0), coalesce(sum(credit), 0), coalesce(sum(debit) - sum(credit), 0)
  from app.account_totals(app.tenant_id(), p_from, p_to);
end $$;

-- What employees were advanced in a period, less what pay recovered, what their settlements did, and what they gave back.
create function app.staff_advances(p_tenant uuid, p_days daterange) returns numeric
language sql stable set search_path = '' as $$
  select coalesce(sum(amount), 0)
  from (
    select date, -amount from public.cashbox
    where tenant_id = p_tenant and starts_with(description, app.cashbook_prefixes() ->> 'advance')
    union all
    select app.month_end(month), -advances from public.payroll where tenant_id = p_tenant
    union all
    select date, -amount from public.expenses where tenant_id = p_tenant and accounts ->> 'payer' = '1060'
    union all
    select date, -advances from public.cashbox where tenant_id = p_tenant and advances is not null
  ) as moved (date, amount)
  where date <@ p_days
$$;
-- They are few in a cash book of years.
create index on public.cashbox (tenant_id) where starts_with(description, app.cashbook_prefixes() ->> 'advance');
create index on public.expenses (tenant_id) where accounts ->> 'payer' = '1060';
create index on public.expenses (tenant_id) where non_cash and method = 'cash';
create index on public.cashbox (tenant_id) where advances is not null;

-- What was bought and lost of assets, and what employees hold of the company's money.
create function app.asset_totals(p_days daterange) returns app.documents_total[]
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  owned numeric;
  depreciated numeric;
  gone numeric; -- what had been depreciated of assets that the company has no more
  in_custody numeric;
begin
  select sum(round(amount, 2)) into depreciated
  from public.depreciation_runs where tenant_id = company and app.month_end(period) <@ p_days;
  select coalesce(sum(side * cost), 0) into owned
  from public.fixed_assets as asset cross join lateral app.acquisitions(asset) where tenant_id = company and day <@ p_days;
  select coalesce(sum(side * sold.depreciated), 0), owned - coalesce(sum(side * cost), 0) into gone, owned
  from public.fixed_assets as asset cross join lateral app.disposals(asset) as sold where tenant_id = company and day <@ p_days;
  select gone + coalesce(sum(app.own_depreciation(asset)), 0) into gone
  from public.fixed_assets as asset where tenant_id = company and status = 'cancelled' and disposed_at <@ p_days;
  select sum(amount) into in_custody
  from (
    select issued_date, issued_amount from public.petty_cash_custodies where tenant_id = company
    union all
    select date, -amount - coalesce(settled, 0) from public.expenses as expense
    where tenant_id = company and non_cash and method = 'cash' and app.payer_of(expense) = '1050'
    union all
    select date, -amount
    from public.cashbox as movement join public.petty_cash_custodies as custody on custody.id = ref
    where movement.tenant_id = company and custody.tenant_id = company and movement.id <> cashbox_issue_id
  ) as moved (date, amount)
  where date <@ p_days;
  return array[
    ('fixed_assets', owned, '{fixed_assets}', '1500', 1),
    (
      'accumulated_depreciation', coalesce(depreciated, 0) - coalesce(gone, 0), '{fixed_assets,depreciation_runs}',
      '1590', -1),
    ('depreciation_expense', depreciated, '{depreciation_runs}', '5100', 1),
    ('petty_custody', in_custody, '{cashbox,expenses}', '1050', 1),
    ('staff_advances', app.staff_advances(company, p_days), '{cashbox,payroll,expenses}', '1060', 1)
  ]::app.documents_total[];
end $$;

create function public.ledger_assets_reconciliation(p_from date default null, p_to date default null)
returns table (check_key text, operational numeric, ledger numeric, diff numeric)
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  days constant daterange := daterange(p_from, p_to, '[]');
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
  return query select * from app.compare(days, variadic app.asset_totals(days));
end $$;

-- What moved cash and bank in a period, by the accounts on which they are posted.
create function app.cash_totals(p_days daterange) returns table (check_key text, account text, amount numeric)
language sql stable set search_path = '' set jit = off as $$
  select key, code, coalesce(sum, 0)
  from (values ('cash_book', 'cash', '1000'), ('bank_book', 'bank', '1010')) as checks (key, kind, code)
  left join (
    select method, sum(amount) from public.cashbox
    where tenant_id = (select app.tenant_id()) and method in ('cash', 'bank') and date <@ p_days group by method
  ) as moved on method = kind
$$;

create function public.ledger_cash_reconciliation(p_from date default null, p_to date default null)
returns table (check_key text, operational numeric, ledger numeric, diff numeric)
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  days constant daterange := daterange(p_from, p_to, '[]');
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
  return query
  select book.check_key, amount, coalesce(posted, 0), amount - coalesce(posted, 0)
  from app.cash_totals(days) as book
  left join (
    select account, sum(debit - credit) as posted from public.journal_lines
    where tenant_id = (select app.tenant_id()) and account in ('1000', '1010') and entry_date <@ days group by account
  ) as journal using (account);
end $$;

-- The modules for one trade add what their documents come to.
create function public.ledger_sectors_reconciliation(p_from date default null, p_to date default null)
returns table (check_key text, operational numeric, ledger numeric, diff numeric)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
end $$;
