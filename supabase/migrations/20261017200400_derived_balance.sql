-- What there is and what was earned: by the documents alone, or by the journal.

-- What the documents of a period, and money that has none, come to before VAT, and what there is on its last day, or today.
-- Whoever sees the reports sees what all employees together were paid.
create function public.derived_balance(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  as_of constant date := coalesce(p_to, app.riyadh_day());
begin
  perform app.demand('view:reports');
  return (
    select jsonb_build_object(
      'netSalesRevenue', coalesce(sum(sales - output_vat), 0) + (
        select coalesce(sum(income), 0) from app.undocumented_sums(p_from, p_to)),
      'outputVat', coalesce(sum(output_vat + sold_asset_vat), 0),
      'purchasesSubtotal', coalesce(sum(purchases - purchase_vat + freight), 0),
      'inputVat', coalesce(sum(purchase_vat + expense_vat + asset_vat), 0),
      'expensesTotal', (
        select coalesce(sum(amount), 0) from public.expenses
        where tenant_id = company and date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity'))
        + (select coalesce(sum(costs), 0) from app.undocumented_sums(p_from, p_to)),
      'payrollTotal', (
        select coalesce(sum(total + advances), 0) from public.payroll
        where tenant_id = company
          and (month || '-01')::date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')),
      'cashBalance', (
        select coalesce(sum(amount), 0) from public.cashbox
        where tenant_id = company and method = 'cash' and date <= as_of),
      'bankBalance', (
        select coalesce(sum(amount), 0) from public.cashbox
        where tenant_id = company and method = 'bank' and date <= as_of),
      'accountsReceivable', (
        select coalesce(sum(closing), 0) from app.account_sums('customer_entries', 1, null, as_of)),
      'inventoryValue', app.stock_value(company),
      'staffAdvances', app.staff_advances(company, daterange(null, as_of, '[]')))
    from app.taxed_sums(p_from, p_to));
end $$;

-- What each account of the journal brought in between two days (above 0) or cost, as if no year had been closed, and what
-- stood on it at the end (debits above 0).
create function public.journal_statements(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:reports');
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'account', account, 'kind', app.account_kind(account), 'earned', earned, 'balance', balance) order by account), '[]')
    from (
      select account, sum(balance) as balance, sum(earned) as earned
      from (
        select account, debit - credit as balance, 0 as earned from app.account_totals(company, null, p_to)
        union all
        select account, 0, credit - debit from app.account_totals(company, p_from, p_to, p_closings => false)
      ) as parts
      group by account
    ) as sums);
end $$;

-- Whether anything was posted yet.
create function public.has_journal() returns boolean
language sql stable set search_path = '' as $$
  select exists (select from public.journal_entries)
$$;
