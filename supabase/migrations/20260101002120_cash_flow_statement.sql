-- Where the money came from and where it went, by the accounts on the other side of cash and bank.

-- What kind of account a code is: the company's own say it, the others begin with it.
create function app.account_kind(p_code text) returns text
language plpgsql stable set search_path = '' as $$
declare
  own text;
begin
  if to_regclass('public.chart_accounts') is not null then
    select kind into own from public.chart_accounts where tenant_id = app.tenant_id() and code = p_code;
  end if;
  return coalesce(own, case left(p_code, 1)
    when '1' then 'asset' when '2' then 'liability' when '3' then 'equity' when '4' then 'revenue' when '5' then 'expense'
    else 'other' end);
end $$;

create index on public.journal_entries (tenant_id) where source = 'fixed_assets';

create index on public.journal_entries (tenant_id) where source_id like '%/void';
create index on public.journal_entries (tenant_id) where id like '%#%'; -- the further entries of a document
create index on public.journal_entries (tenant_id, reversal_of) where reversal_of is not null;
create index on public.purchases (tenant_id) where status = 'cancelled';

-- Money that only went from cash to bank counts nowhere, nor does what was taken back, and all that an asset brought beside
-- its VAT was for the asset. What there was when the books began is the beginning, on whatever day that was posted. Loans
-- stand on accounts of the company's own.
create function public.cash_flow_statement(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  since constant date := coalesce(p_from, '-infinity');
  until constant date := coalesce(p_to, 'infinity');
  trade_debts constant text[] := array['2000', '2100'] || app.advance_accounts(company);
  openings constant text[] := app.entries_by(company, 'opening_balances');
  cancelled constant text[] := array(
    select distinct source_id from public.journal_entries
    where tenant_id = company and source = 'fixed_assets'
      and not exists (select from public.fixed_assets where id = source_id and tenant_id = company));
  undone constant text[] := cancelled || array(
    select id from public.cashbox where tenant_id = company and document_id = any (cancelled)) || array(
    select id from public.purchases where tenant_id = company and status = 'cancelled') || array(
    select left(source_id, -5) from public.journal_entries
    where tenant_id = company and source_id like '%/void' and source <> 'fixed_assets');
  -- A document that was changed or deleted, or whose payment the bank's statement dates otherwise, posted more than once.
  revised constant text[] := array(
    select distinct source_id from public.journal_entries
    where tenant_id = company and id like '%#%' and source <> 'fixed_assets');
  assets constant text[] := array(
    select id from public.journal_entries
    where tenant_id = company and source = 'fixed_assets' and source_id <> all (cancelled)) || array(
    select entry.id from public.journal_entries as entry
    join public.fixed_assets as asset on asset.tenant_id = company and asset.id = app.paid_document(source_id)
    where entry.tenant_id = company and source_id = any (revised) and source = 'cashbox');
  -- So did entries written by hand whose payment is dated otherwise, or that were reversed.
  by_hand constant text[] := array(
    select unnest(array[id, reversal_of]) from public.journal_entries where tenant_id = company and reversal_of is not null
    union all
    select app.paid_document(source_id) from unnest(revised) as source_id);
  answer jsonb;
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
  -- Balances are summed from an index, and entries sought only in the period.
  with money as materialized (
    select coalesce(sum(debit - credit) filter (where entry_date < since), 0) as opening,
      coalesce(sum(debit - credit), 0) as closing
    from public.journal_lines
    where tenant_id = company and account in ('1000', '1010') and entry_date <= until
  ),
  moved as materialized (
    select entry_id from public.journal_lines
    where tenant_id = company and account in ('1000', '1010') and entry_date between since and until
      and entry_id <> all (openings)
  ),
  -- The entries of documents that posted more than once, some of which take the others back, and those of assets. Sales of an
  -- asset count together with those that were taken back, and apart from its purchase, which can have been, too. One entry can
  -- take back both.
  repeated as materialized (
    select id as entry, app.paid_document(source_id) as document, source_id like '%/void' as takes_back,
      entry_date between since and until as is_here
    from public.journal_entries
    where tenant_id = company and source_id = any (revised || undone || array(select unnest(undone) || '/void'))
      and id <> all (assets)
    union all
    select id, coalesce(reversal_of, id), reversal_of is not null, entry_date between since and until
    from public.journal_entries
    where tenant_id = company and id = any (by_hand) and id <> all (openings)
    union all
    select entry.id, app.paid_document(min(payment))
        || case when bool_and(split_part(payment, '/', 2) not in ('', 'void')) then '/sale' else '' end,
      false, entry.entry_date between since and until
    from public.journal_entries as entry
    join public.journal_lines as line on line.tenant_id = company and entry_id = entry.id and account in ('1000', '1010')
    cross join lateral (select coalesce(payment_id, source_id) as payment) as paid
    where entry.tenant_id = company and entry.id = any (assets)
    group by entry.id
  ),
  -- Those that tell what money of the period was for, unless all of it went back. Where the bank's statement dated a payment
  -- into the period, its document tells that from another. What was paid at once is taken back by an entry without money, too.
  telling as materialized (
    select entry, document
    from (
      select entry, document, amount, is_here,
        sum(amount) filter (where is_here) over whole as net,
        sum(amount) filter (where is_here) over side as here, sum(amount) over side as total,
        takes_back and bool_or(entry = 'je-' || document and amount <> 0) over whole as undoes_payment
      from repeated
      cross join lateral (
        select coalesce(sum(debit - credit), 0) as amount from public.journal_lines
        where tenant_id = company and entry_id = entry and account in ('1000', '1010')
      ) as money
      where document in (select document from repeated join moved on entry_id = entry)
      window whole as (partition by document), side as (partition by document, takes_back)
    ) as parts
    where net <> 0 and here <> 0 and (amount <> 0 and is_here or here = total and (amount <> 0 or undoes_payment))
  ),
  flows as (
    select account, sum(inflow) as inflow, sum(outflow) as outflow
    from (
      select account, sum(credit) as inflow, sum(debit) as outflow
      from public.journal_lines
      where tenant_id = company and account not in ('1000', '1010') and entry_date between since and until
        and entry_id in (select entry_id from moved) and entry_id not in (select entry from repeated)
      group by account
      union all
      select case when entry = any (assets) and account <> '2100' then '1500' else account end,
        greatest(sum(credit - debit), 0), greatest(sum(debit - credit), 0)
      from public.journal_lines join telling on entry = entry_id
      where tenant_id = company and account not in ('1000', '1010')
      group by 1, document
    ) as sums
    group by account
  )
  select jsonb_build_object(
    'opening', (select opening from money) + (
      select coalesce(sum(debit - credit), 0) from public.journal_lines
      where tenant_id = company and entry_id = any (openings) and account in ('1000', '1010')
        and entry_date between since and until),
    'closing', (select closing from money),
    'rows', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'section', case
          when kind = 'asset' and account >= '1500' then 'investing'
          when kind = 'equity' or kind = 'liability' and account <> all (trade_debts) then 'financing'
          else 'operating' end,
        'account', account, 'inflow', inflow, 'outflow', outflow) order by account), '[]')
      from flows cross join lateral app.account_kind(account) as kind
      where inflow <> 0 or outflow <> 0))
  into answer;
  return answer;
end $$;
