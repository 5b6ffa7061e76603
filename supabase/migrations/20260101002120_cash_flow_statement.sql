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
  trade_debts constant text[] := array['2000', '2100'] || app.advance_accounts(company);
  openings constant text[] := app.entries_by(company, 'opening_balances');
  cancelled constant text[] := array(
    select distinct source_id from public.journal_entries
    where tenant_id = company and source = 'fixed_assets'
      and not exists (select from public.fixed_assets where id = source_id and tenant_id = company));
  assets constant text[] := array(
    select id from public.journal_entries
    where tenant_id = company and source = 'fixed_assets' and source_id <> all (cancelled));
  undone constant text[] := cancelled || array(
    select id from public.cashbox where tenant_id = company and document_id = any (cancelled)) || array(
    select id from public.purchases where tenant_id = company and status = 'cancelled') || array(
    select left(source_id, -5) from public.journal_entries
    where tenant_id = company and source_id like '%/void' and source <> 'fixed_assets');
  -- A document that was changed or deleted, or whose payment the bank's statement dates otherwise, posted more than once.
  revised constant text[] := array(
    select distinct source_id from public.journal_entries
    where tenant_id = company and id like '%#%' and source <> 'fixed_assets');
  answer jsonb;
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
  -- Balances are summed from an index, and entries sought only in the period.
  with money as materialized (
    select coalesce(sum(debit - credit) filter (where entry_date < p_from), 0) as opening,
      coalesce(sum(debit - credit), 0) as closing
    from public.journal_lines
    where tenant_id = company and account in ('1000', '1010') and entry_date <= coalesce(p_to, 'infinity')
  ),
  moved as materialized (
    select entry_id, debit - credit as amount from public.journal_lines
    where tenant_id = company and account in ('1000', '1010')
      and entry_date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity') and entry_id <> all (openings)
  ),
  -- The entries of documents that were taken back, with those that do it.
  taken_back as materialized (
    select id, app.paid_document(source_id) as document from public.journal_entries
    where tenant_id = company and source_id = any (undone || array(select unnest(undone) || '/void')) and id <> all (assets)
    union all
    select entry, reversal_of from public.journal_entries cross join lateral (values (id), (reversal_of)) as sides (entry)
    where tenant_id = company and reversal_of is not null
  ),
  -- Of those whose money came or went in the period, and didn't do both: what moved it. A cost that was paid at once is taken
  -- back by an entry of its own, without money.
  halves as materialized (
    select id, document
    from taken_back
    join (
      select document, exists (
        select from public.journal_lines
        where tenant_id = company and entry_id = 'je-' || document and account in ('1000', '1010')) as paid_at_once
      from taken_back join moved on entry_id = id group by document having sum(amount) <> 0
    ) as half using (document)
    where id in (select entry_id from moved) or paid_at_once and id like '%/void'
  ),
  revisions as materialized (
    select id, source_id as document from public.journal_entries
    where tenant_id = company and source_id = any (revised) and id <> all (assets) and id not in (select id from taken_back)
  ),
  -- Sales of an asset count together with those that were taken back, and apart from its purchase, which can have been, too.
  asset_money as materialized (
    select distinct entry_id, app.paid_document(payment_id) as asset, split_part(payment_id, '/', 2) not in ('', 'void') as is_sale
    from public.journal_lines
    where tenant_id = company and entry_id = any (assets) and payment_id is not null
  ),
  flows as (
    select account, sum(inflow) as inflow, sum(outflow) as outflow
    from (
      select account, sum(credit) as inflow, sum(debit) as outflow
      from public.journal_lines
      where tenant_id = company and account not in ('1000', '1010')
        and entry_date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
        and entry_id in (select entry_id from moved) and entry_id <> all (assets)
        and entry_id not in (select id from taken_back union all select id from revisions)
      group by account
      union all
      select account, greatest(sum(credit - debit), 0), greatest(sum(debit - credit), 0)
      from public.journal_lines join revisions on revisions.id = entry_id
      where tenant_id = company and account not in ('1000', '1010')
        and entry_date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
        and entry_id in (select entry_id from moved)
      group by account, document
      union all
      select account, greatest(sum(credit - debit), 0), greatest(sum(debit - credit), 0)
      from public.journal_lines join halves on halves.id = entry_id
      where tenant_id = company and account not in ('1000', '1010')
        and entry_date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
      group by account, document
      union all
      select case account when '2100' then account else '1500' end, greatest(sum(credit - debit), 0),
        greatest(sum(debit - credit), 0)
      from public.journal_lines join asset_money using (entry_id)
      where tenant_id = company and account not in ('1000', '1010') and entry_id in (select entry_id from moved)
      group by 1, asset, is_sale
    ) as sums
    group by account
  )
  select jsonb_build_object(
    'opening', (select opening from money) + (
      select coalesce(sum(debit - credit), 0) from public.journal_lines
      where tenant_id = company and entry_id = any (openings) and account in ('1000', '1010')
        and entry_date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')),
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
