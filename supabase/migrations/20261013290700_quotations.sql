-- Quotations and sales contracts: written as drafts, sent to the customer, then accepted, rejected or expired. Each step is
-- taken once, by the status that is stored, and what was decided stays.

create trigger quote_number before insert on public.sales_quotes
  for each row when (new.number is null and new.kind = 'quote') execute function app.give_number('Q-YYYY-', 4);
create trigger contract_number before insert on public.sales_quotes
  for each row when (new.number is null and new.kind = 'contract') execute function app.give_number('C-YYYY-', 4);
create unique index on public.sales_quotes (tenant_id, number);
create index on public.sales_quotes (tenant_id) where status in ('draft', 'sent');

-- Stores a draft. What it comes to is shown by the form before (quoteTotals in quotations.ts), to the same halala.
create function public.save_quote(p_quote jsonb) returns public.sales_quotes
language plpgsql security definer set search_path = '' as $$
declare
  quote public.sales_quotes;
  stored public.sales_quotes;
begin
  perform app.demand('view:sales');
  quote := jsonb_populate_record(null::public.sales_quotes, p_quote);
  quote.tenant_id := app.tenant_id();
  quote.created_at := now();
  quote.created_by := app.signer(quote.created_by);
  quote.number := null;
  quote.status := 'draft';
  quote.decided_by := null;
  quote.decided_at := null;
  quote.credit_override_reason := null;

  select
    jsonb_agg(jsonb_build_object('description', trim(description), 'qty', pieces, 'price', riyals) order by place),
    sum(round(pieces * app.halalas(riyals::float8))) * 0.01
  into quote.lines, quote.subtotal
  from rows from (jsonb_to_recordset(quote.lines) as (description text, qty text, price text))
    with ordinality as line (description, qty, price, place)
  cross join lateral (select app.figure(qty) as pieces, app.figure(price) as riyals) as figures
  where trim(description) <> '' and pieces > 0 and riyals >= 0;
  if quote.subtotal > 0 is not true or jsonb_array_length(quote.lines) <> jsonb_array_length(p_quote -> 'lines') then
    raise exception 'bad_line' using errcode = 'check_violation';
  end if;
  quote.vat := app.vat_on(quote.subtotal);
  quote.total := quote.subtotal + quote.vat;

  stored := app.already_stored(quote, 'number', 'status', 'customer_name', 'decided_at', 'credit_override_reason');
  if stored.id is null then
    select name into quote.customer_name from public.customers
    where id = quote.customer_id and tenant_id = quote.tenant_id;
    if not found then
      raise exception 'customer_gone: لم يعد هذا العميل في السجل';
    end if;
    insert into public.sales_quotes values (quote.*) returning * into stored;
  end if;
  return stored;
end $$;

-- Takes a quote to its next status. Beyond the customer's credit limit only an administrator accepts it, and says why.
create function public.move_quote(p_id text, p_status text, p_by text, p_reason text default null)
returns public.sales_quotes
language plpgsql security definer set search_path = '' as $$
declare
  quote public.sales_quotes;
  lapsed boolean;
  credit record;
  reason text;
begin
  perform app.demand('view:sales');
  select * into quote from public.sales_quotes where id = p_id and tenant_id = app.tenant_id() for update;
  lapsed := quote.status = 'sent' and coalesce(quote.valid_until < app.riyadh_day(), false);
  if quote.id is null then
    perform app.refuse();
  elsif quote.status = p_status then
    return quote; -- Sent again by a page that got no answer, or by a colleague.
  elsif (quote.status, p_status, lapsed) not in (
    ('draft', 'sent', false), ('draft', 'rejected', false), ('sent', 'accepted', false), ('sent', 'expired', true),
    ('sent', 'rejected', false), ('sent', 'rejected', true)) then
    raise exception 'quote_moved_on: تغيّرت حالة العرض %', quote.number;
  end if;

  if p_status = 'accepted' then
    credit := app.credit_of(app.account_of(quote.customer_id, quote.customer_name));
    if quote.total > credit.credit_limit - credit.outstanding then
      reason := trim(p_reason);
      if reason is null or not app.may('admin') then
        perform app.refuse_credit();
      end if;
    end if;
  end if;

  update public.sales_quotes
  set status = p_status, decided_by = app.signer(p_by), decided_at = now(), credit_override_reason = reason
  where id = quote.id returning * into quote;
  return quote;
end $$;

-- A page of the quotes, the newest first, those alone whose number or customer holds what was typed.
create function public.quotes_page(
  p_q text default null, p_limit integer default 20, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language sql stable set search_path = ''
return app.list_page(
  'public.sales_quotes', app.holds_typed(p_q, 'number', 'customer_name'), 'created_at desc', p_limit, p_offset, p_sums);

-- How many quotes wait for an answer, or to be sent.
create function public.undecided_quotes() returns integer
language sql stable set search_path = '' as $$
  select count(*)::integer from public.sales_quotes
  where tenant_id = (select app.tenant_id()) and status in ('draft', 'sent')
$$;
