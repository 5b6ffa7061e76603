-- All that is known of a customer, for one page.

-- A page of what happened with a customer, the latest first, and with it what it owes, may owe and was offered.
create function public.customer_360(p_customer text, p_limit integer default 20, p_offset integer default 0) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  customer public.customers;
  answer jsonb;
begin
  select * into customer from public.customers where id = p_customer and tenant_id = company;
  if customer.id is null then
    perform app.refuse();
  end if;

  with sales as materialized (
    select id from app.counted_invoices where app.account_of(customer_id, customer_name) = customer.id
  ),
  feed as materialized (
    select id, type as kind, activity_date as date, note as text, null::numeric as amount, null as currency, created_at,
      true as is_contact
    from public.customer_activities
    where tenant_id = company and app.account_of(customer_id, customer_name) = customer.id
    union all
    select id, 'invoice', date, number, total, currency_code, created_at, false
    from sales join public.invoices using (id) where tenant_id = company and status = 'active'
  ),
  page as (
    select * from feed order by date desc, is_contact desc, created_at desc, id limit p_limit offset p_offset
  )
  select jsonb_build_object(
    'rows', (
      select coalesce(jsonb_agg(to_jsonb(page) - '{created_at,is_contact}'::text[]
        order by date desc, is_contact desc, created_at desc, id), '[]')
      from page),
    'count', (select count(*) from feed),
    'summary', jsonb_build_object(
      'customer', jsonb_build_object(
        'id', customer.id, 'name', customer.name, 'phone', customer.phone, 'credit_limit', customer.credit_limit),
      'balance', (select outstanding from app.credit_of(customer.id)),
      'debt', (
        select to_jsonb(debt) - '{account,customer,trend}'::text[]
        from app.debt_aging(p_account => customer.id) as debt),
      'quotes', (
        select coalesce(jsonb_agg(jsonb_build_object('id', id, 'number', number, 'status', status, 'total', total)
          order by created_at desc, id), '[]')
        from public.sales_quotes
        where tenant_id = company and app.account_of(customer_id, customer_name) = customer.id)))
  into answer;
  return answer;
end $$;
