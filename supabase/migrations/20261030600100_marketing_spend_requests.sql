-- The money of campaigns. Marketing asks for it, and accounting pays it or hands it to somebody, who settles it by receipts.
-- What an approval makes bears the id of its request: the expense with its payment, or the custody. An expense that was
-- deleted leaves its payment in the cash book, so the next one of the same request has a number behind that.

create table public.marketing_spend_requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  campaign_id text not null,
  amount numeric not null check (amount > 0),
  description text,
  spend_date date not null,
  funding text not null check (funding in ('direct', 'custody')),
  custodian_id text, -- who is to hold the cash; null for direct
  custodian_name text,
  status text not null default 'pending' check (status in ('pending', 'approved', 'returned')),
  review_note text, -- accounting's note when returning
  settled_amount numeric not null default 0, -- what approved receipts of a custody came to
  awaiting_amount numeric not null default 0, -- receipts that accounting has yet to see
  left_amount numeric, -- what can still be settled; null without a custody
  requester_id text, -- the employee who asks; null for the owner
  created_by text
);
select app.tenant_table('marketing_spend_requests', writers => '{view:marketing}');
select app.own_ids('marketing_spend_requests');
select app.concerns('marketing_spend_requests', 'employee', 'custodian_id', 'custodian_name');
select app.refers_to('marketing_spend_requests', 'campaign_id', 'marketing_campaigns');
create index on public.marketing_spend_requests (tenant_id, campaign_id);
-- Pages ask, ask again, and take back what isn't approved. All else follows from decisions.
revoke insert, update on public.marketing_spend_requests from authenticated;
grant insert (id, tenant_id, created_at, campaign_id, amount, description, spend_date, funding, custodian_id, custodian_name, created_by),
  update (status) on public.marketing_spend_requests to authenticated;

-- An archived campaign takes no more spend, also none that was asked for before.
create function app.demand_running_campaign(request public.marketing_spend_requests) returns void
language plpgsql set search_path = '' as $$
begin
  if exists (
    select from public.marketing_campaigns
    where id = request.campaign_id and tenant_id = request.tenant_id and status = 'archived')
  then
    raise exception 'marketing:campaign_archived';
  end if;
end $$;

create function app.check_spend_request() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op <> 'DELETE' then
    perform app.demand_running_campaign(new);
  end if;
  if tg_op = 'INSERT' then
    perform app.check_issue_date(new.spend_date);
    new.amount := round(new.amount, 2);
    if new.funding <> 'custody' then
      new.custodian_id := null;
      new.custodian_name := null;
    end if;
    new.requester_id := (app.acting()).id;
    return new;
  elsif old.status = 'approved' then
    raise exception 'mkt_request:approved_locked';
  elsif tg_op = 'UPDATE' and new.status <> old.status and (old.status, new.status) <> ('returned', 'pending') then
    perform app.refuse();
  end if;
  return coalesce(new, old);
end $$;
create trigger steps before insert or update or delete on public.marketing_spend_requests for each row
  when (current_user = 'authenticated') execute function app.check_spend_request();

-- Accounting's decision ------------------------------------------------------------------------------------------------

-- Pays what was asked for from the bank, as an expense, or hands it to its custodian: on the day that was asked for, or today
-- where that was closed meanwhile. Of VAT in the amount, which the company recovers, its rate in percent is given. The campaign
-- is charged with what it asked for.
create function app.fund_request(request public.marketing_spend_requests, p_vat_rate numeric) returns void
language plpgsql set search_path = '' as $$
declare
  about constant text := concat_ws(' — ', nullif(trim(request.description), ''), (
    select name from public.marketing_campaigns where id = request.campaign_id and tenant_id = request.tenant_id));
  vat constant numeric := app.vat_within(request.amount, p_vat_rate);
  day constant date := app.day_to_undo(request.tenant_id, request.spend_date);
  expense public.expenses;
  custody public.petty_cash_custodies;
  turn integer := 1;
begin
  perform app.hand_on(request.id);
  if request.funding = 'custody' then
    custody.id := request.id;
    custody.employee_id := request.custodian_id;
    custody.custodian_name := request.custodian_name;
    custody.issued_amount := request.amount;
    custody.issued_date := day;
    perform app.hand_out(custody);
    return;
  end if;
  expense.id := request.id;
  while exists (select from public.cashbox where id = expense.id) loop
    turn := turn + 1;
    expense.id := request.id || '/' || turn;
  end loop;
  insert into public.expenses (id, description, amount, vat_rate, vat_amount, date, category, method)
  values (expense.id, about, request.amount - vat, p_vat_rate, vat, day, 'تسويق وإعلان', 'bank')
  returning * into expense;
  perform app.spend(expense, 'bank', day, null);
  insert into public.marketing_spend (id, campaign_id, amount, description, spend_date)
  values (expense.id, request.campaign_id, request.amount, about, request.spend_date);
end $$;

-- Decides a request, once. What is approved is paid in the same step, or stays as it was. Nobody approves money that he
-- asked for himself, but the owner.
create function public.mkt_decide_request(
  p_id text, p_decision text, p_note text default null, p_custodian text default null, p_vat_rate numeric default 0
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.person := app.acting();
  request public.marketing_spend_requests;
begin
  if not (me.is_admin or 'finance' = any (me.approves)) then
    raise exception 'mkt_decide:forbidden' using errcode = 'insufficient_privilege';
  end if;
  select * into request from public.marketing_spend_requests
  where id = p_id and tenant_id = app.tenant_id() for update;
  if (p_decision, request.status) in (('approve', 'approved'), ('return', 'returned')) then
    return; -- Sent again by a page that got no answer, or by a colleague.
  elsif request.status is distinct from 'pending' then
    raise exception 'mkt_decide:not_pending';
  elsif p_decision = 'return' then
    if coalesce(trim(p_note), '') = '' then
      raise exception 'mkt_decide:note_required';
    end if;
    update public.marketing_spend_requests set status = 'returned', review_note = trim(p_note) where id = request.id;
    return;
  elsif p_decision is distinct from 'approve' then
    raise exception 'bad_decision' using errcode = 'check_violation';
  elsif app.is_own(me, request.requester_id) then
    raise exception 'mkt_decide:own_request' using errcode = 'insufficient_privilege';
  end if;
  perform app.demand_running_campaign(request);

  if request.funding = 'custody' and trim(p_custodian) <> '' and app.name_key(p_custodian)
    is distinct from app.name_key(request.custodian_name)
  then
    select named.p_id, named.p_name into request.custodian_id, request.custodian_name
    from app.find_party(request.tenant_id, 'employee', null, p_custodian) as named;
  end if;
  if request.funding = 'custody' and request.custodian_name is null then
    raise exception 'mkt_decide:custodian_required';
  end if;
  perform app.demand_other(request.custodian_id, request.custodian_name);
  update public.marketing_spend_requests
  set status = 'approved', custodian_id = request.custodian_id, custodian_name = request.custodian_name, review_note = nullif(trim(p_note), '')
  where id = request.id;
  begin
    perform app.fund_request(request, p_vat_rate);
  exception when others then
    if sqlerrm like 'period_locked%' then
      raise;
    end if;
    raise exception 'mkt_decide:posting_failed: %', sqlerrm;
  end;
end $$;

-- Custodies ------------------------------------------------------------------------------------------------------------

-- Files a receipt against the custody of a request, for accounting to approve in petty cash. Receipts that still wait there,
-- and cash that was given back, are no longer free. Sent again under its id, a receipt is filed once.
create function public.mkt_submit_settlement(
  p_request text, p_amount numeric, p_description text, p_receipt text, p_id text default gen_random_uuid()::text
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  paid constant numeric := round(p_amount, 2);
  receipt constant text := nullif(trim(p_receipt), '');
  request public.marketing_spend_requests;
  custody public.petty_cash_custodies;
begin
  perform app.demand('view:marketing');
  if receipt is null then
    raise exception 'mkt_settle:receipt_required';
  elsif (paid > 0) is not true then
    raise exception 'mkt_settle:bad_amount';
  end if;
  perform app.take_id(p_id, 'petty_cash_claims');
  if exists (
    select from public.petty_cash_claims
    where id = p_id and tenant_id = company and custody_id = p_request and amount = paid)
  then
    return;
  end if;
  -- Whoever else takes from the custody waits here.
  select * into custody from public.petty_cash_custodies where id = p_request and tenant_id = company for update;
  select * into request from public.marketing_spend_requests where id = p_request and tenant_id = company;
  if custody.id is null or request.id is null then
    perform app.refuse();
  elsif paid > request.left_amount then
    raise exception 'mkt_settle:exceeds_custody';
  end if;
  insert into public.petty_cash_claims (id, custody_id, description, amount, claim_date, category, receipt_ref)
  values (
    p_id, custody.id, coalesce(nullif(trim(p_description), ''), nullif(trim(request.description), ''), receipt), paid,
    app.riyadh_day(), 'تسويق وإعلان', receipt);
end $$;

-- Keeps a request in step with its custody: what accounting approved of it is the campaign's cost.
create function app.follow_custody(p_custody text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- Two receipts can be decided at the same moment. Whoever comes second must see the first.
  perform from public.marketing_spend_requests where id = p_custody and funding = 'custody' for update;
  if not found then
    return;
  end if;
  update public.marketing_spend_requests as request
  set settled_amount = counted.settled, awaiting_amount = counted.awaiting,
      left_amount = custody.issued_amount - custody.returned_amount - counted.settled - counted.awaiting
  from public.petty_cash_custodies as custody
  cross join lateral (
    select
      coalesce(sum(amount) filter (where claim.status = 'approved'), 0) as settled,
      coalesce(sum(amount) filter (where claim.status = 'pending'), 0) as awaiting
    from public.petty_cash_claims as claim
    where claim.tenant_id = custody.tenant_id and custody_id = custody.id
  ) as counted
  where custody.id = p_custody and request.id = custody.id and request.tenant_id = custody.tenant_id;
end $$;

create function app.note_custody() returns trigger
language plpgsql set search_path = '' as $$
begin
  perform app.follow_custody(coalesce(to_jsonb(new) ->> tg_argv[0], to_jsonb(old) ->> tg_argv[0]));
  return null;
end $$;
create trigger follow_marketing after insert or update on public.petty_cash_custodies
  for each row execute function app.note_custody('id');
create trigger follow_marketing after insert or update or delete on public.petty_cash_claims
  for each row execute function app.note_custody('custody_id');

-- When accounting takes the expense back, the campaign's spend goes with it, and its request goes back to marketing. That has
-- no note: whoever returns one has to write it.
create function app.forget_spend() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  undone constant public.expenses := app.undone_expense(old, new);
begin
  delete from public.marketing_spend where id = undone.id and tenant_id = undone.tenant_id;
  if found then
    update public.marketing_spend_requests set status = 'returned', review_note = null
    where id = app.paid_document(undone.id) and tenant_id = undone.tenant_id;
  end if;
  return null;
end $$;
create trigger forget_spend after delete on public.expenses for each row execute function app.forget_spend();
create trigger forget_spend_taken_back after insert on public.expenses
  for each row when (new.id like '%/void') execute function app.forget_spend();
