-- What is owed to suppliers, what they were paid, and the account of each. Summed here, over all years.

-- Suppliers are known by name, however it is spaced and cased.
create function app.supplier_key(p_name text) returns text
language sql immutable set search_path = '' as $$
  select lower(regexp_replace(trim(p_name), '\s+', ' ', 'g'))
$$;
create index on public.purchases (tenant_id, app.supplier_key(supplier_name));
create index on public.supplier_payments (tenant_id, app.supplier_key(supplier_name));

-- What makes the debts to suppliers less, each with the bill that it names. Returns of goods join in with their table.
create view app.supplier_credits with (security_invoker = true) as
select tenant_id, supplier_name, purchase_id, amount, date, 'payment' as kind, ref, method
from public.supplier_payments;

-- Bills on credit with what is left to pay of each, of all suppliers or of one. A payment goes to the bill that it names;
-- what names none, or is more than its bill, goes to the supplier's bills in the order in which they fall due.
create function app.open_bills(p_supplier text default null) returns table (
  id text, number text, supplier text, date date, due date, total numeric, paid numeric, remaining numeric,
  "daysOverdue" integer, status text
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := (now() at time zone 'Asia/Riyadh')::date;
begin
  return query
  with payments as (
    select supplier_name, purchase_id, sum(amount) as amount
    from app.supplier_credits
    where tenant_id = company
      and (p_supplier is null or app.supplier_key(supplier_name) = app.supplier_key(p_supplier))
    group by 1, 2
  ),
  bills as materialized (
    select bill.*, least(bill.total, coalesce(amount, 0)) as own
    from (
      select purchase.id, purchase.number, supplier_name, purchase.date, coalesce(due_date, purchase.date) as due,
             round(coalesce(total_functional, purchase.total), 2) as total
      from public.purchases as purchase
      where tenant_id = company and payment_method = 'credit'
        and (p_supplier is null or app.supplier_key(supplier_name) = app.supplier_key(p_supplier))
    ) as bill
    left join payments on purchase_id = bill.id and payments.supplier_name = bill.supplier_name
  ),
  pools as (
    select supplier_name, sum(amount) as pool,
      row_number() over () as place -- sorts faster than a name
    from (
      select supplier_name, amount from payments union all select supplier_name, -own from bills where own > 0
    ) as unused
    group by supplier_name having sum(amount) > 0
  ),
  queued as (
    select bills.*, coalesce(pool, 0) - coalesce(sum(bills.total - own) over (
      partition by place order by bills.due, bills.date, bills.number collate "C"
      rows between unbounded preceding and 1 preceding), 0) as left_of_pool
    from bills left join pools using (supplier_name)
    where own < bills.total
  )
  select queued.id, queued.number, supplier_name, queued.date, queued.due, queued.total, own + settled,
    queued.total - own - settled, greatest(0, today - queued.due),
    case when queued.due < today then 'overdue' when queued.due <= today + 7 then 'due_soon' else 'open' end
  from queued
  cross join lateral (select greatest(0, least(queued.total - own, left_of_pool)) as settled) as it
  where own + settled < queued.total and (p_supplier is null or supplier_name = p_supplier);
end $$;

-- What is owed by now, in all and to each supplier.
create function public.payables() returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return (
    with suppliers as materialized (
      select supplier, sum(remaining) as outstanding,
        coalesce(sum(remaining) filter (where status = 'overdue'), 0) as overdue,
        coalesce(sum(remaining) filter (where status = 'due_soon'), 0) as due_soon,
        count(*) filter (where status = 'overdue') as overdue_bills,
        jsonb_build_object(
          'current', coalesce(sum(remaining) filter (where "daysOverdue" = 0), 0),
          'd1_30', coalesce(sum(remaining) filter (where "daysOverdue" between 1 and 30), 0),
          'd31_60', coalesce(sum(remaining) filter (where "daysOverdue" between 31 and 60), 0),
          'd61_90', coalesce(sum(remaining) filter (where "daysOverdue" between 61 and 90), 0),
          'd90plus', coalesce(sum(remaining) filter (where "daysOverdue" > 90), 0)) as buckets
      from app.open_bills() group by supplier
    )
    select jsonb_build_object(
      'rows', coalesce(jsonb_agg(
        jsonb_build_object('supplier', supplier, 'outstanding', outstanding, 'overdue', overdue, 'buckets', buckets)
        order by outstanding desc, supplier), '[]'),
      'totals', jsonb_build_object(
        'outstanding', coalesce(sum(outstanding), 0), 'overdue', coalesce(sum(overdue), 0),
        'dueSoon', coalesce(sum(due_soon), 0), 'suppliers', count(*), 'overdueBills', coalesce(sum(overdue_bills), 0)))
    from suppliers);
end $$;

-- The bills that wait for their payment, those that fall due first at the top: a page of them, and how many there are.
create function public.payable_bills(
  p_supplier text default null, p_status text default null, p_limit integer default null, p_offset integer default 0
) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return (
    with open as materialized (
      select * from app.open_bills(p_supplier) where p_status is null or status = p_status
    ),
    page as (
      select * from open order by due, date, number, id limit p_limit offset p_offset
    )
    select jsonb_build_object(
      'rows', coalesce(jsonb_agg(page order by due, date, number, id), '[]'), 'count', (select count(*) from open))
    from page);
end $$;

-- Records a payment to a supplier and takes the money out of the cash book. Sent again with the same id, it is paid once.
-- More than is owed is only taken as an advance.
create function public.pay_supplier(p_payment jsonb, p_advance boolean default false) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  payment public.supplier_payments := jsonb_populate_record(null::public.supplier_payments, p_payment);
  stored public.supplier_payments;
begin
  perform app.demand('approve:finance', 'view:treasury_bank', 'view:journal');
  payment.tenant_id := app.tenant_id();
  payment.created_at := now();
  payment.amount := round(payment.amount, 2);
  stored := app.already_stored(payment, 'created_at');
  if stored.id is null then
    -- Two who pay one bill at the same moment come one after the other.
    perform pg_advisory_xact_lock(hashtextextended(payment.tenant_id || ' pays ' || payment.supplier_name, 0));
    if not p_advance and payment.amount > (
      select coalesce(sum(remaining), 0) from app.open_bills(payment.supplier_name)
      where payment.purchase_id is null or id = payment.purchase_id)
    then
      raise exception 'more_than_owed: المبلغ يتجاوز المستحق';
    end if;
    insert into public.supplier_payments values (payment.*) returning * into stored;
    perform app.book_cash(
      payment.id, app.cashbook_prefixes() ->> 'supplier_payment' || payment.supplier_name, -payment.amount,
      payment.method, payment.ref, payment.date);
  end if;
  return jsonb_build_object(
    'payment', to_jsonb(stored),
    'movement', (select to_jsonb(movement) from public.cashbox as movement where id = stored.id));
end $$;

-- All that was billed by, paid to and sent back to suppliers, or one of them. What was paid at purchase stands beside its
-- bill.
create function app.supplier_lines(p_supplier text default null) returns table (
  supplier text, date date, kind text, ref text, "desc" text, debit numeric, credit numeric, sort integer
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  company constant uuid := app.tenant_id();
begin
  return query
  select bill.supplier_name, bill.date, line.kind, bill.number,
    case when line.sort = 2 then bill.payment_method when bill.payment_method = 'credit' then 'credit' else 'cash' end,
    case line.sort when 2 then amount else 0 end, case line.sort when 1 then amount else 0 end, line.sort
  from public.purchases as bill
  cross join lateral (select round(coalesce(total_functional, total), 2) as amount) as billed
  join (values ('bill', 1), ('paid_at_purchase', 2)) as line (kind, sort)
    on line.sort = 1 or bill.payment_method <> 'credit'
  where tenant_id = company
    and (p_supplier is null or app.supplier_key(supplier_name) = app.supplier_key(p_supplier))
  union all
  select payment.supplier_name, payment.date, payment.kind, coalesce(payment.ref, ''), payment.method,
         round(payment.amount, 2), 0, 3
  from app.supplier_credits as payment
  where tenant_id = company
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
      'bills', coalesce(sum(credit), 0), 'payments', coalesce(sum(debit) filter (where kind <> 'return'), 0),
      'returns', coalesce(sum(debit) filter (where kind = 'return'), 0)))
  into answer from period;
  return answer;
end $$;

-- The accounts of all suppliers for a period, the largest balance first.
create function public.supplier_balances(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return (
    -- By the names as they are written first, of which there are few.
    with names as (
      select line.supplier as name,
        coalesce(sum(line.credit - line.debit) filter (where line.date < p_from), 0) as before,
        coalesce(sum(line.debit) filter (where (line.date < p_from) is not true), 0) as paid,
        coalesce(sum(line.credit) filter (where (line.date < p_from) is not true), 0) as billed,
        count(*) filter (where (line.date < p_from) is not true) as lines,
        max(line.date) filter (where (line.date < p_from) is not true) as last
      from app.supplier_lines() as line
      where p_to is null or line.date <= p_to
      group by line.supplier
    ),
    balances as (
      select min(trim(name)) as supplier, sum(before) as opening, sum(paid) as debit, sum(billed) as credit,
        sum(before + billed - paid) as closing, sum(lines) as moves, max(last) as "lastDate"
      from names where trim(name) <> ''
      group by app.supplier_key(name)
    )
    select coalesce(jsonb_agg(balances order by abs(closing) desc, supplier), '[]') from balances);
end $$;
