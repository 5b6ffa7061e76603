-- What is owed to suppliers, what they were paid, and the account of each. Summed here, over all years.

-- Bills with the freight, unless that is owed to its carrier.
create view app.billed_amounts with (security_invoker = true) as
select tenant_id, supplier_id, supplier_name, id, number, date, due_date, payment_method,
  round(coalesce(total_functional, total), 2) + case when freight_party_name is null then round(freight_cost, 2) else 0 end
    as total,
  status = 'reversal' as reverses
from public.purchases where app.bill_counts(status)
union all
select tenant_id, freight_party_id, freight_party_name, id || '/freight', number, date, due_date, payment_method,
  round(freight_cost, 2), status = 'reversal'
from public.purchases where app.bill_counts(status) and freight_party_name is not null;

-- What is owed to suppliers, or was paid on the spot: their bills, assets that were bought on credit, and what was owed
-- before the start, which has no number.
create view app.supplier_bills with (security_invoker = true) as
select tenant_id, supplier_id, supplier_name, id, number, date, due_date, payment_method, total
from app.billed_amounts where reverses is not true
union all
select tenant_id, supplier_id, supplier_name, id, name, acquisition_date, null, payment_method, round(cost + vat_amount, 2)
from public.fixed_assets where payment_method = 'credit' and opened_on is null
union all
select tenant_id, party_id, party_name, id, '', date, null, 'credit', credit
from app.posted_debts where party_kind = 'supplier' and credit > 0;

-- What makes the debts to suppliers less, each with the bill that it names. Returns of goods join in with their table.
create view app.supplier_credits with (security_invoker = true) as
select tenant_id, supplier_id, supplier_name, purchase_id, amount, date, 'payment' as kind, ref, method
from public.supplier_payments
union all
select tenant_id, party_id, party_name, null, debit, date, 'opened', '', ''
from app.posted_debts where party_kind = 'supplier' and debit > 0
union all
select tenant_id, supplier_id, supplier_name, replace(id, '/void', ''), -total, date, 'return', number, ''
from app.billed_amounts where reverses and payment_method = 'credit';

-- What somebody is called in a list where another one has the same name.
create function app.told_apart(p_name text, p_code text, p_phone text) returns text
language sql immutable
return concat(p_name, ' (', coalesce(nullif(p_code, ''), nullif(p_phone, ''), '—'), ')');

-- Bills on credit with what is left to pay of each, of all suppliers or of one. A payment goes to the bill that it names;
-- what names none, or is more than its bill, goes to the supplier's bills in the order in which they fall due.
create function app.open_bills(p_supplier text default null) returns table (
  id text, number text, account text, supplier text, date date, due date, total numeric, paid numeric, remaining numeric,
  "daysOverdue" integer, status text
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  asked constant text := app.account_asked('supplier', p_supplier);
begin
  return query
  with payments as (
    select app.account_of(supplier_id, supplier_name) as account, purchase_id, sum(amount) as amount
    from app.supplier_credits
    where tenant_id = company and (asked is null or app.account_of(supplier_id, supplier_name) = asked)
    group by 1, 2
  ),
  -- With the payments that belong to none of them.
  bills as materialized (
    select id, number, coalesce(bill.account, payments.account) as account, name, date, due, total, amount,
      case when id is null then 0 else least(total, coalesce(amount, 0)) end as own
    from (
      select id, number, app.account_of(supplier_id, supplier_name) as account, supplier_name as name, date,
        coalesce(due_date, date) as due, total
      from app.supplier_bills
      where tenant_id = company and payment_method = 'credit'
        and (asked is null or app.account_of(supplier_id, supplier_name) = asked)
    ) as bill
    full join payments on purchase_id = bill.id and payments.account = bill.account
  ),
  -- Where more came back from a supplier than was paid in advance, bills are open again that a payment had named.
  pools as (
    select account, spare < 0 as reopened, case when spare < 0 then paid else spare end as pool,
      row_number() over () as place -- sorts faster than a name
    from (
      select account, sum(amount) as paid, sum(amount - own) as spare
      from bills where amount is not null group by account
    ) as sums
    where spare <> 0
  ),
  queued as (
    select open.*, coalesce(pool, 0) - coalesce(sum(open.total - own) over (
      partition by place order by due, date, number collate "C"
      rows between unbounded preceding and 1 preceding), 0) as left_of_pool
    from (
      select id, number, account, name, date, due, total, case when reopened then 0 else own end as own, pool, place
      from bills left join pools using (account)
    ) as open
    where own < total
  )
  select id, number, account,
    case when min(account) over same < max(account) over same then app.told_apart(supplier, code, phone) else supplier end,
    date, due, total, own + settled, total - own - settled, greatest(0, today - due),
    case when due < today then 'overdue' when due <= today + 7 then 'due_soon' else 'open' end
  from (
    select queued.*, settled, code, phone, coalesce(known.name, min(queued.name) over (partition by account)) as supplier
    from queued
    cross join lateral (select greatest(0, least(total - own, left_of_pool)) as settled) as it
    left join public.suppliers as known on known.id = account
    where own + settled < total
  ) as open
  window same as (partition by supplier);
end $$;

-- What is owed by now, in all and to each supplier.
create function public.payables() returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
begin
  return (
    with suppliers as materialized (
      select account, supplier, sum(remaining) as outstanding,
        coalesce(sum(remaining) filter (where status = 'overdue'), 0) as overdue,
        coalesce(sum(remaining) filter (where status = 'due_soon'), 0) as due_soon,
        count(*) filter (where status = 'overdue') as overdue_bills,
        jsonb_build_object(
          'current', coalesce(sum(remaining) filter (where "daysOverdue" = 0), 0),
          'd1_30', coalesce(sum(remaining) filter (where "daysOverdue" between 1 and 30), 0),
          'd31_60', coalesce(sum(remaining) filter (where "daysOverdue" between 31 and 60), 0),
          'd61_90', coalesce(sum(remaining) filter (where "daysOverdue" between 61 and 90), 0),
          'd90plus', coalesce(sum(remaining) filter (where "daysOverdue" > 90), 0)) as buckets
      from app.open_bills() group by account, supplier
    )
    select jsonb_build_object(
      'rows', coalesce(jsonb_agg(
        jsonb_build_object(
          'account', account, 'supplier', supplier, 'outstanding', outstanding, 'overdue', overdue, 'buckets', buckets)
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
language plpgsql stable set search_path = '' set jit = off as $$
begin
  return (
    with open as materialized (
      select * from app.open_bills(p_supplier) where p_status is null or status = p_status
    ),
    page as (
      select *, exists (
        select from public.purchases where id = open.id and currency_code <> 'SAR') as abroad
      from open order by due, date, number, id limit p_limit offset p_offset
    )
    select jsonb_build_object(
      'rows', coalesce(jsonb_agg(page order by due, date, number, id), '[]'), 'count', (select count(*) from open))
    from page);
end $$;

-- Whoever settles an account with a supplier comes after whoever does so at the same moment.
create function app.lock_creditor(p_tenant uuid, p_account text) returns void
language sql set search_path = '' as $$
  select pg_advisory_xact_lock(hashtextextended(concat_ws(' ', p_tenant, 'pays', p_account), 0))
$$;

-- Records a payment to a supplier and takes the money out of the cash book; "terminal" names its bank account. Sent again with the same id, it is paid once.
-- More than is owed is only taken as an advance, or where it settles bills in foreign currency at another rate:
-- "p_settles" is what was owed then.
create function public.pay_supplier(p_payment jsonb, p_advance boolean default false, p_settles numeric default null)
returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  payment public.supplier_payments := jsonb_populate_record(null::public.supplier_payments, p_payment);
  stored public.supplier_payments;
  owed numeric;
  abroad numeric;
  difference numeric;
begin
  perform app.demand('approve:finance', 'view:treasury_bank', 'view:journal');
  payment.tenant_id := app.tenant_id();
  payment.created_at := now();
  payment.amount := round(payment.amount, 2);
  select p_id, p_name into payment.supplier_id, payment.supplier_name
  from app.find_party(payment.tenant_id, 'supplier', payment.supplier_id, payment.supplier_name);
  -- After an advance there can be nothing left to pay but the difference.
  if ((payment.amount > 0 or p_settles is not null and payment.amount = 0) and trim(payment.supplier_name) <> '') is not true then
    raise exception 'bad_payment' using errcode = 'check_violation';
  end if;
  if p_settles is not null then
    stored := app.already_stored(payment, 'amount');
    if payment.amount <> (select -amount from public.cashbox where id = stored.id) then
      raise exception 'saved_before: حُفظ من قبل دون آخر تعديل';
    end if;
  else
    stored := app.already_stored(payment);
  end if;
  if stored.id is null then
    -- Two who pay one bill at the same moment come one after the other.
    perform app.lock_creditor(payment.tenant_id, app.account_of(payment.supplier_id, payment.supplier_name));
    select coalesce(sum(remaining), 0), coalesce(sum(open.total) filter (where currency_code <> 'SAR'), 0) into owed, abroad
    from app.open_bills(coalesce(payment.supplier_id, payment.supplier_name)) as open
    left join public.purchases as bill on bill.id = open.id and bill.tenant_id = payment.tenant_id
    where payment.purchase_id is null or open.id = payment.purchase_id;
    if p_settles is not null then
      difference := app.exchange_difference(owed, p_settles, payment.amount, abroad);
      payment.amount := owed;
    elsif not p_advance and payment.amount > owed then
      raise exception 'more_than_owed: المبلغ يتجاوز المستحق';
    end if;
    insert into public.supplier_payments values (payment.*) returning * into stored;
    insert into public.cashbox (
      id, description, amount, difference, method, ref, date, document_kind, document_id, party_kind, party_id, party_name,
      terminal)
    values (
      payment.id, app.cashbook_prefixes() ->> 'supplier_payment' || payment.supplier_name,
      coalesce(difference, 0) - payment.amount, difference, payment.method, coalesce(payment.ref, ''), payment.date,
      'supplier_payments', payment.id, 'supplier', payment.supplier_id, payment.supplier_name,
      nullif(trim(p_payment ->> 'terminal'), ''));
  else
    perform app.check_not_returned(stored.id);
  end if;
  return jsonb_build_object(
    'payment', to_jsonb(stored),
    'movement', (select to_jsonb(movement) from public.cashbox as movement where id = stored.id));
end $$;

-- Takes back a payment to a supplier, or from a customer, that was entered by mistake, also one of an instalment. What came
-- with another document, such as a voucher or a cheque, goes back with that.
create function public.take_back_payment(p_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  movement public.cashbox;
begin
  perform app.demand('approve:finance');
  select * into movement from public.cashbox where id = p_id and tenant_id = app.tenant_id() for update;
  if movement.id is null then
    perform app.refuse();
  elsif not app.stands_alone(movement) then
    raise exception 'payment_of_document: هذه الدفعة من مستند آخر، وتُلغى معه';
  end if;
  perform app.return_payment(movement.tenant_id, p_id);
  -- The line of the bank's statement from which it was booked can be booked anew.
  update public.cashbox set reconciled = true, statement_line = ''
  where tenant_id = movement.tenant_id and id in (p_id, p_id || '/void') and app.line_of(movement.tenant_id, p_id) is not null;
  return jsonb_build_object(
    'payment', (select to_jsonb(back) from public.supplier_payments as back where id = p_id || '/void'),
    'movement', (select to_jsonb(back) from public.cashbox as back where id = p_id || '/void'));
end $$;

-- Accounts ------------------------------------------------------------------------------------------------------------

-- What changes the debt to a supplier, or that of a customer. A document that was paid on the spot stands in accounts with
-- its payment behind it, and so changes nothing.
create type app.account_entry as (
  party_id text, party text, -- whose account it is in
  date date, kind text, ref text, "desc" text, note text, debit numeric, credit numeric,
  sort integer, -- among the lines of a day; a payment on the spot comes after all of them, a refund after its own
  counts_as text, -- the total of a statement that it counts in
  paid_as text, method text -- the kind of that payment, if there was one, and how it was paid
);

-- The account of one party for a period. `p_entries` names the function that tells its entries, or those of all for null;
-- `p_totals` has all totals at 0. `p_sign` is -1 where what is owed stands on the credit side.
create function app.account_statement(
  p_entries text, p_sign integer, p_totals jsonb, p_account text, p_from date, p_to date
) returns json
language plpgsql stable set search_path = '' set work_mem = '32MB' as $$
declare
  answer json;
begin
  execute format(
    $query$
      with lines as materialized (
        select date, ref, paid_as is not null as at_once,
          case when pays then paid_as else kind end as kind,
          case when pays then method else "desc" end as "desc",
          case when not pays then note end as note,
          case when pays then credit else debit end as debit,
          case when pays then debit else credit end as credit,
          case when not pays then counts_as when paid_as <> 'refund' then 'payments' end as counts_as,
          row_number() over account as place,
          sum(case when pays then credit - debit else debit - credit end * $1) over account as balance
        from app.%I($3) join (values (false), (true)) as line (pays) on not pays or paid_as is not null
        where $3 is not null and ($5 is null or date <= $5)
        window account as (
          order by date, sort + (pays and paid_as <> 'refund')::integer, ref, pays rows unbounded preceding)
      ),
      opening as (
        select coalesce(sum((debit - credit) * $1), 0) as balance from lines where date < $4
      ),
      totals as (
        select counts_as, sum(debit) as debit, sum(credit) as credit
        from lines where $4 is null or date >= $4 group by counts_as
      ),
      sums as (
        select
          coalesce(sum(debit), 0) as debit, coalesce(sum(credit), 0) as credit,
          coalesce(jsonb_object_agg(counts_as, debit + credit) filter (where counts_as is not null), '{}') as named
        from totals
      )
      select json_build_object(
        'opening', balance, 'closing', balance + (debit - credit) * $1,
        'totals', $2 || named || jsonb_build_object('debit', debit, 'credit', credit),
        'rows', (
          select coalesce(json_agg(line), '[]')
          from (
            select date, kind, ref, "desc", note, debit, credit, at_once, balance
            from lines where $4 is null or date >= $4 order by place
          ) as line))
      from opening, sums
    $query$, p_entries)
  into answer using p_sign, p_totals, p_account, p_from, p_to;
  return answer;
end $$;

-- What the account of each party comes to, by the names as they are written.
create function app.account_sums(p_entries text, p_sign integer, p_from date, p_to date) returns table (
  party_id text, party text, opening numeric, debit numeric, credit numeric, closing numeric, moves bigint, last_date date
)
language plpgsql stable set search_path = '' set work_mem = '32MB' as $$
begin
  return query execute format(
    $query$
      select party_id, party, opening * $1, debit + at_once, credit + at_once, (opening + debit - credit) * $1, moves, last_date
      from (
        select party_id, party,
          coalesce(sum(debit - credit) filter (where paid_as is null and date < $2), 0) as opening,
          coalesce(sum(debit) filter (where paid_as is null and (date < $2) is not true), 0) as debit,
          coalesce(sum(credit) filter (where paid_as is null and (date < $2) is not true), 0) as credit,
          coalesce(sum(debit + credit) filter (where paid_as is not null and (date < $2) is not true), 0) as at_once,
          count(*) filter (where (date < $2) is not true) + count(paid_as) filter (where (date < $2) is not true) as moves,
          max(date) filter (where (date < $2) is not true) as last_date
        from app.%I(null) where $3 is null or date <= $3
        group by party_id, party
      ) as sums
    $query$, p_entries)
  using p_sign, p_from, p_to;
end $$;

-- All that was billed by, paid to and sent back to suppliers, or one of them. Like all such functions it is read in place
-- by the queries above, which leave out what they don't need.
do $define$ begin -- the hosted service's tool would take the first "end" of a body outside quotes for its last
create function app.supplier_entries(p_account text) returns setof app.account_entry
language sql stable
begin atomic
  select supplier_id, supplier_name, date, case number when '' then 'opened' else 'bill' end, number,
    case when number = '' then '' when payment_method = 'credit' then 'credit' else 'cash' end,
    null, 0, total, 1, 'bills', case when payment_method <> 'credit' then 'paid_at_purchase' end, payment_method
  from app.supplier_bills
  where tenant_id = (select app.tenant_id())
    and (p_account is null or app.account_of(supplier_id, supplier_name) = p_account)
  union all
  select supplier_id, supplier_name, date, kind, coalesce(ref, ''), method, null, round(amount, 2), 0, 3,
    case when kind <> 'opened' then kind || 's' end,
    null, null
  from app.supplier_credits
  where tenant_id = (select app.tenant_id())
    and (p_account is null or app.account_of(supplier_id, supplier_name) = p_account);
end;
end $define$;

-- What a supplier holds of the company's: for goods that went back, or as an advance. As far as he bills in foreign currency,
-- rates can have moved until it comes back.
create function app.held_by_supplier(p_account text, out held numeric, out abroad numeric)
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  held := greatest(0, (select sum(debit - credit) from app.supplier_entries(p_account) where paid_as is null));
  abroad := case when exists (
    select from public.purchases
    where tenant_id = company and app.account_of(supplier_id, supplier_name) = p_account and currency_code <> 'SAR'
    union all
    select from public.purchase_orders
    where tenant_id = company and app.account_of(supplier_id, supplier_name) = p_account and currency_code <> 'SAR')
    then held else 0 end;
end $$;

create function public.supplier_held_abroad(p_supplier text) returns numeric
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:treasury_bank', 'view:journal');
  return (app.held_by_supplier(app.account_asked('supplier', p_supplier))).abroad;
end $$;

-- Whoever has an open account stays in the register: nobody else could open it. Names the function that tells its entries.
create function app.keep_debtor() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  balance numeric;
begin
  execute format('select abs(coalesce(sum(debit - credit), 0)) from app.%I($1) where paid_as is null', tg_argv[0])
    into balance using old.id;
  if balance > 0.009 then
    raise exception 'account_open: % ريال في حساب % لم تُسوَّ بعد', round(balance, 2), old.name;
  end if;
  return old;
end $$;
create trigger account_open before delete on public.suppliers
  for each row when (current_user = 'authenticated') execute function app.keep_debtor('supplier_entries');

-- A supplier's account for a period. What is above 0 is owed to them.
create function public.supplier_statement(p_supplier text, p_from date default null, p_to date default null) returns json
language sql stable security definer set search_path = '' as $$
  select app.account_statement(
    'supplier_entries', -1, '{"bills": 0, "payments": 0, "returns": 0}', app.account_asked('supplier', p_supplier),
    p_from, p_to)
$$;

-- The accounts of all suppliers for a period, the largest balance first.
create function public.supplier_balances(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  return (
    with balances as (
      select app.account_of(party_id, party) as account, coalesce(min(known.name), min(party)) as supplier,
        min(code) as code, min(phone) as phone,
        sum(opening) as opening, sum(debit) as debit, sum(credit) as credit, sum(closing) as closing, sum(moves) as moves,
        max(last_date) as "lastDate"
      from app.account_sums('supplier_entries', -1, p_from, p_to)
      left join public.suppliers as known on known.id = party_id
      where party <> '' group by 1
    ),
    named as (
      select *, case when count(*) over (partition by supplier) > 1 then app.told_apart(supplier, code, phone) else supplier end
        as called
      from balances
    )
    select coalesce(jsonb_agg(to_jsonb(named) - '{code,phone,called}'::text[] || jsonb_build_object('supplier', called)
      order by abs(closing) desc, called), '[]')
    from named);
end $$;
