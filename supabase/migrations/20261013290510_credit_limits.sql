-- How much customers may owe, and who lets them owe more.

-- What an account may owe and does owe. Below 0 it has paid ahead, and may buy for that as well. Whoever is nobody's customer
-- yet, or has no limit, may owe any amount. Where an administrator accepted quotes over the limit, what they came to may still
-- be invoiced, but for what was since.
create function app.credit_of(
  p_account text, out credit_limit numeric, out outstanding numeric, out granted numeric
) language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  credit_limit := (
    select round(customer.credit_limit, 2) from public.customers as customer where id = p_account and tenant_id = company);
  outstanding := coalesce((select debt.outstanding from app.debts(p_account, p_settled => true) as debt), 0);
  -- What is open of foreign documents, the newest of all, counts by the rate of limits.
  outstanding := outstanding + (
    select coalesce(round(sum((weight - 1) * least(amount, greatest(0, outstanding - newer))), 2), 0)
    from (
      select amount, app.limit_rate(currency_code, exchange_rate) / exchange_rate as weight,
        sum(amount) over (order by day desc, written_at desc rows unbounded preceding) - amount as newer
      from app.credit_documents where app.account_of(customer_id, customer_name) = p_account
    ) as documents
    where weight > 1);

  select greatest(0, max(accepted - (
    select coalesce(sum(amount * greatest(1, app.limit_rate(currency_code, exchange_rate) / exchange_rate)), 0)
    from app.credit_documents
    where app.account_of(customer_id, customer_name) = p_account and written_at >= decided_at)))
  into granted
  from (
    select decided_at, sum(total) over (order by decided_at desc) as accepted
    from public.sales_quotes
    where tenant_id = company and app.account_of(customer_id, customer_name) = p_account
      and status = 'accepted' and credit_override_reason is not null
  ) as exceptions;
end $$;

create function app.refuse_credit() returns void
language plpgsql set search_path = '' as $$
begin
  raise exception 'over_credit_limit: يتجاوز هذا حد ائتمان العميل، ويلزمه استثناء من المدير العام';
end $$;

-- Invoices -----------------------------------------------------------------------------------------------------------

-- One credit sale to a customer after the other, so that two at the same moment don't both take the last of its limit. What
-- a debit note charges is owed as well. VAT is rounded by line, so that what an exception was made for can come to some
-- halalas more: its last invoice may pass the rest by a riyal.
create function app.check_credit_sale() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  credit record;
begin
  perform from public.customers where id = new.customer_id and credit_limit is not null for no key update;
  if found and not app.may('admin') then
    credit := app.credit_of(new.customer_id);
    if new.total * app.limit_rate(new.currency_code, new.exchange_rate) > greatest(
      credit.credit_limit - credit.outstanding, case when credit.granted > 0 then credit.granted + 1 end)
    then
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
  from app.find_party(app.tenant_id(), 'customer', coalesce(p_id, p_customer), p_customer) as customer,
    app.credit_of(app.account_of(customer.p_id, customer.p_name))
$$;

-- All customers with a limit, and what they owe.
create function public.credit_watch() returns jsonb
language sql stable set search_path = '' set jit = off as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', id, 'name', name, 'limit', credit_limit, 'outstanding', coalesce(outstanding, 0)) order by created_at desc, id), '[]')
  from public.customers
  left join app.debts(p_settled => true) on account = id
  where tenant_id = (select app.tenant_id()) and credit_limit is not null
$$;

-- What a customer has brought in so far, when it last bought, and what it owes. It runs as its owner, because the policies of
-- the invoices would keep it from their index by accounts.
create function public.customer_lifetime_figures(p_customer text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  asked constant text := app.account_asked('customer', p_customer);
begin
  return (
    select jsonb_build_object(
      'ltv', coalesce(sum(coalesce(total_functional, total)), 0) + (
        select coalesce(sum(case type when 'credit' then -1 else 1 end * coalesce(total_functional, total)), 0)
        from public.invoice_notes
        where tenant_id = company and app.account_of(customer_id, customer_name) = asked),
      'lastPurchaseDate', max(date) filter (where total - 0.01 > coalesce((
        select sum(note.total) from public.invoice_notes as note
        where note.tenant_id = company and invoice_id = invoice.id and type = 'credit' and debit_note_id is null), 0)),
      'outstandingCredit', coalesce((select outstanding from app.debts(asked)), 0))
    from public.invoices as invoice
    where tenant_id = company and app.account_of(customer_id, customer_name) = asked and status = 'active');
end $$;
