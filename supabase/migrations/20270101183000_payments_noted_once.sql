-- Each payment of the operator's customers counts once, and as itself.

-- Notes that an invoice was paid. A payment of that sum which the operator noted, and that has no invoice, is the one where it has
-- the same reference and lies within two weeks; where one of the two has none, only that of the same day, since a customer pays the
-- same every month. What a line of the bank tells of ("p_line") isn't what another line brought. Otherwise the payment joins the
-- others. The same sent again is done already, whichever of the two days it has.
drop function public.platform_record_invoice_payment(text, date, text, text);
create function public.platform_record_invoice_payment(
  p_invoice text, p_date date, p_method text, p_ref text, p_line text default null
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  invoice public.platform_invoices;
  payment text;
  reference constant text := nullif(trim(p_ref), '');
  ours constant text := lower(reference);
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
  select id into payment
  from public.platform_revenue as noted cross join lateral lower(nullif(trim(noted.reference), '')) as theirs
  where invoice_net is null and source = 'manual' and tenant_email = lower(invoice.customer_email) and amount = rest
    -- Banks add to references.
    and coalesce((strpos(ours, theirs) > 0 or strpos(theirs, ours) > 0) and abs(date - p_date) <= 14, date = p_date)
    and (p_line is null or not exists (
      select from public.platform_bank_lines where matched_kind = 'revenue' and matched_id = noted.id and id <> p_line))
  order by ours is null or theirs is null, abs(date - p_date), created_at, id limit 1 for update of noted;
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
-- a payment of it waits for its line. Who books such a line anew has it twice. So does who books a part of a payment that was noted
-- whole: a line that names a paid invoice of more is told as well.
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
    select jsonb_build_object(
      'id', id, 'number', number, 'total', total, 'credited', credited, 'paid', status = 'paid')
    from (
      select *, count(*) filter (where has_sum) over () as alike
      from (
        select id, number, status, total, credited, total - credited = line.amount as has_sum,
          customer_name <> '' and strpos(app.name_key(words), app.name_key(customer_name)) > 0
            and lower(customer_email) is distinct from entry ->> 'name' as names_customer,
          number in (
            select 'INV-' || lpad(named[1], 7, '0')
            from regexp_matches(words, 'INV\W*0*(\d{1,7})(?!\d)', 'gi') as named) as is_named
        from public.platform_invoices cross join lateral (select (app.credited(id)).total as credited) as notes
        where line.amount > 0 and kind = 'invoice' and total > credited
          and (status = 'issued' or status = 'paid' and total - credited > line.amount)
      ) as known
    ) as known
    where is_named and (status = 'issued' or entry is null)
      or has_sum and (names_customer or alike = 1 and entry is null)
    order by status = 'issued' desc, is_named desc, names_customer desc, number limit 1));
end $$;
