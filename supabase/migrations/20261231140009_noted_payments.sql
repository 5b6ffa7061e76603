-- A sale of the operator's is invoiced once and paid once, whichever of the two he enters first and whatever he entered it by.

-- The unpaid invoice that a payment which he noted himself may be for, also one that he wrote up to a month later, and whether it
-- surely is: what credit notes left of it, for the same plan, written no later than two weeks after. What a customer pays every
-- month is the same each time. Where none surely is, the oldest that he owes.
create function app.owed_invoice(p_payment public.platform_revenue, out id text, out number text, out settled boolean)
language sql stable set search_path = '' as $$
  select invoice.id, invoice.number,
    invoice.total - credited.total = p_payment.amount and coalesce(invoice.plan = p_payment.plan, true)
      and issue_date <= p_payment.date + 14 as settled
  from public.platform_invoices as invoice cross join app.credited(invoice.id) as credited
  where p_payment.source = 'manual' and kind = 'invoice' and status = 'issued' and invoice.total > credited.total
    and lower(customer_email) = p_payment.tenant_email and issue_date <= p_payment.date + 31
  order by settled desc, issue_date, number limit 1
$$;

-- Notes which payment an invoice was paid by: it counts with the whole total, and what was credited before is taken off from
-- that day on.
create function app.settle_platform_invoice(p_invoice text, p_payment text, p_method text, p_reference text) returns void
language plpgsql set search_path = '' as $$
declare
  invoice public.platform_invoices;
  day date;
begin
  select * into invoice from public.platform_invoices where id = p_invoice for update;
  update public.platform_revenue
  set amount = invoice.total, credited = (app.credited(p_invoice)).total, plan = coalesce(plan, invoice.plan)
  where id = p_payment
  returning date into day;
  update public.platform_invoices set counted_on = greatest(issue_date, day)
  where original_id = p_invoice and kind = 'credit_note';
  update public.platform_invoices
  set status = 'paid', paid_at = day, payment_method = p_method, payment_ref = p_reference, revenue_id = p_payment
  where id = p_invoice;
  perform app.owner_audit(
    'invoice_paid', invoice.number, jsonb_build_object('amount', invoice.total, 'method', p_method));
end $$;

-- Issues the invoices of payments that have none, the oldest first: of the one that is named, or of the next 200. What the
-- operator entered himself pays the invoice that it settles: another would tell of the same sale. Where it may be for one that
-- isn't settled by it, only he knows, so it gets an invoice of its own when it is named. Tells how many; one that is named and
-- has its invoice counts too, since whoever got no answer asks again.
create or replace function public.platform_invoice_payments(p_payment text, p_publisher jsonb) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  payment public.platform_revenue;
  invoice public.platform_invoices;
  owed text;
  is_settled boolean;
  issued integer := 0;
begin
  perform app.demand_operator();
  -- One console after the other, so that none finds payments that another is invoicing.
  perform pg_advisory_xact_lock('public.platform_invoices'::regclass::integer, 0);
  for payment in
    select * from public.platform_revenue as waiting
    where invoice_net is null and amount > 0 and (id = p_payment or p_payment is null
      and not exists (select from app.owed_invoice(waiting) as owed where not owed.settled))
    order by date, created_at, id limit 200 for update
  loop
    select id, settled into owed, is_settled from app.owed_invoice(payment);
    if is_settled then
      perform app.settle_platform_invoice(owed, payment.id, payment.method, payment.reference);
      issued := issued + 1;
      continue;
    end if;
    -- One before it in this round settled what it seemed to be for.
    continue when owed is not null and p_payment is null;
    invoice := null;
    invoice.status := 'paid';
    invoice.issue_date := payment.date;
    invoice.customer_email := payment.tenant_email;
    invoice.plan := payment.plan;
    invoice.payment_method := payment.method;
    invoice.payment_ref := payment.reference;
    invoice.paid_at := payment.date;
    invoice.revenue_id := payment.id;
    perform app.issue_platform_invoice(invoice, payment.amount, true, p_publisher);
    issued := issued + 1;
  end loop;
  if issued = 0 and p_payment is not null then
    if not exists (select from public.platform_revenue where id = p_payment and invoice_net is not null) then
      raise exception 'no_payment_to_invoice';
    end if;
    return 1;
  end if;
  return issued;
end $$;

-- The payments that wait for an invoice, and which of them wait for the operator himself, with the invoice that they may be for.
create or replace function public.platform_invoice_queue() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    with waiting as materialized (
      select payment.id, date, created_at, tenant_email, amount, case when not settled then owed.number end as owed
      from public.platform_revenue as payment left join lateral app.owed_invoice(payment) as owed on true
      where invoice_net is null and amount > 0
    )
    select jsonb_build_object(
      'count', count(*),
      'unclear', count(owed),
      'first_day', min(date),
      'payments', (
        select coalesce(jsonb_agg(payment), '[]') from (
          select id, date, tenant_email, amount, owed
          from waiting order by date desc, created_at desc, id desc limit 8) as payment))
    from waiting);
end $$;

-- Notes that an invoice was paid. A payment of that sum which the operator noted within two weeks of that day, and that has no
-- invoice, is the one; otherwise it joins the others. The same sent again is done already, whichever of the two days it has.
create or replace function public.platform_record_invoice_payment(
  p_invoice text, p_date date, p_method text, p_ref text
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  invoice public.platform_invoices;
  payment text;
  reference constant text := nullif(trim(p_ref), '');
  rest numeric;
begin
  perform app.demand_operator();
  perform pg_advisory_xact_lock('public.platform_invoices'::regclass::integer, 0);
  invoice := app.take_platform_invoice(p_invoice);
  rest := invoice.total - (app.credited(p_invoice)).total;
  if invoice.status = 'paid' and abs(invoice.paid_at - p_date) <= 14 and invoice.payment_method = p_method
    and invoice.payment_ref is not distinct from reference
  then
    return;
  elsif invoice.status = 'paid' then
    raise exception 'invoice_is_paid';
  elsif rest <= 0 then
    raise exception 'invoice_is_credited';
  elsif p_method in ('bank_transfer', 'cash', 'other') is not true then
    raise exception 'bad_method' using errcode = 'check_violation';
  end if;
  select id into payment from public.platform_revenue
  where invoice_net is null and source = 'manual' and tenant_email = lower(invoice.customer_email)
    and amount = rest and abs(date - p_date) <= 14
  order by abs(date - p_date), created_at, id limit 1 for update;
  if payment is null then
    insert into public.platform_revenue (date, tenant_email, plan, amount, method, reference)
    values (p_date, invoice.customer_email, invoice.plan, invoice.total, p_method, reference)
    returning id into payment;
  end if;
  perform app.settle_platform_invoice(p_invoice, payment, p_method, reference);
end $$;

-- What a line seems to be that the books hold already: a free payment or expense of its amount up to three weeks away, since
-- what comes every month has the same each time; and the unpaid invoice whose number it names, or whose sum it has, if it names
-- the customer or no other invoice waits for that sum. Customers pay the same sums, too: the sum alone leads to no invoice where
-- a payment of it waits for its line. Who books such a line anew has it twice.
create or replace function public.platform_bank_known(p_line text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  line public.platform_bank_lines;
  words text;
  entry jsonb;
begin
  perform app.demand_operator();
  select * into line from public.platform_bank_lines where id = p_line;
  words := concat_ws(' ', line.reference, line.description);
  select app.bank_entry(line.entry_kind, booked.id) into entry
  from (
    select id, created_at, date, method from public.platform_revenue
    where line.entry_kind = 'revenue' and line.amount in (amount, amount - credited)
    union all
    select id, created_at, date, pay_method from public.platform_expenses
    where line.entry_kind = 'expense' and amount = -line.amount
  ) as booked
  where abs(date - line.line_date) <= 21 and (date = line.line_date or method is distinct from 'cash') and not exists (
    select from public.platform_bank_lines
    where status = 'matched' and matched_kind = line.entry_kind and matched_id = booked.id)
  order by abs(date - line.line_date), created_at, id limit 1;
  return jsonb_build_object('entry', entry, 'invoice', (
    select jsonb_build_object('id', id, 'number', number, 'total', total, 'credited', credited)
    from (
      select *, count(*) filter (where has_sum) over () as alike
      from (
        select id, number, total, credited, total - credited = line.amount as has_sum,
          customer_name <> '' and strpos(app.name_key(words), app.name_key(customer_name)) > 0
            and lower(customer_email) is distinct from entry ->> 'name' as names_customer,
          number in (
            select 'INV-' || lpad(named[1], 7, '0')
            from regexp_matches(words, 'INV\W*0*(\d{1,7})(?!\d)', 'gi') as named) as is_named
        from public.platform_invoices cross join lateral (select (app.credited(id)).total as credited) as notes
        where line.amount > 0 and kind = 'invoice' and status = 'issued' and total > credited
      ) as unpaid
    ) as unpaid
    where is_named or has_sum and (names_customer or alike = 1 and entry is null)
    order by is_named desc, names_customer desc, number limit 1));
end $$;
