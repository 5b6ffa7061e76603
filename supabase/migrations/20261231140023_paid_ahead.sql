-- Whoever was paid ahead for a service holds that money until his bill is paid: it is taken off what he gets then.

-- What an expense took of it stands in his account as a bill, so that it is owed once the advance is taken back.
create or replace view app.supplier_bills with (security_invoker = true) as
select tenant_id, supplier_id, supplier_name, id, number, date, due_date, payment_method, total
from app.billed_amounts where reverses is not true
union all
select tenant_id, supplier_id, supplier_name, id, name, acquisition_date, null, payment_method, round(cost + vat_amount, 2)
from public.fixed_assets where payment_method = 'credit' and opened_on is null
union all
select tenant_id, party_id, party_name, id, '', date, null, 'credit', credit
from app.posted_debts where party_kind = 'supplier' and credit > 0
union all
select tenant_id, supplier_id, supplier_name, id, coalesce(nullif(ref, ''), note), date, date, 'credit', -amount
from public.supplier_payments where purchase_id = id and amount < 0;
create or replace view app.supplier_credits with (security_invoker = true) as
select tenant_id, supplier_id, supplier_name, purchase_id, amount, date, 'payment' as kind, ref, method
from public.supplier_payments where purchase_id is distinct from id or amount > 0
union all
select tenant_id, party_id, party_name, null, debit, date, 'opened', '', ''
from app.posted_debts where party_kind = 'supplier' and debit > 0
union all
select tenant_id, supplier_id, supplier_name, replace(id, '/void', ''), -total, date, 'return', number, ''
from app.billed_amounts where reverses and payment_method = 'credit'
union all
select
  tenant_id, supplier_id, supplier_name,
  (select id from public.purchases as bill where bill.tenant_id = returned.tenant_id and number = trim(purchase_ref)),
  total + vat_total, date, 'return', number, ''
from public.purchase_returns as returned
where app.return_counts(status)
union all
select tenant_id, supplier_id, supplier_name, id, round(cost + vat_amount, 2), disposed_at, 'return', name, ''
from public.fixed_assets where payment_method = 'credit' and opened_on is null and status = 'cancelled';

-- Takes off his account what the vendor of an expense holds, by a row that names itself as its bill and bears the id of the
-- expense, with which it comes back. Gives what is left of the expense to pay.
create function app.use_held(expense public.expenses, p_held numeric, p_method text, p_date date) returns public.expenses
language plpgsql set search_path = '' as $$
declare
  vendor record;
begin
  select p_id as id, p_name as name into vendor from app.find_party(expense.tenant_id, 'supplier', null, expense.vendor);
  perform app.lock_creditor(expense.tenant_id, app.account_of(vendor.id, vendor.name));
  if (expense.settles is null and p_held = round(p_held, 2) and p_held between 0 and least(
    expense.amount + coalesce(expense.vat_amount, 0),
    (app.held_by_supplier(app.account_of(vendor.id, vendor.name))).held)) is not true
  then
    raise exception 'held_changed: تغيّر ما لدى المورد من دفعات مقدمة';
  end if;
  insert into public.supplier_payments (id, supplier_id, supplier_name, purchase_id, amount, method, date, ref, note)
  values (
    expense.id, vendor.id, vendor.name, expense.id, -p_held, p_method, p_date, expense.invoice_no, expense.description);
  expense.amount := expense.amount - p_held;
  return expense;
end $$;

drop function public.pay_expense(text, text, date, text, text);

-- Pays an expense that was on credit. "p_held" is what of it its vendor had in advance, as somebody was told who pays the rest.
create function public.pay_expense(
  p_id text, p_method text, p_date date, p_ref text default '', p_terminal text default null, p_held numeric default 0
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  expense public.expenses;
begin
  perform app.demand('view:expenses');
  select * into expense from public.expenses where id = p_id and tenant_id = app.tenant_id() for update;
  if expense.paid is false then
    perform app.spend(
      case when p_held <> 0 then app.use_held(expense, p_held, p_method, p_date) else expense end, p_method, p_date, p_ref,
      nullif(trim(p_terminal), ''));
    -- No line of the bank's statement tells of nothing.
    update public.cashbox set reconciled = true, statement_line = '' where id = p_id and amount = 0 and method = 'bank';
    update public.expenses set paid = true, paid_date = p_date, method = p_method
    where id = p_id returning * into expense;
  elsif (expense.paid_date, expense.method) is distinct from (p_date, p_method) then
    raise exception 'expense_not_due: المصروف مدفوع من قبل أو محذوف';
  end if;
  return app.spent(expense);
end $$;
