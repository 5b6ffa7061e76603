-- Balances without a journal, and what a page has to know of the journal.

-- What the documents of a period come to before VAT, and what there is on its last day, or today. Whoever sees the reports
-- sees what all employees together were paid.
create function public.derived_balance(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  as_of constant date := coalesce(p_to, (now() at time zone 'Asia/Riyadh')::date);
begin
  perform app.demand('view:reports');
  return (
    select jsonb_build_object(
      'netSalesRevenue', coalesce(sum(sales - output_vat), 0),
      'outputVat', coalesce(sum(output_vat), 0),
      'purchasesSubtotal', coalesce(sum(purchases - purchase_vat + freight), 0),
      'inputVat', coalesce(sum(purchase_vat + expense_vat), 0),
      'expensesTotal', (
        select coalesce(sum(amount), 0) from public.expenses
        where tenant_id = company and date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')),
      'payrollTotal', (
        select coalesce(sum(total), 0) from public.payroll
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
      'inventoryValue', (
        select coalesce(round(sum(qty * cost_price), 2), 0) from public.inventory where tenant_id = company))
    from app.taxed_sums(p_from, p_to));
end $$;

-- Whether anything was posted yet.
create function public.has_journal() returns boolean
language sql stable set search_path = '' as $$
  select exists (select from public.journal_entries)
$$;
