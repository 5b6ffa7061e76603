-- How much customers may owe, and who lets them owe more. Debts go by the name on invoices and in the cash book, so a limit
-- holds for all that is owed under a name.

-- The debts of one customer are found without reading those of all.
create index on public.invoices (tenant_id, customer_name);
create index on public.customers (tenant_id, name);
do $$
declare
  prefix constant text := app.cashbook_prefixes() ->> 'collection';
begin
  -- By the very words that app.debts reads.
  execute format(
    'create index cashbox_collections on public.cashbox (tenant_id, substr(description, %s)) where description like %L',
    length(prefix) + 1, prefix || '%');
end $$;

-- What a customer may owe and does owe. Whoever is nobody's customer yet, or has no limit, may owe any amount. Where an
-- administrator accepted quotes over the limit, what they came to may still be invoiced, but for what was since.
create function app.credit_of(
  p_customer text, p_id text default null, out credit_limit numeric, out outstanding numeric, out granted numeric
) language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  known_as constant text := app.known_as(p_customer, 'customers');
begin
  select min(customer.credit_limit) into credit_limit
  from public.customers as customer where tenant_id = company and (name = known_as or id = p_id);

  outstanding := coalesce((select debt.outstanding from app.debts(known_as) as debt), 0);

  select greatest(0, max(accepted - (
    select coalesce(sum(amount), 0) from app.names_of(known_as) join app.credit_documents on customer_name = written
    where named_at <@ borne and written_at >= decided_at)))
  into granted
  from (
    select decided_at, sum(total) over (order by decided_at desc) as accepted
    from app.names_of(known_as) join public.sales_quotes on customer_name = written and created_at <@ borne
    where tenant_id = company and status = 'accepted' and credit_override_reason is not null
  ) as exceptions;
end $$;

create function app.refuse_credit() returns void
language plpgsql set search_path = '' as $$
begin
  raise exception 'over_credit_limit: يتجاوز هذا حد ائتمان العميل، ويلزمه استثناء من المدير العام';
end $$;

-- Invoices -----------------------------------------------------------------------------------------------------------

-- One credit sale to a customer after the other, so that two at the same moment don't both take the last of its limit. What
-- a debit note charges is owed as well.
create function app.check_credit_sale() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  known_as constant text := app.known_as(new.customer_name, 'customers');
  by_id text;
  credit record;
begin
  if tg_table_name = 'invoices' then
    by_id := new.customer_id;
  else
    select customer_id into by_id from public.invoices where id = new.invoice_id;
  end if;
  perform from public.customers
  where tenant_id = new.tenant_id and (name = known_as or id = by_id) and credit_limit is not null
  order by id for no key update;
  if found and not app.may('admin') then
    credit := app.credit_of(new.customer_name, by_id);
    if coalesce(new.total_functional, new.total) > greatest(credit.credit_limit - credit.outstanding, credit.granted) then
      perform app.refuse_credit();
    end if;
  end if;
  return new;
end $$;

create trigger credit_limit before insert on public.invoices
  for each row when (new.payment_method = 'credit') execute function app.check_credit_sale();
create trigger credit_limit before insert on public.invoice_notes
  for each row when (new.type = 'debit' and new.payment_method = 'credit') execute function app.check_credit_sale();

-- For pages ----------------------------------------------------------------------------------------------------------

-- Whether a customer's credit allows a sale, before it is promised.
create function public.customer_credit(p_customer text, p_id text default null) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object('limit', credit_limit, 'outstanding', outstanding, 'granted', coalesce(granted, 0))
  from app.credit_of(p_customer, p_id)
$$;

-- All customers with a limit, and what they owe.
create function public.credit_watch() returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', id, 'name', name, 'limit', credit_limit, 'outstanding', coalesce(outstanding, 0)) order by created_at desc, id), '[]')
  from public.customers left join app.debts() on customer = name
  where tenant_id = (select app.tenant_id()) and credit_limit is not null
$$;

-- What a customer has brought in so far, when it last bought, and what it owes.
create function public.customer_lifetime_figures(p_customer text) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'ltv', coalesce(sum(coalesce(total_functional, total)), 0) + (
      select coalesce(sum(case type when 'credit' then -1 else 1 end * coalesce(total_functional, total)), 0)
      from app.names_of(p_customer) join public.invoice_notes as note on customer_name = written
      where tenant_id = (select app.tenant_id())
        and (select created_at from public.invoices where id = note.invoice_id) <@ borne),
    'lastPurchaseDate', max(date) filter (where total - 0.01 > coalesce((
      select sum(note.total) from public.invoice_notes as note
      where note.tenant_id = invoice.tenant_id and invoice_id = invoice.id and type = 'credit'), 0)),
    'outstandingCredit', (select coalesce(max(outstanding), 0) from app.debts(p_customer)))
  from app.names_of(p_customer) join public.invoices as invoice on customer_name = written and created_at <@ borne
  where tenant_id = (select app.tenant_id()) and status = 'active'
$$;
