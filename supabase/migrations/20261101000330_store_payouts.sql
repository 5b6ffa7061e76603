-- Payouts: what gateways and carriers hold of the orders' money reaches the bank, less their fees.

-- What of an order's money the bank moved itself, and no gateway holds.
create function app.bank_order_money() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.ecom_order_fin set banked = banked + new.amount
  where tenant_id = new.tenant_id and order_id = (
    select order_id from public.ecom_order_payments where id = new.document_id and tenant_id = new.tenant_id
    union all
    select order_id from public.ecom_refunds where id = new.document_id and tenant_id = new.tenant_id);
  return null;
end $$;
create trigger order_money after insert on public.cashbox
  for each row when (new.document_kind in ('ecom_order_payments', 'ecom_refunds') and new.method = 'bank')
  execute function app.bank_order_money();

create table public.ecom_settlements (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  gateway text not null, -- or the carrier
  settle_date date not null,
  reference text not null,
  gross numeric not null check (gross > 0),
  fee numeric not null default 0 check (fee >= 0),
  fee_vat numeric not null default 0 check (fee_vat >= 0),
  net numeric not null check (net >= 0), -- what reached the bank
  orders jsonb not null default '{}', -- order to what it brought of it
  held_on text not null, -- the account of whoever held the money
  moved jsonb not null default '{}', -- account to what of it stood there, since before the mapping was changed
  taken_back_on date
);
select app.tenant_table(
  'ecom_settlements', writers => '{procedures}', readers => '{view:ecom,view:ecom_fin,approve:finance}');
create unique index on public.ecom_settlements (tenant_id, reference) where taken_back_on is null;

-- The payout itself is a row of the cash book, and its fee an expense. Only money on former accounts is left to move.
create function app.entry_of(payout public.ecom_settlements) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  lines constant app.entry_line[] := array(
    select (account, -amount::numeric, null) from jsonb_each_text(payout.moved) as left_on (account, amount)
    union all
    select (payout.held_on, sum(amount::numeric), null) from jsonb_each_text(payout.moved) as left_on (account, amount)
    having count(*) > 0);
begin
  if lines <> '{}' then
    return next (payout.settle_date, 'تسوية متجر: ' || payout.gateway, lines);
    if payout.taken_back_on is not null then
      return next (
        payout.taken_back_on, 'إلغاء تسوية متجر: ' || payout.gateway,
        array(select (account, -amount, null)::app.entry_line from unnest(lines)));
    end if;
  end if;
end $$;
select app.journalled('ecom_settlements');
select app.closes_with_period('ecom_settlements', 'settle_date', stays_open => '{taken_back_on}');

-- Its fee goes with it, never alone.
create function app.keep_payout_fee() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.ecom_settlements where id = app.paid_document(old.id) and tenant_id = old.tenant_id)
  then
    raise exception 'expense_of_payout: هذا المصروف من تسوية بوابة دفع، ويُلغى بإلغائها';
  end if;
  return old;
end $$;
create trigger of_payout before delete on public.expenses
  for each row when (current_user = 'authenticated') execute function app.keep_payout_fee();

create function app.demand_payouts() returns void
language plpgsql stable set search_path = '' as $$
begin
  perform app.demand('view:ecom', 'view:ecom_fin');
  perform app.demand('approve:finance');
end $$;

-- Records what a gateway or carrier paid out, for orders whose money it still held. One that was refunded since its payout
-- takes its amount off the next.
create function public.ecom_record_settlement(
  p_gateway text, p_date date, p_gross numeric, p_fee numeric, p_fee_vat numeric, p_ref text, p_orders text[]
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  chosen constant text[] := array(select distinct unnest(p_orders) order by 1);
  payout public.ecom_settlements;
  posted_on public.ecom_order_fin;
  refused text;
begin
  perform app.demand_payouts();
  payout.gateway := trim(p_gateway);
  payout.reference := trim(p_ref);
  payout.gross := round(p_gross, 2);
  payout.fee := coalesce(round(p_fee, 2), 0);
  payout.fee_vat := coalesce(round(p_fee_vat, 2), 0);
  payout.net := payout.gross - payout.fee - payout.fee_vat;
  -- A page that got no answer sends its payout again.
  perform pg_advisory_xact_lock(hashtextextended(payout.reference, 0));
  if exists (
    select from public.ecom_settlements
    where tenant_id = company and reference = payout.reference and taken_back_on is null
      and (gateway, settle_date, gross, fee, fee_vat)
        = (payout.gateway, p_date, payout.gross, payout.fee, payout.fee_vat)
      and array(select jsonb_object_keys(orders) order by 1) = chosen)
  then
    return '{"ok": true}';
  elsif (payout.gateway <> '' and payout.reference <> '' and p_date is not null) is not true then
    perform app.refuse_order('bad_request');
  elsif (payout.gross > 0 and payout.fee >= 0 and payout.fee_vat between 0 and payout.fee) is not true then
    perform app.refuse_order('bad_amount');
  elsif payout.net < 0 then
    perform app.refuse_order('fees_exceed_gross');
  end if;
  perform app.check_issue_date(p_date);

  posted_on.tenant_id := company;
  posted_on.accounts := (
    select jsonb_object_agg(role, app.store_account(posted_on, role))
    from unnest('{clearing,fees,vat,bank}'::text[]) as role);
  payout.held_on := posted_on.accounts ->> 'clearing';

  -- No other payout takes them meanwhile.
  perform from public.ecom_order_fin where tenant_id = company and order_id = any (chosen) order by id for update;
  if cardinality(chosen) <> (
    select count(*) from public.ecom_order_fin where tenant_id = company and order_id = any (chosen))
  then
    perform app.refuse_order('bad_request');
  end if;
  select external_id into refused
  from public.ecom_order_fin as money join public.ecom_orders_in as incoming on incoming.id = order_id
  where money.tenant_id = company and order_id = any (chosen) and unsettled = 0 limit 1;
  if found then
    perform app.refuse_order('already_settled', refused);
  end if;
  select coalesce(jsonb_object_agg(order_id, unsettled), '{}') into payout.orders
  from public.ecom_order_fin where tenant_id = company and order_id = any (chosen);
  select coalesce(jsonb_object_agg(account, amount), '{}') into payout.moved
  from (
    select accounts ->> 'clearing' as account, sum(unsettled) as amount
    from public.ecom_order_fin where tenant_id = company and order_id = any (chosen) group by 1
  ) as held
  where account <> payout.held_on and amount <> 0;

  payout.id := app.id_made_by(chosen[1]);
  perform app.take_id(payout.id, 'ecom_settlements');
  insert into public.ecom_settlements (
    id, gateway, settle_date, reference, gross, fee, fee_vat, net, orders, held_on, moved)
  values (
    payout.id, payout.gateway, p_date, payout.reference, payout.gross, payout.fee, payout.fee_vat,
    payout.net, payout.orders, payout.held_on, payout.moved)
  on conflict (tenant_id, reference) where taken_back_on is null do nothing
  returning id into payout.id;
  if payout.id is null then
    perform app.refuse_order('duplicate_reference');
  end if;
  update public.ecom_order_fin set settled = settled + unsettled, settlement_id = payout.id
  where tenant_id = company and order_id = any (chosen);

  if payout.net > 0 then
    insert into public.cashbox (id, date, description, amount, method, ref, document_kind, document_id)
    values (
      payout.id, p_date, 'تسوية متجر: ' || payout.gateway, payout.net, 'bank', payout.reference, 'ecom_settlements',
      payout.id);
  end if;
  -- The gateway keeps its fee of what it holds, so that none of it passes through the cash book.
  if payout.fee > 0 then
    insert into public.expenses (
      id, description, amount, vat_rate, vat_amount, date, category, method, non_cash, vendor, reference, accounts)
    values (
      payout.id, 'رسوم ' || payout.gateway, payout.fee, case when payout.fee_vat > 0 then app.vat_rate() else 0 end,
      payout.fee_vat, p_date, 'رسوم بنكية', 'bank', true, payout.gateway, payout.reference, jsonb_build_object(
        'cost', posted_on.accounts -> 'fees', 'vat', posted_on.accounts -> 'vat', 'payer', payout.held_on));
  end if;
  return '{"ok": true}';
exception when raise_exception or insufficient_privilege then
  return app.refused_order(sqlerrm);
end $$;

-- Takes back whole a payout that was recorded by mistake. It stays as it is, and rows of their own make up for it.
create function public.ecom_take_back_settlement(p_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  payout public.ecom_settlements;
begin
  perform app.demand_payouts();
  select * into payout from public.ecom_settlements where id = p_id and tenant_id = company for update;
  if payout.id is null then
    perform app.refuse_order('bad_request');
  elsif payout.taken_back_on is null then
    update public.ecom_settlements set taken_back_on = app.day_to_undo(company, settle_date, fee_vat) where id = payout.id;
    perform app.take_back_expense(payout.id);
    update public.ecom_order_fin as money
    set settled = settled - (payout.orders ->> order_id)::numeric,
        settlement_id = (
          select id from public.ecom_settlements as other
          where tenant_id = company and taken_back_on is null and orders ? money.order_id
          order by created_at desc limit 1)
    where tenant_id = company and order_id = any (array(select jsonb_object_keys(payout.orders)));
  end if;
  return '{"ok": true}';
exception when raise_exception or insufficient_privilege then
  return app.refused_order(sqlerrm);
end $$;

-- Has an amount of a delivered order be owed by its buyer, or by the carrier who took it at the door; below 0, no more.
create function app.owe_again(
  money public.ecom_order_fin, paid public.ecom_order_payments, p_amount numeric
) returns void
language plpgsql set search_path = '' as $$
declare
  on_credit constant boolean := money.accounts ->> 'buyer' = money.accounts ->> 'receivable';
  at_door constant boolean := money.payment_method is not distinct from 'cod' and not on_credit;
  day constant date := app.day_to_undo(
    money.tenant_id, greatest(paid.date, app.riyadh_day(money.invoiced_at)));
  row_id constant text := app.id_made_by(money.order_id);
begin
  insert into public.ecom_order_payments (id, tenant_id, date, order_id, reference, amount, method, held_on, owed_on)
  values (
    row_id, money.tenant_id, day, money.order_id, case when at_door and not exists (
      select from public.ecom_order_payments
      where tenant_id = money.tenant_id and order_id = money.order_id and reference = '') then '' else paid.id || '/owed' end,
    case when on_credit then -p_amount else p_amount end, coalesce(money.payment_method, 'other'),
    money.accounts ->> case when on_credit then 'advances' when at_door then 'clearing' else 'receivable' end,
    money.accounts ->> 'buyer');
  if not at_door then
    insert into public.cashbox (
      id, date, description, amount, method, ref, document_kind, document_id, party_kind, party_name)
    select
      row_id, day, 'طلب متجر ' || external_id, -p_amount, 'credit', paid.reference, 'ecom_order_payments', row_id,
      'customer', app.debtor_of(money)
    from public.ecom_orders_in where id = money.order_id;
  end if;
end $$;

-- What a buyer owes by owe_again is paid by what no invoice covers any more, as where sales took all of it back since.
create function app.set_off(money public.ecom_order_fin, cause public.ecom_order_payments) returns void
language plpgsql set search_path = '' as $$
declare
  debts constant text := money.accounts ->> 'receivable';
  amount constant numeric := least(app.uncovered(money), (
    select coalesce(sum(case when held_on = debts then payment.amount else -payment.amount end), 0)
    from public.ecom_order_payments as payment
    where tenant_id = money.tenant_id and order_id = money.order_id and debts in (held_on, owed_on)));
begin
  if money.accounts ->> 'buyer' <> debts and amount > 0 then
    perform app.owe_again(money, cause, -amount);
  end if;
end $$;

-- Takes back whole a payment that was recorded by mistake, such as on somebody else's order. Its row stays, so that a store
-- which tells of it again doesn't record it again. What was delivered for it is owed as if it had never been there.
create function public.ecom_take_back_payment(p_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  paid public.ecom_order_payments;
  money public.ecom_order_fin;
  day date;
  told jsonb; -- by the store
  holder text;
  is_owed numeric := 0; -- again, since the payment had been set off against the invoice
begin
  perform app.demand_editor('ecom');
  perform app.demand('approve:finance');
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
exception when raise_exception or insufficient_privilege then
  return app.refused_order(sqlerrm);
end $$;

-- Takes back whole a refund that was typed wrongly: the money is the buyer's again, a debit note makes up for its credit
-- note, and goods that came back with it leave the stock as they had. Where they were sold meanwhile, whoever takes it back
-- has to know (p_force).
create function public.ecom_take_back_refund(p_id text, p_force boolean default false) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  money public.ecom_order_fin;
  refund public.ecom_refunds;
  credit public.invoice_notes;
  charge public.invoice_notes;
  paid public.ecom_order_payments;
  short text;
begin
  perform app.demand('view:ecom');
  perform app.demand('approve:finance');
  money := app.lock_order_money((select order_id from public.ecom_refunds where id = p_id and tenant_id = company));
  select * into refund from public.ecom_refunds where id = p_id;
  if refund.taken_back_on is not null then
    return '{"ok": true}';
  end if;

  select * into credit from public.invoice_notes where id = refund.credit_note_id and tenant_id = company;
  if credit.id is not null then
    charge := jsonb_populate_record(credit, jsonb_build_object(
      'id', app.id_made_by(refund.order_id), 'created_at', now(), 'date', today, 'type', 'debit', 'number', null,
      'seller', null, 'reason', 'إلغاء ' || credit.number || ': ' || credit.reason));
    insert into public.invoice_notes values (charge.*);
    update public.invoice_notes set debit_note_id = charge.id where id = credit.id;
  end if;
  update public.ecom_refunds
  set taken_back_on = case when credit.id is null then app.day_to_undo(company, date) else today end
  where id = refund.id
  returning * into refund;
  perform app.return_payment(company, refund.id, refund.taken_back_on);

  select * into money from public.ecom_order_fin where id = money.id; -- its notes changed it
  money.refunded_amount := money.refunded_amount - refund.amount;
  if money.accounts ->> 'buyer' = money.accounts ->> 'receivable' and refund.owed_on = money.accounts ->> 'advances' then
    -- Paid before the delivery, it would have been set off against the invoice.
    paid.id := refund.id;
    paid.date := refund.date;
    paid.reference := refund.id;
    perform app.owe_again(money, paid, -refund.amount);
  end if;
  if refund.restock then
    select min(name) into short
    from app.move_order_goods(
      app.goods_outside(money), money.warehouse, -1, coalesce(money.invoice_id, money.order_id))
    where qty < 0;
    if short is not null and p_force is not true then
      perform app.refuse_order('below_zero', short);
    end if;
    money.fulfil_status := refund.fulfilled;
  end if;
  perform app.save_order_money(money);
  return '{"ok": true}';
exception when raise_exception or insufficient_privilege then
  return app.refused_order(sqlerrm);
end $$;

-- Payouts, the latest first.
create function public.ecom_settlements_page(
  p_limit integer default 20, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return app.list_page('public.ecom_settlements', 'true', 'created_at desc', p_limit, p_offset, p_sums);
end $$;

-- Accounts -------------------------------------------------------------------------------------------------------------

create function public.ecom_accounts_status() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:ecom', 'view:ecom_fin');
  return jsonb_build_object('ok', true, 'accounts', (
    select coalesce(jsonb_agg(jsonb_build_object('role', role, 'code', code, 'ok', app.is_account(code))), '[]')
    from public.ecom_account_map where tenant_id = app.tenant_id()));
end $$;

-- Has a kind of posting go to another account from now on. Bank, VAT and debts stand where all modules have them, and
-- nothing else goes there.
create function public.ecom_set_account(p_role text, p_code text) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand_payouts();
  if not app.is_account(coalesce(p_code, '')) then
    perform app.refuse_order('account_missing', p_code);
  elsif app.account_kind(p_code) is distinct from (case p_role
      when 'clearing' then 'asset' when 'advances' then 'liability' when 'fees' then 'expense'
      when 'revenue' then 'revenue' end)
    or p_code in ('1000', '1010', '1050', '1060', '1100', '1200', '1500', '1590', '2000', '2100')
  then
    perform app.refuse_order('account_unfit', p_code);
  end if;
  update public.ecom_account_map set code = p_code where tenant_id = app.tenant_id() and role = p_role;
  if not found then
    perform app.refuse_order('bad_request');
  end if;
  return '{"ok": true}';
exception when raise_exception or insufficient_privilege then
  return app.refused_order(sqlerrm);
end $$;
