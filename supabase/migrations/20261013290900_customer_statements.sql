-- The accounts of customers, summed over all years. What is above 0 is owed by them.

-- Whether an invoice stands in the statement of its customer.
create function app.in_statements(p_status text) returns boolean
language sql immutable
return coalesce(lower(p_status) not in ('cancelled', 'canceled', 'void', 'draft'), true);

-- All that was billed to customers, or to one account, and what they sent back and paid. Money on the spot is given back for
-- a note as it was taken for the sale.
do $define$ begin -- the hosted service's tool would take the first "end" of a body outside quotes for its last
create function app.customer_entries(p_account text) returns setof app.account_entry
language sql stable
begin atomic
  select customer_id, customer_name, date, 'invoice',
    coalesce(number, ''), case payment_method when 'credit' then 'invoice_credit' else 'invoice_cash' end, null,
    round(coalesce(total_functional, total), 2), 0, 1, 'invoices',
    case when payment_method is distinct from 'credit' then 'paid_at_sale' end, coalesce(payment_method, 'cash')
  from public.invoices
  where tenant_id = (select app.tenant_id()) and app.in_statements(status)
    and (p_account is null or app.account_of(customer_id, customer_name) = p_account)
  union all
  select customer_id, customer_name, date, line.kind, coalesce(number, ''),
    coalesce(original_invoice_number, ''), reason,
    case line.kind when 'return' then 0 else amount end, case line.kind when 'return' then amount else 0 end,
    line.sort, line.counts_as,
    case when payment_method is distinct from 'credit' then line.paid_as end, coalesce(payment_method, 'cash')
  from public.invoice_notes
  join (values ('credit', 'return', 3, 'returns', 'refund'), ('debit', 'debit_note', 1, null, 'paid_at_sale'))
    as line (type, kind, sort, counts_as, paid_as) using (type)
  cross join lateral (select round(coalesce(total_functional, total), 2) as amount) as billed
  where tenant_id = (select app.tenant_id())
    and (p_account is null or app.account_of(customer_id, customer_name) = p_account)
  union all
  select party_id, party_name, date, 'opened', '', null, null, debit, credit, 0, null, null, null
  from app.posted_debts
  where party_kind = 'customer' and (p_account is null or app.account_of(party_id, party_name) = p_account)
  union all
  select customer_id, customer_name, date,
    case when amount < 0 then 'payment_reversal' else 'payment' end, coalesce(ref, ''),
    coalesce(method, 'cash'), null, greatest(0, -amount), greatest(0, amount), 4, case when amount >= 0 then 'payments' end,
    null, null
  from app.collections
  where tenant_id = (select app.tenant_id()) and customer_name <> ''
    and (p_account is null or app.account_of(customer_id, customer_name) = p_account);
end;
end $define$;

create trigger account_open before delete on public.customers
  for each row when (current_user = 'authenticated') execute function app.keep_debtor('customer_entries');

-- A customer's account for a period.
create function public.customer_statement(p_customer text, p_from date default null, p_to date default null) returns json
language sql stable security definer set search_path = '' as $$
  select app.account_statement(
    'customer_entries', 1, '{"invoices": 0, "payments": 0, "returns": 0}', app.account_asked('customer', p_customer),
    p_from, p_to)
$$;

-- The accounts of all customers for a period, and of those who are known by a name on documents alone. These have no id.
create function public.customer_balances(p_from date default null, p_to date default null) returns json
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  return (
    with accounts as (
      select app.account_of(party_id, party) as account, min(party) as name,
        sum(opening) as opening, sum(debit) as debit, sum(credit) as credit, sum(closing) as closing, sum(moves) as moves,
        max(last_date) as last_date
      from app.account_sums('customer_entries', 1, p_from, p_to)
      where party_id is not null or party <> ''
      group by 1
    ),
    balances as (
      select
        id, coalesce(customer.name, account.name) as name, coalesce(company_name, '') as company_name,
        coalesce(code, '') as code, coalesce(phone, '') as phone,
        coalesce(opening, 0) as opening, coalesce(debit, 0) as debit, coalesce(credit, 0) as credit,
        coalesce(closing, 0) as closing, coalesce(moves, 0) as moves, coalesce(last_date::text, '') as "lastDate",
        credit_limit as "creditLimit",
        case sign(closing) when 1 then 'debit' when -1 then 'credit' else 'zero' end as side,
        coalesce(credit_limit > 0 and closing > round(credit_limit, 2), false) as "overLimit"
      from (select * from public.customers where tenant_id = company) as customer
      full join accounts as account on account = id
    )
    select coalesce(json_agg(balances), '[]') from balances);
end $$;
