-- What is owed to suppliers, and the account of each. Summed here, over all years.

-- Suppliers are known by name, however it is spaced and cased.
create function app.supplier_key(p_name text) returns text
language sql immutable set search_path = '' as $$
  select lower(regexp_replace(trim(p_name), '\s+', ' ', 'g'))
$$;
create index on public.purchases (tenant_id, app.supplier_key(supplier_name));
create index on public.supplier_payments (tenant_id, app.supplier_key(supplier_name));

-- Bills on credit with what is left to pay of each. A payment goes to the bill that it names; what names none, or is more
-- than its bill, goes to the supplier's bills in the order in which they fall due.
create function app.open_bills() returns table (
  id text, number text, supplier text, date date, due date, total numeric, paid numeric, remaining numeric
)
language plpgsql stable set search_path = '' as $$
begin
  return query
  with bills as (
    select bill.id, bill.number, coalesce(nullif(bill.supplier_name, ''), '—') as supplier, bill.date,
           coalesce(bill.due_date, bill.date) as due, round(coalesce(bill.total_functional, bill.total), 2) as total
    from public.purchases as bill
    where bill.tenant_id = (select app.tenant_id()) and bill.payment_method = 'credit'
  ),
  payments as (
    select coalesce(nullif(supplier_name, ''), '—') as supplier, purchase_id, sum(amount) as amount
    from public.supplier_payments where tenant_id = (select app.tenant_id()) group by 1, 2
  ),
  named as (
    select bills.*, least(bills.total, coalesce(payments.amount, 0)) as own
    from bills left join payments on purchase_id = bills.id and payments.supplier = bills.supplier
  ),
  pools as (
    select payments.supplier, sum(amount) - coalesce((
      select sum(own) from named where named.supplier = payments.supplier), 0) as pool
    from payments group by payments.supplier
  ),
  queued as (
    select named.*, coalesce(pool, 0) - coalesce(sum(named.total - own) over (
      partition by named.supplier order by named.due, named.date, named.number, named.id
      rows between unbounded preceding and 1 preceding), 0) as left_of_pool
    from named left join pools on pools.supplier = named.supplier
  )
  select queued.id, queued.number, queued.supplier, queued.date, queued.due, queued.total,
         own + settled, queued.total - own - settled
  from queued
  cross join lateral (select greatest(0, least(queued.total - own, left_of_pool)) as settled) as it
  where queued.total - own - settled > 0.009;
end $$;

-- What is owed by now, by bill and by supplier.
create function public.payables() returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  today constant date := (now() at time zone 'Asia/Riyadh')::date;
  answer jsonb;
begin
  with open as materialized (
    select *, greatest(0, today - due) as "daysOverdue",
      case when due < today then 'overdue' when due <= today + 7 then 'due_soon' else 'open' end as status
    from app.open_bills()
  ),
  suppliers as (
    select supplier, sum(remaining) as outstanding, coalesce(sum(remaining) filter (where due < today), 0) as overdue,
      jsonb_build_object(
        'current', coalesce(sum(remaining) filter (where "daysOverdue" = 0), 0),
        'd1_30', coalesce(sum(remaining) filter (where "daysOverdue" between 1 and 30), 0),
        'd31_60', coalesce(sum(remaining) filter (where "daysOverdue" between 31 and 60), 0),
        'd61_90', coalesce(sum(remaining) filter (where "daysOverdue" between 61 and 90), 0),
        'd90plus', coalesce(sum(remaining) filter (where "daysOverdue" > 90), 0)) as buckets
    from open group by supplier
  )
  select jsonb_build_object(
    'openBills', (select coalesce(jsonb_agg(open order by due, date, number), '[]') from open),
    'rows', (select coalesce(jsonb_agg(suppliers order by outstanding desc, supplier), '[]') from suppliers),
    'totals', jsonb_build_object(
      'outstanding', coalesce(sum(remaining), 0),
      'overdue', coalesce(sum(remaining) filter (where status = 'overdue'), 0),
      'dueSoon', coalesce(sum(remaining) filter (where status = 'due_soon'), 0),
      'suppliers', count(distinct supplier),
      'overdueBills', count(*) filter (where status = 'overdue')))
  into answer from open;
  return answer;
end $$;

-- All that was billed by and paid to suppliers, or one of them. What was paid at purchase stands beside its bill.
create function app.supplier_lines(p_supplier text default null) returns table (
  supplier text, date date, kind text, ref text, "desc" text, debit numeric, credit numeric, sort integer
)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  return query
  select bill.supplier_name, bill.date, line.kind, bill.number,
    case when line.sort = 2 then bill.payment_method when bill.payment_method = 'credit' then 'credit' else 'cash' end,
    case line.sort when 2 then amount else 0 end, case line.sort when 1 then amount else 0 end, line.sort
  from public.purchases as bill
  cross join lateral (select round(coalesce(total_functional, total), 2) as amount) as billed
  join (values ('bill', 1), ('paid_at_purchase', 2)) as line (kind, sort)
    on line.sort = 1 or bill.payment_method <> 'credit'
  where tenant_id = (select app.tenant_id())
    and (p_supplier is null or app.supplier_key(supplier_name) = app.supplier_key(p_supplier))
  union all
  select payment.supplier_name, payment.date, 'payment', coalesce(payment.ref, ''), payment.method,
         round(payment.amount, 2), 0, 3
  from public.supplier_payments as payment
  where tenant_id = (select app.tenant_id())
    and (p_supplier is null or app.supplier_key(supplier_name) = app.supplier_key(p_supplier));
end $$;

-- A supplier's account for a period. What is above 0 is owed to them.
create function public.supplier_statement(p_supplier text, p_from date default null, p_to date default null) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  answer jsonb;
begin
  with lines as materialized (
    select *, sum(credit - debit) over (order by date, sort, ref rows unbounded preceding) as balance
    from app.supplier_lines(p_supplier)
    where trim(p_supplier) <> '' and (p_to is null or date <= p_to)
  ),
  period as (
    select * from lines where p_from is null or date >= p_from
  ),
  opening as (
    select coalesce(sum(credit - debit), 0) as balance from lines where date < p_from
  )
  select jsonb_build_object(
    'opening', (select balance from opening),
    'closing', (select balance from opening) + coalesce(sum(credit - debit), 0),
    'rows', coalesce(jsonb_agg(to_jsonb(period) - 'supplier' order by date, sort, ref, balance), '[]'),
    'totals', jsonb_build_object(
      'debit', coalesce(sum(debit), 0), 'credit', coalesce(sum(credit), 0),
      'bills', coalesce(sum(credit), 0), 'payments', coalesce(sum(debit), 0)))
  into answer from period;
  return answer;
end $$;

-- The accounts of all suppliers for a period, the largest balance first.
create function public.supplier_balances(p_from date default null, p_to date default null) returns table (
  supplier text, opening numeric, debit numeric, credit numeric, closing numeric, moves bigint, "lastDate" date
)
language plpgsql stable set search_path = '' as $$
begin
  return query
  select min(trim(line.supplier)),
    coalesce(sum(line.credit - line.debit) filter (where line.date < p_from), 0),
    coalesce(sum(line.debit) filter (where (line.date < p_from) is not true), 0),
    coalesce(sum(line.credit) filter (where (line.date < p_from) is not true), 0),
    sum(line.credit - line.debit),
    count(*) filter (where (line.date < p_from) is not true),
    max(line.date) filter (where (line.date < p_from) is not true)
  from app.supplier_lines() as line
  where trim(line.supplier) <> '' and (p_to is null or line.date <= p_to)
  group by app.supplier_key(line.supplier)
  order by abs(sum(line.credit - line.debit)) desc, 1;
end $$;
