-- What an expense that is about to be stored could be already: one with the same invoice of its vendor, whenever that was entered,
-- or a purchase bill with his name and its total, of that day or of the weeks around it and still owed: what is paid each month is as
-- much. Whoever pays a bill by an expense of that category means it.
create function public.similar_expense(p_expense jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  expense constant public.expenses := jsonb_populate_record(null::public.expenses, p_expense);
  supplier record;
begin
  perform app.demand('view:expenses');
  select * into supplier from app.find_party(company, 'supplier', null, expense.vendor);
  if coalesce(supplier.p_name, '') = '' then
    return null;
  end if;
  return coalesce((
    select jsonb_build_object(
      'kind', 'invoice', 'number', invoice_no, 'date', date, 'amount', amount + coalesce(vat_amount, 0) + coalesce(settled, 0))
    from public.expenses as other
    where tenant_id = company and app.name_key(invoice_no) = nullif(app.name_key(expense.invoice_no), '')
      and app.name_key(vendor) in (app.name_key(expense.vendor), app.name_key(supplier.p_name)) and id <> expense.id
      and id not like '%/%' and not exists (
        select from public.expenses where tenant_id = company and id = other.id || '/void')
    order by created_at desc, id limit 1
  ), (
    select jsonb_build_object('kind', 'bill', 'number', number, 'date', date, 'amount', coalesce(total_functional, bill.total))
    from public.purchases as bill
    where tenant_id = company and app.debt_of(expense.category) is null
      and app.account_of(supplier_id, supplier_name) = app.account_of(supplier.p_id, supplier.p_name)
      and round(coalesce(total_functional, bill.total), 2) = round(expense.amount + coalesce(expense.vat_amount, 0), 2)
      and date between expense.date - 31 and expense.date + 31 and app.bill_holds(status)
      and (date = expense.date or id in (select id from app.open_bills(coalesce(supplier.p_id, supplier.p_name))))
    order by abs(date - expense.date), created_at desc, id limit 1));
end $$;
