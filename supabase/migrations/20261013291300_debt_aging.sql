-- Who owes the company money for sales on credit, and for how long.

-- What the open documents of a customer in foreign currency came to, in riyals.
create function app.open_abroad(p_account text) returns numeric
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  return (
    select coalesce(sum(amount) filter (where currency_code <> 'SAR' and billed > collected), 0)
    from (
      select amount, currency_code, sum(amount) over (order by day, written_at rows unbounded preceding) as billed
      from app.credit_documents where app.account_of(customer_id, customer_name) = p_account
    ) as documents, app.debts(p_account));
end $$;

create function public.customer_open_abroad(p_customer text) returns numeric
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:debtaging', 'view:crm', 'view:sales');
  return app.open_abroad(app.account_asked('customer', p_customer));
end $$;

-- The customers who owe most come first. "collected30" is what all customers paid in the last 30 days, also those who owe
-- nothing any more.
create function public.customer_debts() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  perform app.demand('view:debtaging', 'view:crm', 'view:sales');
  return jsonb_build_object(
    'rows', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'account', account, 'customer', called,
        'totalInvoiced', invoiced, 'totalCollected', collected, 'totalOutstanding', outstanding,
        'buckets', jsonb_build_object('b0_30', b0_30, 'b31_60', b31_60, 'b61_90', b61_90, 'b90plus', b90plus),
        'trend', trend) order by outstanding desc, called), '[]')
      from (
        select owed.*, case when count(*) over (partition by customer) > 1 then app.told_apart(customer, code, phone)
          else customer end as called
        from app.debt_aging(today) as owed left join public.customers on id = account
      ) as debts),
    'collected30', (
      select coalesce(sum(amount), 0) from app.collections
      where tenant_id = app.tenant_id() and date >= today - 30));
end $$;
