-- The accounts of customers, summed over all years. What is above 0 is owed by them.

create index on public.invoices (tenant_id, customer_id) where customer_id is not null;
create index on public.invoices (tenant_id, app.supplier_key(customer_name));
create index on public.invoice_notes (tenant_id, app.supplier_key(customer_name));

-- All that was billed to customers, or one of them, and what they sent back and paid. Money on the spot is given back for a
-- note as it was taken for the sale. Documents have the id of their customer, or ''; what has none is known by the name
-- alone.
do $define$ begin -- the hosted service's tool would take the first "end" of a body outside quotes for its last
create function app.customer_entries(asked public.customers) returns setof app.account_entry
language sql stable
begin atomic
  select coalesce(customer_id, ''), coalesce(known_as, customer_name), date, 'invoice',
    coalesce(number, ''), case payment_method when 'credit' then 'invoice_credit' else 'invoice_cash' end, null,
    round(coalesce(total_functional, total), 2), 0, 1, 'invoices',
    case when payment_method is distinct from 'credit' then 'paid_at_sale' end, coalesce(payment_method, 'cash')
  from public.invoices
  left join app.renamed_customers on written = customer_name and created_at <@ borne
  where tenant_id = (select app.tenant_id()) and app.in_statements(status)
    and (asked.id is null
      or customer_id = asked.id or app.supplier_key(customer_name) = any ((select app.keys_of(asked))::text[]))
    and (asked.id is null or app.concerns_customer(asked, customer_id, coalesce(known_as, customer_name)))
  union all
  select '', coalesce(known_as, customer_name), date, line.kind, coalesce(number, ''),
    coalesce(original_invoice_number, ''), reason,
    case line.kind when 'return' then 0 else amount end, case line.kind when 'return' then amount else 0 end,
    line.sort, line.counts_as,
    case when payment_method is distinct from 'credit' then line.paid_as end, coalesce(payment_method, 'cash')
  from public.invoice_notes as note
  join (values ('credit', 'return', 3, 'returns', 'refund'), ('debit', 'debit_note', 1, null, 'paid_at_sale'))
    as line (type, kind, sort, counts_as, paid_as) using (type)
  cross join lateral (select round(coalesce(total_functional, total), 2) as amount) as billed
  left join app.renamed_customers
    on written = customer_name and (select created_at from public.invoices where id = note.invoice_id) <@ borne
  where tenant_id = (select app.tenant_id())
    and (asked.id is null or app.supplier_key(customer_name) = any ((select app.keys_of(asked))::text[]))
    and (asked.id is null or app.concerns_customer(asked, null, coalesce(known_as, customer_name)))
  union all
  select customer_id, customer, date,
    case when amount < 0 then 'payment_reversal' else 'payment' end, coalesce(ref, ''),
    coalesce(method, 'cash'), null, greatest(0, -amount), greatest(0, amount), 4, case when amount >= 0 then 'payments' end,
    null, null
  from app.customer_payments
  where written <> ''
    and (asked.id is null or app.supplier_key(written) = any ((select app.keys_of(asked))::text[]))
    and (asked.id is null or app.concerns_customer(asked, customer_id, customer));
end;
end $define$;

-- A customer's account for a period.
create function public.customer_statement(p_customer text, p_from date default null, p_to date default null) returns json
language plpgsql stable security definer set search_path = '' as $$
declare
  customer public.customers;
begin
  select * into customer from public.customers where id = p_customer and tenant_id = app.tenant_id();
  return app.account_statement(
    'customer_entries', 1, '{"invoices": 0, "payments": 0, "returns": 0}', customer, p_from, p_to);
end $$;

-- The accounts of all customers for a period, and of those who are known by a name on documents alone. These have no id.
create function public.customer_balances(p_from date default null, p_to date default null) returns json
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  return (
    with customers as materialized (
      select * from public.customers where tenant_id = company
    ),
    -- A name that several have is the latest one's.
    names as (
      select distinct on (key) key, id
      from (
        select app.supplier_key(name) as key, id, created_at from customers
        union all
        select app.supplier_key(company_name), id, created_at from customers
      ) as named
      where key <> ''
      order by key, created_at desc, id
    ),
    sums as materialized (
      select sums.*, app.supplier_key(party) as key
      from app.account_sums('customer_entries', 1, p_from, p_to) as sums
    ),
    accounts as (
      select customer.id, case when customer.id is null then sums.key end as key, min(trim(party)) as name,
        sum(opening) as opening, sum(debit) as debit, sum(credit) as credit, sum(closing) as closing, sum(moves) as moves,
        max(last_date) as last_date
      from sums
      left join customers as own on own.id = party_id
      left join names on names.key = sums.key
      left join customers as customer on customer.id = coalesce(own.id, names.id)
      where customer.id is not null or sums.key <> ''
      group by 1, 2
    ),
    balances as (
      select
        id, coalesce(customer.name, account.name) as name, coalesce(company_name, '') as company_name,
        coalesce(code, '') as code, coalesce(phone, '') as phone,
        coalesce(opening, 0) as opening, coalesce(debit, 0) as debit, coalesce(credit, 0) as credit,
        coalesce(closing, 0) as closing, coalesce(moves, 0) as moves, coalesce(last_date::text, '') as "lastDate",
        credit_limit as "creditLimit",
        case sign(closing) when 1 then 'debit' when -1 then 'credit' else 'zero' end as side,
        coalesce(credit_limit > 0 and closing > credit_limit, false) as "overLimit"
      from customers as customer full join accounts as account using (id)
    )
    select coalesce(json_agg(balances), '[]') from balances);
end $$;
