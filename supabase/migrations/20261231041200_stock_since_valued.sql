-- Where the stock was valued on the last day of a period, a late bill makes the period wrong, though all documents are posted.
-- What is closed can't be valued again: the next valuation makes up for it.
create or replace function public.ledger_assets_reconciliation(p_from date default null, p_to date default null)
returns table (check_key text, operational numeric, ledger numeric, diff numeric)
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  days constant daterange := daterange(p_from, p_to, '[]');
begin
  perform app.demand('view:journal', 'view:reports', 'approve:finance');
  return query select * from app.compare(days, variadic app.asset_totals(days));
  if p_from is null and p_to < app.riyadh_day() and app.day_to_undo(company, p_to) = p_to and exists (
    select from public.journal_entries as entry
    where tenant_id = company and source = 'inventory_valuation' and entry_date = p_to and not exists (
      select from public.journal_entries as back where back.tenant_id = company and back.reversal_of = entry.id))
  then
    return query
      select 'stock_value', lying, booked, lying - booked
      from (select app.purchased_stock(company, p_to) as lying, (
        select coalesce(sum(debit - credit), 0) from public.journal_lines
        where tenant_id = company and account = '1200' and entry_date <= p_to) as booked) as stock;
  end if;
end $$;
