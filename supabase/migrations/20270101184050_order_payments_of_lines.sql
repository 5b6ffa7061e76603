-- Whoever keeps the bank can record by a line of its statement what was paid for an order of an online store. So he takes that back
-- there as well, which the store's own screens leave to whoever approves money.

-- Takes back whole a payment that was recorded by mistake, such as on somebody else's order. Its row stays, so that a store
-- which tells of it again doesn't record it again. What was delivered for it is owed as if it had never been there.
create function app.take_back_order_payment(p_id text) returns jsonb
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  paid public.ecom_order_payments;
  money public.ecom_order_fin;
  day date;
  told jsonb; -- by the store
  holder text;
  is_owed numeric := 0; -- again, since the payment had been set off against the invoice
begin
  select * into paid from public.ecom_order_payments
  where id = p_id and tenant_id = company and amount > 0 and method <> 'cod' and reference <> '';
  if paid.id is null then
    perform app.refuse_order('bad_request');
  end if;
  money := app.lock_order_money(paid.order_id);
  if paid.held_on is distinct from money.accounts ->> 'clearing' then
    perform app.refuse_order('bad_request'); -- owe_again made it
  elsif app.is_taken_back(paid) then
    return '{"ok": true}';
  elsif paid.method <> 'bank_transfer' and exists (
    select from public.ecom_settlements
    where tenant_id = company and taken_back_on is null and orders ? paid.order_id and created_at >= paid.created_at)
  then
    perform app.refuse_order('payout_first');
  elsif paid.amount > money.paid_amount - money.refunded_amount
    -- What the bank has is no gateway's to give back.
    - (case when paid.method = 'bank_transfer' then 0 else greatest(0, money.banked) end)
  then
    perform app.refuse_order('refund_first');
  end if;

  if money.invoice_id is not null and paid.owed_on = money.accounts ->> 'advances' then
    is_owed := case when money.accounts ->> 'buyer' = money.accounts ->> 'receivable' then paid.amount
      else greatest(0, paid.amount - greatest(0, app.uncovered(money))) end;
  end if;
  day := app.day_to_undo(company, paid.date);
  insert into public.ecom_order_payments (
    id, tenant_id, date, order_id, reference, amount, method, gateway, fee, held_on, owed_on)
  values (
    app.id_made_by(paid.order_id), company, day, paid.order_id, paid.id || '/void', -paid.amount, paid.method, paid.gateway, -paid.fee, paid.held_on,
    paid.owed_on);
  perform app.return_payment(company, paid.id, day);

  -- The order is paid as by its other payments, or as the store said.
  money.paid_amount := money.paid_amount - paid.amount;
  holder := money.gateway;
  select payment into told from public.ecom_orders_in where id = paid.order_id;
  select
    (array_agg(method order by created_at desc))[1],
    (array_agg(gateway order by created_at desc) filter (where method is distinct from 'bank_transfer'))[1]
  into money.payment_method, money.gateway
  from (
    select method, gateway, created_at from public.ecom_order_payments as other
    where tenant_id = company and order_id = paid.order_id and amount > 0 and reference <> '' and method <> 'cod'
      and held_on = money.accounts ->> 'clearing' and held_on <> owed_on and not app.is_taken_back(other)
    union all
    select told ->> 'method', told ->> 'gateway', '-infinity'
  ) as ways;
  if told ->> 'method' = 'cod' and money.paid_amount < money.total then
    money.payment_method := 'cod';
  end if;
  if paid.held_on = paid.owed_on then
    money.cod_collected := false;
  elsif money.cod_collected and money.payment_method = 'cod' then
    money.paid_amount := money.paid_amount + is_owed; -- the carrier had all that nobody else was paid
    money.gateway := holder;
  end if;
  if is_owed > 0 then
    perform app.owe_again(money, paid, is_owed);
  else
    perform app.set_off(money, paid);
  end if;
  money.pay_status := coalesce(nullif(app.payment_state(told), 'paid'), 'unpaid');
  perform app.save_order_money(money);
  return '{"ok": true}';
exception when raise_exception then
  return app.refused_order(sqlerrm);
end $$;

create or replace function public.ecom_take_back_payment(p_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand_editor('ecom');
  perform app.demand('approve:finance');
  return app.take_back_order_payment(p_id);
exception when insufficient_privilege then
  return app.refused_order(sqlerrm);
end $$;
