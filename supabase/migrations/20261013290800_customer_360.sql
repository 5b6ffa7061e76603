-- All that is known of a customer, for one page. Documents and contacts name it by the text of its name.

create index on public.customer_activities (tenant_id, customer_name);
create index on public.sales_quotes (tenant_id, customer_name);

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

  with names as materialized (
    select * from app.names_of(customer.name)
  ),
  sales as materialized (
    select id from names join app.counted_invoices on customer_name = written and created_at <@ borne
  ),
  feed as materialized (
    select id, type as kind, activity_date as date, note as text, null::numeric as amount, null as currency, created_at,
      true as is_contact
    from names join public.customer_activities on customer_name = written and created_at <@ borne
    where tenant_id = company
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
      'debt', (
        select to_jsonb(debt) - '{customer,trend}'::text[]
        from app.debt_aging(p_customer => customer.name) as debt),
      'quotes', (
        select coalesce(jsonb_agg(jsonb_build_object('id', id, 'number', number, 'status', status, 'total', total)
          order by created_at desc, id), '[]')
        from names join public.sales_quotes on customer_name = written and created_at <@ borne
        where tenant_id = company)))
  into answer;
  return answer;
end $$;
