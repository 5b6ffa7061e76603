-- How much customers may owe, and who lets them owe more. Debts go by the name on invoices and in the cash book, so a limit
-- holds for all that is owed under the names of a customer, or of several who are spelled alike.

-- The debts of one customer are found without reading those of all.
create index on public.invoices (tenant_id, customer_name);
create index on public.customers (tenant_id, name);
create index on public.customers (tenant_id, app.supplier_key(company_name));
create index cashbox_collections on public.cashbox (tenant_id, party_name)
where party_kind = 'customer' and coalesce(document_kind, '') not in ('invoices', 'invoice_notes');
create index cashbox_payers on public.cashbox (tenant_id, app.supplier_key(party_name))
where party_kind = 'customer' and coalesce(document_kind, '') not in ('invoices', 'invoice_notes');
do $$
declare
  prefix constant text := app.cashbook_prefixes() ->> 'collection';
begin
  -- By the very words that app.debts reads.
  execute format(
    'create index cashbox_told_collections on public.cashbox (tenant_id, substr(description, %1$s))
       where party_kind is null and document_kind is null and description like %2$L;
     create index cashbox_told_payers on public.cashbox (tenant_id, app.supplier_key(substr(description, %1$s)))
       where party_kind is null and document_kind is null and description like %2$L',
    length(prefix) + 1, prefix || '%');
end $$;

-- The customers whom a name on a document means, and the one of an id. A name that is nobody's own can be that of a
-- customer's company.
create function app.customers_called(p_name text, p_id text default null) returns setof public.customers
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  key constant text := app.supplier_key(app.known_as(p_name, 'customers'));
begin
  return query select * from public.customers where tenant_id = company and (id = p_id or app.supplier_key(name) = key);
  if not found then
    return query
      select * from public.customers where tenant_id = company and key <> '' and app.supplier_key(company_name) = key;
  end if;
end $$;

-- What a customer may owe and does owe. Whoever is nobody's customer yet, or has no limit, may owe any amount. Where an
-- administrator accepted quotes over the limit, what they came to may still be invoiced, but for what was since.
create function app.credit_of(
  p_customer text, p_id text default null, out credit_limit numeric, out outstanding numeric, out granted numeric
) language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  names text[];
begin
  select min(customer.credit_limit), array_agg(name) || array_agg(company_name) into credit_limit, names
  from app.customers_called(p_customer, p_id) as customer;
  names := array(
    select distinct name from unnest(names || app.known_as(p_customer, 'customers')) as name where name <> '');

  outstanding := (select coalesce(sum(debt.outstanding), 0) from unnest(names) as name, app.debts(name) as debt);
  -- What is open of foreign documents, the newest of all, counts by the rate of limits.
  outstanding := outstanding + (
    select coalesce(round(sum((weight - 1) * least(amount, greatest(0, outstanding - newer))), 2), 0)
    from (
      select amount, app.limit_rate(currency_code, exchange_rate) / exchange_rate as weight,
        sum(amount) over (order by day desc, written_at desc rows unbounded preceding) - amount as newer
      from unnest(names) as name, app.names_of(name) join app.credit_documents on customer_name = written
      where named_at <@ borne
    ) as documents
    where weight > 1);

  select greatest(0, max(accepted - (
    select coalesce(sum(amount * greatest(1, app.limit_rate(currency_code, exchange_rate) / exchange_rate)), 0)
    from unnest(names) as name, app.names_of(name) join app.credit_documents on customer_name = written
    where named_at <@ borne and written_at >= decided_at)))
  into granted
  from (
    select decided_at, sum(total) over (order by decided_at desc) as accepted
    from unnest(names) as name,
      app.names_of(name) join public.sales_quotes on customer_name = written and created_at <@ borne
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
  by_id text;
  credit record;
begin
  if tg_table_name = 'invoices' then
    by_id := new.customer_id;
  else
    select customer_id into by_id from public.invoices where id = new.invoice_id;
  end if;
  perform from public.customers
  where id = any (array(select id from app.customers_called(new.customer_name, by_id))) and credit_limit is not null
  order by id for no key update;
  if found and not app.may('admin') then
    credit := app.credit_of(new.customer_name, by_id);
    if new.total * app.limit_rate(new.currency_code, new.exchange_rate) > greatest(credit.credit_limit - credit.outstanding, credit.granted) then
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
language sql stable set search_path = '' set jit = off as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', id, 'name', name, 'limit', credit_limit, 'outstanding', coalesce(outstanding, 0)) order by created_at desc, id), '[]')
  from public.customers
  left join (
    select id as debtor, sum(outstanding) as outstanding
    from (select id, name from public.customers union select id, company_name from public.customers) as known
    join app.debts() on customer = name
    group by id
  ) as debts on debtor = id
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
