-- The journal keeps itself. For each kind of document a function app.entry_of() says what it comes to in the books, and
-- app.journalled() attaches its table: the entry is posted in the transaction that stores the document, or none of both
-- is stored.
--
-- Documents say what is owed: by customers on 1100, to suppliers, staff and others on 2000. The cash book alone says what
-- was paid, so that 1000 and 1010 are its cash and its bank to the halala, whatever else happens. A payment that is stored
-- together with its document takes its place in the document's entry.

-- An account, what it is debited with (credited: below 0), and the cost centre.
create type app.entry_line as (account text, amount numeric, cost_center_id text);
-- The lines of an entry come to nothing. One whose amount is 0 is left out.
create type app.entry as (day date, memo text, lines app.entry_line[]);

-- What each kind of document comes to -------------------------------------------------------------------------------

-- Something sold, or taken back where the amounts are below 0. What online stores sell has accounts of its own.
create function app.sale(
  p_day date, p_kind text, p_number text, p_customer text, p_total numeric, p_vat numeric, p_cost_center text default null,
  p_accounts jsonb default null
) returns app.entry
language plpgsql immutable set search_path = '' as $$
begin
  return (
    p_day, concat(app.cashbook_prefixes() ->> p_kind, p_number, ' — ', p_customer),
    array[
      (coalesce(p_accounts ->> 'buyer', '1100'), p_total, null),
      (coalesce(p_accounts ->> 'revenue', '4000'), p_vat - p_total, p_cost_center),
      (coalesce(p_accounts ->> 'vat', '2100'), -p_vat, null)
    ]::app.entry_line[]);
end $$;

create function app.entry_of(invoice public.invoices) returns setof app.entry
language plpgsql stable set search_path = '' as $$
begin
  return next app.sale(
    invoice.date, 'invoice', invoice.number, invoice.customer_name, coalesce(invoice.total_functional, invoice.total),
    coalesce(invoice.vat_total_functional, invoice.vat_total, 0), invoice.cost_center_id, invoice.accounts);
end $$;

create function app.entry_of(note public.invoice_notes) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  side constant integer := case note.type when 'credit' then -1 else 1 end;
  sold record;
begin
  select cost_center_id, accounts into sold
  from public.invoices where id = note.invoice_id and tenant_id = note.tenant_id;
  return next app.sale(
    note.date, note.type || '_note', note.number, note.customer_name,
    side * coalesce(note.total_functional, note.total),
    side * coalesce(note.vat_total_functional, note.vat_total, 0), sold.cost_center_id,
    case note.payment_method when 'credit' then sold.accounts - 'buyer' else sold.accounts end);
end $$;

-- Freight is owed like the goods; on a cash bill its own row of the cash book pays it.
create function app.entry_of(bill public.purchases) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  total constant numeric := round(coalesce(bill.total_functional, bill.total), 2);
  vat constant numeric := round(coalesce(bill.vat_total_functional, bill.vat_total), 2);
  freight constant numeric := round(bill.freight_cost, 2);
begin
  if app.bill_counts(bill.status) then
    return next (
      bill.date, concat(app.cashbook_prefixes() ->> 'purchase', bill.number, ' — ', bill.supplier_name),
      array[
        ('5200', total - vat + freight, null), ('2100', vat, null), ('2000', -total - freight, null)
      ]::app.entry_line[]);
  end if;
end $$;

-- The account that pays an expense: 2000, where it is owed until the cash book pays it, or the custody that it was spent from,
-- unless its module names another.
create function app.payer_of(expense public.expenses) returns text
language sql immutable
return coalesce(
  expense.accounts ->> 'payer', case when expense.non_cash and expense.method = 'cash' then '1050' else '2000' end);

-- Depreciation is posted by its run. A debt that stands where the expense is owed is settled by the payment alone.
create function app.entry_of(expense public.expenses) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  total constant numeric := round(expense.amount + coalesce(expense.vat_amount, 0), 2);
  vat constant numeric := round(coalesce(expense.vat_amount, 0), 2);
  payer constant text := app.payer_of(expense);
  debt constant text := coalesce(expense.accounts ->> 'settled', '2000');
  settled constant numeric := case when debt <> payer then round(coalesce(expense.settled, 0), 2) else 0 end;
begin
  if expense.method is distinct from 'non_cash' then
    return next (
      expense.date, app.cashbook_prefixes() ->> 'expense' || expense.description,
      array[
        (coalesce(expense.accounts ->> 'cost', '5000'), total - vat, expense.cost_center_id),
        (coalesce(expense.accounts ->> 'vat', '2100'), vat, null),
        (debt, settled, null),
        (payer, -total - settled, null)
      ]::app.entry_line[]);
  end if;
end $$;

-- What an employee cost in a run. What was kept of his pay for an advance, he had before.
create function app.wages(p_line jsonb) returns numeric
language sql immutable
return app.figure(p_line ->> 'net') + app.figure(p_line ->> 'gosi_employee') + app.figure(p_line ->> 'gosi_employer')
  + app.figure(p_line ->> 'advance_deduction');

-- The wages of a month are owed from its last day on, each to the cost centre of whoever earned them. Advances that the
-- run recovered are owed by the employees no more.
create function app.entry_of(run public.payroll) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  shares constant app.entry_line[] := array(
    select ('5300', round(sum(app.wages(line)), 2), line ->> 'cost_center_id')
    from jsonb_array_elements(run.details) as line
    where line ->> 'cost_center_id' <> '' group by line ->> 'cost_center_id' order by line ->> 'cost_center_id');
  total constant numeric := round(run.total, 2);
  recovered constant numeric := round(run.advances, 2);
begin
  return next (
    app.month_end(run.month), 'رواتب ' || run.month,
    shares || array[
      ('5300', total + recovered - (select coalesce(sum(amount), 0) from unnest(shares)), null), ('2000', -total, null),
      ('1060', -recovered, null)
    ]::app.entry_line[]);
end $$;

create function app.month_end(p_month text) returns date
language sql immutable set search_path = '' as $$
  select ((p_month || '-01')::date + interval '1 month' - interval '1 day')::date
$$;

-- What our own books posted of an asset's depreciation, beside what the opening balances hold.
create function app.own_depreciation(asset public.fixed_assets) returns numeric
language plpgsql stable set search_path = '' as $$
begin
  return (
    select coalesce(sum(round(amount, 2)), 0)
    from public.depreciation_runs
    where tenant_id = asset.tenant_id and asset_id = asset.id and (app.month_end(period) <= asset.opened_on) is not true);
end $$;

-- What an asset lost so far: by its runs and, where the books began with it, in the months before.
create function app.depreciated(asset public.fixed_assets) returns numeric
language plpgsql stable set search_path = '' as $$
begin
  return app.own_depreciation(asset) + (
    select coalesce(sum(app.depreciation(asset, to_char(month, 'YYYY-MM'))), 0)
    from generate_series(
      date_trunc('month', asset.acquisition_date::timestamp), asset.opened_on + 1 - interval '1 month', interval '1 month'
    ) as month);
end $$;

-- When an asset was bought (1), and when that was taken back because it was a mistake (-1). The opening balances hold others.
create function app.acquisitions(asset public.fixed_assets) returns table (side integer, day date)
language sql stable set search_path = '' as $$
  select 1, asset.acquisition_date where asset.opened_on is null
  union all
  select -1, asset.disposed_at where asset.opened_on is null and asset.status = 'cancelled'
$$;

-- When an asset left the company (1), and when it came back because that was a mistake (-1), each with what it was sold for
-- and what it had lost by then.
create function app.disposals(asset public.fixed_assets)
returns table (side integer, day date, price numeric, vat numeric, depreciated numeric)
language plpgsql stable set search_path = '' as $$
begin
  if asset.status = 'disposed' and asset.disposed_at is not null then
    return query select 1, asset.disposed_at, round(coalesce(asset.disposal_amount, 0), 2), round(asset.disposal_vat, 2),
      app.depreciated(asset);
  end if;
  return query
    select booked.side, booked.day, sale.price, sale.vat, sale.depreciated
    from jsonb_to_recordset(asset.unsold) as sale (
      sold_on date, taken_back_on date, price numeric, vat numeric, depreciated numeric)
    cross join lateral (values (1, sold_on), (-1, taken_back_on)) as booked (side, day);
end $$;

-- What an asset cost is owed until it is paid, and what it is sold for until it is received: the cash book has both at the
-- same moment. Assets from before the books are the owner's, like all that the opening balances hold. Those hold what had
-- been bought until then, so that what our own cash book paid for it is the owner's too. Once an asset has gone, 5100 takes
-- what was depreciated too little or too much.
create function app.entry_of(asset public.fixed_assets) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  cost constant numeric := round(asset.cost, 2);
  vat constant numeric := round(asset.vat_amount, 2);
  lost numeric;
  bought constant app.entry_line[] := case
    when asset.opened_on is null then array[
      ('1500', cost, null), ('2100', vat, null),
      (case when asset.payment_method <> 'before' then '2000' else '3000' end, -cost - vat, null)
    ]::app.entry_line[]
    when asset.payment_method in ('cash', 'bank') then
      array[('3000', cost + vat, null), ('2000', -cost - vat, null)]::app.entry_line[]
    end;
  sold record;
begin
  if bought is not null then
    return next (asset.acquisition_date, 'أصل ثابت: ' || asset.name, bought);
  end if;
  if asset.status = 'cancelled' then
    lost := app.own_depreciation(asset);
    return next (
      asset.disposed_at, 'إلغاء أصل ثابت: ' || asset.name,
      array(select (account, -amount, cost_center_id)::app.entry_line from unnest(bought))
        || array[('1590', lost, null), ('5100', -lost, asset.cost_center_id)]::app.entry_line[]);
  end if;
  for sold in select * from app.disposals(asset) loop
    return next (
      sold.day, case sold.side when 1 then '' else 'إلغاء ' end || 'استبعاد أصل ثابت: ' || asset.name,
      array[
        ('2000', sold.side * (sold.price + sold.vat), null), ('2100', -sold.side * sold.vat, null),
        ('1590', sold.side * sold.depreciated, null),
        ('5100', sold.side * (cost - sold.depreciated - sold.price), asset.cost_center_id), ('1500', -sold.side * cost, null)
      ]::app.entry_line[]);
  end loop;
end $$;

create function app.entry_of(run public.depreciation_runs) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  amount constant numeric := round(run.amount, 2);
  asset public.fixed_assets;
begin
  select * into asset from public.fixed_assets where id = run.asset_id and tenant_id = run.tenant_id;
  return next (
    app.month_end(run.period), concat('إهلاك ', run.period, ': ', asset.name),
    array[('5100', amount, asset.cost_center_id), ('1590', -amount, null)]::app.entry_line[]);
end $$;

-- The freight of a credit bill stands in the cash book without having moved any money.
create function app.entry_of(movement public.cashbox) returns setof app.entry
language plpgsql stable set search_path = '' as $$
begin
  if movement.method in ('cash', 'bank') then
    return next (
      movement.date, movement.description,
      array[
        (case movement.method when 'cash' then '1000' else '1010' end, movement.amount, null),
        (app.counterpart(movement),
          coalesce(movement.difference, 0) + coalesce(movement.advances, 0) - movement.amount, null)
      ]::app.entry_line[] || case when movement.advances <> 0 then array[
        ('1060', -movement.advances, null)
      ]::app.entry_line[] end || case when movement.difference <> 0 then array[
        -- What is taken back leaves the account that it went to.
        (case when (movement.difference > 0) = (movement.id not like '%/void') then '4000' else '5000' end,
          -movement.difference, null)
      ]::app.entry_line[] end);
  end if;
end $$;

-- Who held the money of an online order that reached the bank, or left it. Replaced in …_store_orders.sql.
create function app.held_on(movement public.cashbox) returns text
language sql immutable
return null;

-- What a row of the cash book settles: told by its document and whom it concerns, or, where it names neither, by the words
-- that its description begins with. Money that nobody explained is the owner's, who brought it or took it: that way the two
-- rows of a transfer come to nothing, and an opening balance is right. Forms ask what it was, and name the account.
create function app.counterpart(movement public.cashbox) returns text
language plpgsql stable set search_path = '' as $$
declare
  document constant text := movement.document_kind;
  party constant text := movement.party_kind;
  words constant text := (
    select key from jsonb_each_text(app.cashbook_prefixes())
    where document is null and party is null and starts_with(movement.description, value) limit 1);
begin
  return case
    when movement.account is not null then movement.account
    when document in ('ecom_order_payments', 'ecom_refunds', 'ecom_settlements') then app.held_on(movement)
    when document = 'petty_cash_custodies' or words like 'custody\_%' then '1050'
    when document in ('hr_requests', 'requests') or words = 'advance' then '1060' -- until pay recovers it
    when party = 'customer' or words in ('invoice', 'credit_note', 'debit_note', 'collection') then '1100'
    when party in ('supplier', 'employee') or document in ('expenses', 'fixed_assets')
      or words in ('purchase', 'freight', 'expense', 'supplier_payment') then '2000'
    -- What was spent by a voucher is an expense, whoever got it.
    when document = 'cash_vouchers' and exists (
      select from public.cash_vouchers
      where id = movement.document_id and tenant_id = movement.tenant_id and category <> '') then '2000'
    else '3000'
  end;
end $$;

-- Posting ------------------------------------------------------------------------------------------------------------

-- Which documents stand in the journal. Payments that took their place in another entry are known by their ids alone.
create view app.posted_documents with (security_invoker = true) as
select tenant_id, source, source_id as id from public.journal_entries where source_id is not null
union all
select tenant_id, null, payment_id from public.journal_lines where payment_id is not null;

create function app.is_posted(p_tenant uuid, p_source text, p_id text) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return exists (
    select from app.posted_documents where tenant_id = p_tenant and id = p_id and coalesce(source, p_source) = p_source);
end $$;

-- Posts entries of a document, and gives its id. The first entry bears that, so that no document is posted twice.
create function app.post_entries(p_tenant uuid, p_source text, p_id text, p_entries app.entry[]) returns text
language plpgsql set search_path = '' as $$
declare
  entry app.entry;
  difference numeric;
  moves boolean;
  earlier integer;
  entry_id text;
begin
  foreach entry in array coalesce(p_entries, '{}') loop
    select sum(round(amount, 2)), bool_or(amount <> 0) into difference, moves from unnest(entry.lines);
    if difference <> 0 then
      raise exception 'unbalanced: % %', p_source, p_id;
    end if;
    continue when moves is not true;
    continue when cardinality(entry.lines) = 2 and app.settle(p_tenant, p_id, entry);
    select count(*) into earlier from public.journal_entries where tenant_id = p_tenant and source_id = p_id;
    loop
      entry_id := concat('je-', p_id, '#' || nullif(earlier, 0) + 1);
      insert into public.journal_entries (id, tenant_id, entry_date, memo, source, source_id)
      values (entry_id, p_tenant, entry.day, entry.memo, p_source, p_id)
      on conflict do nothing;
      exit when found;
      earlier := earlier + 1; -- A document and its payment share their id, and both can change at the same moment.
    end loop;
    insert into public.journal_lines (tenant_id, entry_id, entry_date, entry_source, account, debit, credit, cost_center_id)
    select p_tenant, entry_id, entry.day, p_source, account, greatest(amount, 0), greatest(-amount, 0), cost_center_id
    from unnest(entry.lines) where amount <> 0;
  end loop;
  return p_id;
end $$;

-- Lets a payment take the place of what it settles, where that was posted in this very transaction: a cash sale is one
-- entry, from cash to sales.
create function app.settle(p_tenant uuid, p_id text, payment app.entry) returns boolean
language plpgsql set search_path = '' as $$
declare
  document constant text := app.paid_document(p_id);
  paid constant numeric := payment.lines[1].amount;
  settled public.journal_lines;
begin
  select line.* into settled
  from public.journal_entries as entry
  join public.journal_lines as line on line.tenant_id = entry.tenant_id and line.entry_id = entry.id
  where (entry.id = document or entry.source_id = document) and entry.tenant_id = p_tenant
    and entry.created_at = now() and entry.entry_date = payment.day
    -- Of a module that names no account for its payments, they settle what its document left open.
    and (account = payment.lines[2].account or payment.lines[2].account = '3000' and account in ('1100', '2000'))
    and sign(debit - credit) = sign(paid) and debit + credit >= abs(paid)
  order by account = payment.lines[2].account desc, debit + credit, line.id
  limit 1;
  if not found then
    return false;
  end if;

  if settled.debit + settled.credit = abs(paid) then
    update public.journal_lines set account = payment.lines[1].account, payment_id = p_id where id = settled.id;
  else
    update public.journal_lines
    set debit = debit - greatest(paid, 0), credit = credit - greatest(-paid, 0) where id = settled.id;
    insert into public.journal_lines (tenant_id, entry_id, entry_date, entry_source, account, debit, credit, payment_id)
    values (
      p_tenant, settled.entry_id, payment.day, settled.entry_source, payment.lines[1].account, greatest(paid, 0),
      greatest(-paid, 0), p_id);
  end if;
  return true;
end $$;

-- What has to be posted so that a document which came to some entries comes to others.
create function app.difference(p_before app.entry[], p_after app.entry[]) returns app.entry[]
language sql immutable set search_path = '' as $$
  select array_agg((day, memo, lines)::app.entry order by day)
  from (
    select day, coalesce(max(memo), 'إلغاء ' || max(former)) as memo,
           array_agg((account, amount, cost_center_id)::app.entry_line order by amount desc) as lines
    from (
      select day, account, cost_center_id, sum(side * amount) as amount,
             max(memo) filter (where side = 1) as memo, max(memo) as former
      from (
        select 1 as side, * from unnest(p_after) union all select -1, * from unnest(p_before)
      ) as entries (side, day, memo, lines), unnest(lines)
      group by day, account, cost_center_id
    ) as changes
    where amount <> 0 group by day
  ) as changed
$$;

-- Moves entries of closed periods to the first day that is open: an asset can have been bought in one that was closed
-- before the opening balances took it up, or gave it back.
create function app.after_closing(p_tenant uuid, p_entries app.entry[]) returns app.entry[]
language sql stable set search_path = '' as $$
  select array_agg((greatest(day, (
    select locked_through + 1 from public.period_locks where tenant_id = p_tenant)), memo, lines)::app.entry)
  from unnest(p_entries)
$$;

create function app.keep_journal() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := tg_table_name; -- the collation of a name would keep indexes from being used
  before app.entry[] := '{}';
  after app.entry[] := '{}';
begin
  if tg_op <> 'DELETE' then
    after := array(select entry from app.entry_of(new) as entry);
  end if;
  if tg_op = 'INSERT' then
    perform app.post_entries(new.tenant_id, kind, new.id, after);
    return null;
  end if;

  before := array(select entry from app.entry_of(old) as entry);
  if before is distinct from after then
    -- What the backfill has yet to post isn't taken back.
    if app.is_posted(old.tenant_id, kind, old.id) then
      after := app.difference(before, after);
    end if;
    if kind = 'fixed_assets' and to_jsonb(new) ->> 'opened_on' is distinct from to_jsonb(old) ->> 'opened_on' then
      after := app.after_closing(old.tenant_id, after);
    end if;
    perform app.post_entries(old.tenant_id, kind, old.id, after);
  end if;
  return null;
end $$;

-- Posts what app.entry_of makes of a table's rows together with them. Such documents say what is owed: cash and bank move by
-- rows of the cash book alone, each of which names its document and whose account it moves.
create function app.journalled(p_table text) returns void
language plpgsql set search_path = '' as $$
begin
  perform app.own_ids(p_table); -- its entries and payments bear them
  execute format(
    'create trigger journal after insert or update or delete on public.%I
       for each row execute function app.keep_journal()', p_table);
end $$;

select app.journalled(name) from unnest('{
  invoices, invoice_notes, purchases, expenses, payroll, fixed_assets, depreciation_runs, cashbox
}'::text[]) as name;

-- A month that is depreciated after its asset has gone changes what was left of the asset, unless the opening balances hold
-- that month.
create function app.depreciate_gone() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  run constant public.depreciation_runs := coalesce(new, old);
  amount constant numeric := round(case tg_op when 'DELETE' then -run.amount else run.amount end, 2);
  asset public.fixed_assets;
begin
  -- Whoever disposes of it at this moment, or depreciates it as well, comes before or after.
  select * into asset from public.fixed_assets where id = run.asset_id and tenant_id = run.tenant_id for update;
  if asset.status <> 'active' and asset.disposed_at is not null and (app.month_end(run.period) <= asset.opened_on) is not true
    and app.is_posted(run.tenant_id, 'fixed_assets', asset.id)
  then
    perform app.post_entries(run.tenant_id, 'fixed_assets', asset.id, array[(
      asset.disposed_at, 'استبعاد أصل ثابت: ' || asset.name,
      array[('1590', amount, null), ('5100', -amount, asset.cost_center_id)]::app.entry_line[])]::app.entry[]);
  end if;
  return null;
end $$;
create trigger gone after insert or delete on public.depreciation_runs
  for each row execute function app.depreciate_gone();

-- Reading it ---------------------------------------------------------------------------------------------------------

-- The journal, the newest entries first, with their lines. "p_q" is sought in what posted an entry and in its memo;
-- "p_sources" are found as well, whose names the page knows in the user's language. "p_account" leaves what was posted on it.
create function public.journal_page(
  p_from date default null, p_to date default null, p_q text default null, p_sources text[] default '{}',
  p_limit integer default 50, p_offset integer default 0, p_sums boolean default null, p_account text default null
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  sought constant text := app.search_pattern(p_q);
  answer jsonb;
begin
  with matching as not materialized (
    select * from public.journal_entries as entry
    where (p_from is null or entry_date >= p_from) and (p_to is null or entry_date <= p_to)
      and (p_account is null or exists (
        select from public.journal_lines
        where tenant_id = entry.tenant_id and entry_id = entry.id and account = p_account))
      and (sought is null or source = any (p_sources) or source || chr(10) || coalesce(memo, '') ~* sought)
  ),
  page as (
    select * from matching order by entry_date desc, created_at desc, id limit p_limit offset p_offset
  )
  select jsonb_build_object(
    'count', case when p_sums is not false then (select count(*) from matching) end,
    'rows', case when p_sums is not true then (
      select coalesce(jsonb_agg(
        to_jsonb(entry) - 'tenant_id' || jsonb_build_object(
          'amount', amount, 'lines', lines, 'reversible', app.is_reversible(source) and not reversed, 'reversed', reversed)
        order by entry_date desc, created_at desc, id), '[]')
      from page as entry
      cross join lateral (
        select exists (
          select from public.journal_entries where tenant_id = entry.tenant_id and reversal_of = entry.id) as reversed
      ) as later
      cross join lateral (
        select sum(debit) as amount, jsonb_agg(jsonb_build_object(
          'id', id, 'account', account, 'debit', debit, 'credit', credit, 'cost_center_id', cost_center_id,
          'party_name', party_name) order by id
        ) as lines
        from public.journal_lines where tenant_id = entry.tenant_id and entry_id = entry.id
      ) as posted) end)
  into answer;
  return answer;
end $$;

-- The entries that opened accounts or closed years, with those that took them back: nothing moved in a period by them.
create index on public.journal_entries (tenant_id) where source in ('opening_balances', 'year_closing');
create function app.entries_by(p_tenant uuid, p_source text) returns text[]
language sql stable set search_path = '' as $$
  select coalesce(array_agg(entry.id) || array_remove(array_agg(back.id), null), '{}')
  from public.journal_entries as entry
  left join public.journal_entries as back on back.tenant_id = entry.tenant_id and back.reversal_of = entry.id
  where entry.tenant_id = p_tenant and entry.source in ('opening_balances', 'year_closing') and entry.source = p_source
$$;

-- What was posted on each account of a company in a period; without its start, since the beginning. Where results are
-- shown, the entries that close years stay out: they are neither income nor expense. The lines of years are summed from their
-- index alone, account by account. By itself the planner would read them whole.
create function app.account_totals(p_tenant uuid, p_from date, p_to date, p_closings boolean default true)
returns table (account text, debit numeric, credit numeric)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set enable_seqscan = off as $$
#variable_conflict use_column
declare
  first_day constant date := coalesce(p_from, '-infinity');
  last_day constant date := coalesce(p_to, 'infinity');
begin
  return query
  with recursive used as (
    select min(account) as account from public.journal_lines where tenant_id = p_tenant
    union all
    select (select min(account) from public.journal_lines where tenant_id = p_tenant and account > used.account)
    from used where used.account is not null
  )
  select account, sum(debit), sum(credit)
  from (
    select used.account, lines, debit, credit
    from used cross join lateral (
      select count(*) as lines, sum(debit) as debit, sum(credit) as credit from public.journal_lines
      where tenant_id = p_tenant and account = used.account and entry_date between first_day and last_day
    ) as posted
    union all
    select account, -1, -debit, -credit from public.journal_lines
    where not p_closings and tenant_id = p_tenant and entry_date between first_day and last_day
      and entry_id = any ((select app.entries_by(p_tenant, 'year_closing'))::text[])
  ) as parts
  group by account having sum(lines) > 0;
end $$;

create function public.journal_balances(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform app.demand('view:journal', 'view:reports', 'view:stakeholders', 'approve:finance');
  return (
    select coalesce(jsonb_agg(balance order by account), '[]')
    from app.account_totals(app.tenant_id(), p_from, p_to) as balance);
end $$;
