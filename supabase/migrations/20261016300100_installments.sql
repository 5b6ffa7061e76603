-- Instalments are made with their plan, and each is collected together with its receipt, by one cashier.

create trigger number before insert on public.installment_plans
  for each row when (new.number is null) execute function app.give_number('INS-');
create index on public.installments (tenant_id, due_date) where amount > coalesce(paid_amount, 0);
create index on public.installment_plans (tenant_id, app.account_of(customer_id, customer_name)); -- asked for with each payment

-- The caller's instalments with what is left of each, and where it stands today. Nobody collects the rest of a cancelled
-- plan: it is owed by its invoice.
create view app.due_installments with (security_invoker = true) as
select
  paid, amount - paid as remaining,
  case
    when paid >= amount then 'paid'
    when due_date < today then 'overdue'
    when paid > 0 then 'partial'
    when due_date <= today + 7 then 'soon'
    else 'upcoming'
  end as status,
  installment.*
from public.installments as installment
cross join lateral (
  select coalesce(paid_amount, 0) as paid, app.riyadh_day() as today
) as known
where tenant_id = (select app.tenant_id()) and plan_id not in (
  select id from public.installment_plans where tenant_id = (select app.tenant_id()) and status = 'cancelled');
grant select on app.due_installments to authenticated, service_role;

-- Paying them --------------------------------------------------------------------------------------------------------
-- Whatever form books the money, the customer's account says which instalments it paid. Here that is written down whenever
-- the account moves.

create function app.plans_of(p_tenant uuid, p_account text)
returns table (plan_id text, invoice_id text, first_due date, is_open boolean)
language sql stable set search_path = '' as $$
  select plan.id, invoice.id, first_due, plan.status = 'active'
  from public.installment_plans as plan
  left join public.invoices as invoice
    on invoice.tenant_id = plan.tenant_id and invoice.number = invoice_number and payment_method = 'credit'
  where plan.tenant_id = p_tenant and plan.status <> 'cancelled'
    and (p_account is null or app.account_of(plan.customer_id, plan.customer_name) = p_account)
$$;

-- Money goes to the instalment that it was collected for. All other money settles what was due first, the instalments of an
-- invoice among the customer's other documents; what is left after those that are due by now settles the plans without one.
-- A plan that was paid stays so until money goes back ("p_back").
create function app.settle_plans(
  p_tenant uuid, p_account text, p_day date default null, p_method text default null, p_back boolean default false
) returns void language plpgsql set search_path = '' set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
declare
  today constant date := app.riyadh_day();
  ids text[];
  unpaid text[] := '{}';
  pool numeric;
  part record;
begin
  if not exists (select from app.plans_of(p_tenant, p_account) where is_open or p_back) then
    return;
  end if;
  perform app.lock_debtor(p_tenant, p_account);
  if p_back then
    update public.installment_plans set status = 'active'
    where tenant_id = p_tenant and app.account_of(customer_id, customer_name) = p_account and status = 'completed';
  end if;
  ids := array(select plan_id from app.plans_of(p_tenant, p_account) where is_open);
  pool := (
    select coalesce(sum(amount), 0) from app.customer_credits
    where tenant_id = p_tenant and app.account_of(customer_id, customer_name) = p_account);

  for part in with known_plans as materialized (
    select * from app.plans_of(p_tenant, p_account)
  ),
  plans as (
    select * from known_plans where is_open
  ),
  documents as materialized (
    select id, amount,
      case when id in (select invoice_id from known_plans where not is_open) then '-infinity' else day end as day
    from app.credit_documents where app.account_of(customer_id, customer_name) = p_account
  ),
  collected as materialized (
    select document_id, greatest(0, sum(amount)) as amount from public.cashbox
    where tenant_id = p_tenant and document_kind in ('installments', 'installment_plans')
      and app.account_of(party_id, party_name) = p_account
    group by document_id
  ),
  parts as materialized (
    select part.id, plan_id, plans.invoice_id, due_date as day, part.amount, coalesce(paid_amount, 0) as paid,
      coalesce(collected.amount, 0) as collected,
      -- What credit notes took off an invoice is paid of its oldest.
      case when plans.invoice_id is null then part.amount else greatest(0, least(part.amount, coalesce(document.amount, 0)
        - coalesce(sum(part.amount) over (
          partition by plan_id order by seq desc rows between unbounded preceding and 1 preceding), 0))) end as owed
    from public.installments as part join plans using (plan_id)
    left join documents as document on document.id = plans.invoice_id
    left join collected on document_id = part.id
    where part.tenant_id = p_tenant and plan_id = any (ids)
  ),
  owed as (
    select id, day, 0 as turn, amount, 0 as own from documents where id not in (select invoice_id from plans where invoice_id is not null)
    union all
    -- What was to be paid of an invoice before its instalments, as the down payment.
    select document.id, least(day, first_due), 0, document.amount - spread,
      least(document.amount - spread, coalesce(collected.amount, 0))
    from plans join documents as document on document.id = plans.invoice_id
    cross join lateral (select sum(owed) as spread from parts where parts.invoice_id = plans.invoice_id) as it
    left join collected on document_id = plans.plan_id
    union all
    select id, day, 1, owed, least(owed, collected) from parts where invoice_id is not null
  ),
  -- Where money went back by another form, what it was collected for is open again.
  known as (
    select sum(own) <= pool as holds, coalesce(sum(amount) filter (where day <= today), 0) as due from owed
  ),
  -- What is left for plans without an invoice, beside what was collected for these.
  spare as (
    select greatest(0, pool - due - coalesce((
      select sum(amount) from collected
      where document_id not in (
        select id from parts where invoice_id is not null union all select plan_id from plans where invoice_id is not null)
    ), 0)) as amount
    from known
  ),
  open as (
    select id,
      least(amount - own, greatest(0, sum(amount - own) over (order by day, turn, id) - pool + sum(own) over ())) as amount
    from (
      select id, day, turn, amount, case when holds then own else 0 end as own from owed, known
    ) as owed
    union all
    select id, least(alone.amount - own, greatest(0, sum(alone.amount - own) over (order by day, id) - spare.amount))
    from (
      select *, least(amount, collected) as own from parts where invoice_id is null
    ) as alone, spare
  )
  select parts.id, plan_id, paid, parts.amount - open.amount as settled, open.amount > 0 as is_open
  from parts join open using (id)
  loop
    if part.settled <> part.paid then
      update public.installments
      set paid_amount = part.settled,
          paid_date = case when part.settled > 0 then coalesce(case when not p_back then p_day end, paid_date) end,
          method = case when part.settled > 0 then coalesce(case when not p_back then p_method end, method) end
      where id = part.id;
    end if;
    if part.is_open then
      unpaid := unpaid || part.plan_id;
    end if;
  end loop;
  update public.installment_plans set status = 'completed' where id = any (ids) and id <> all (unpaid);
end $$;

create function app.follow_account() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := tg_table_name;
  moved constant jsonb := to_jsonb(coalesce(new, old));
begin
  perform app.settle_plans(
    (moved ->> 'tenant_id')::uuid, app.account_of(
      coalesce(moved ->> 'customer_id', moved ->> 'party_id'), coalesce(moved ->> 'customer_name', moved ->> 'party_name')),
    coalesce(moved ->> 'date', moved ->> 'entry_date')::date,
    case kind when 'cashbox' then moved ->> 'method' end,
    tg_op = 'DELETE' or coalesce((moved ->> 'debit')::numeric > 0, kind = 'cashbox' and (moved ->> 'amount')::numeric < 0));
  return null;
end $$;
create trigger pays_instalments after insert on public.cashbox for each row
  when (new.party_kind = 'customer' and coalesce(new.document_kind, '') not in ('invoices', 'invoice_notes'))
  execute function app.follow_account();
-- What was booked from a line of the bank's statement goes with it.
create trigger opens_instalments after delete on public.cashbox for each row
  when (old.party_kind = 'customer') execute function app.follow_account();
create trigger pays_instalments after insert on public.invoices for each row
  when (new.payment_method = 'credit') execute function app.follow_account();
create trigger pays_instalments after insert on public.invoice_notes for each row
  when (new.payment_method = 'credit') execute function app.follow_account();
create trigger pays_instalments after insert on public.journal_lines for each row
  when (new.party_kind = 'customer') execute function app.follow_account();

-- The age of a debt goes by the days of its instalments.
create or replace function app.due_in_parts(p_account text)
returns table (invoice_id text, day date, amount numeric, open numeric)
language sql stable set search_path = '' as $$
  select plans.invoice_id, due_date, part.amount, part.amount - coalesce(paid_amount, 0)
  from app.plans_of(app.tenant_id(), p_account) as plans join public.installments as part using (plan_id)
  where is_open and plans.invoice_id is not null and part.tenant_id = app.tenant_id()
  union all
  select invoice_id, first_due, 0, 0
  from app.plans_of(app.tenant_id(), p_account) where not is_open and invoice_id is not null
$$;

-- What a customer still owes of each document: what he paid settles the oldest first, and that of instalments is known.
create function app.open_documents(p_account text) returns table (id text, amount numeric)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
#variable_conflict use_column
begin
  return query
  with documents as (
    select id, day, amount - coalesce(part.open, 0) as shared, coalesce(part.open, 0) as open, part.open is not null as in_parts
    from app.credit_documents as document
    left join (
      select invoice_id, sum(open) as open from app.due_in_parts(p_account) group by invoice_id
    ) as part on invoice_id = document.id
    where app.account_of(customer_id, customer_name) = p_account
  )
  select id, open + least(shared, greatest(0, sum(shared) over (order by in_parts desc, day, id) - (
    select coalesce(sum(amount), 0) from app.customer_credits
    where tenant_id = (select app.tenant_id()) and app.account_of(customer_id, customer_name) = p_account)))
  from documents;
end $$;

-- The latest invoices that a text finds of which something is owed, and that no plan spreads yet, each with what is owed.
-- Under the caller's own policies no index would find the documents of an account.
create function public.invoices_to_spread(p_q text, p_limit integer default 8) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  few constant text[] := app.few_invoices(p_q);
  sought constant text := case when few is null then app.search_pattern(p_q) end;
  invoice record;
  open jsonb := '{}'; -- by account
  found jsonb := '[]';
begin
  perform app.demand('view:invoices');
  for invoice in
    select id, number, customer_name, app.account_of(customer_id, customer_name) as account
    from public.invoices
    where tenant_id = company and payment_method = 'credit' and (few is null or id = any (few))
      and (sought is null or concat_ws(chr(10), number, customer_name) ~* sought)
      and number not in (
        select invoice_number from public.installment_plans
        where tenant_id = company and status = 'active' and invoice_number is not null)
    order by date desc, created_at desc, id limit 100
  loop
    exit when jsonb_array_length(found) = p_limit;
    if not open ? invoice.account then
      open := open || jsonb_build_object(invoice.account, (
        select jsonb_object_agg(id, amount) from app.open_documents(invoice.account) where amount > 0));
    end if;
    if open -> invoice.account ? invoice.id then
      found := found || jsonb_build_object(
        'id', invoice.id, 'number', invoice.number, 'customer_name', invoice.customer_name,
        'amount', open -> invoice.account -> invoice.id);
    end if;
  end loop;
  return found;
end $$;

-- Spreads what a customer owes over the days of a schedule. The instalments come to the total without the down payment,
-- to the halala: the last one takes what division leaves. The down payment is booked as it is paid, now and in cash.
create function public.create_installment_plan(p_plan jsonb) returns public.installment_plans
language plpgsql security definer set search_path = '' as $$
declare
  plan public.installment_plans := jsonb_populate_record(null::public.installment_plans, p_plan);
  stored public.installment_plans;
  invoice public.invoices;
  spread numeric;
begin
  perform app.demand('view:invoices');
  plan.tenant_id := app.tenant_id();
  plan.created_at := now();
  plan.number := null;
  plan.invoice_number := nullif(trim(plan.invoice_number), '');
  select * into invoice from public.invoices where tenant_id = plan.tenant_id and number = plan.invoice_number;
  -- Whoever bought by the invoice pays it.
  select p_id, p_name into plan.customer_id, plan.customer_name
  from app.find_party(
    plan.tenant_id, 'customer', case when invoice.id is null then plan.customer_id else invoice.customer_id end,
    coalesce(invoice.customer_name, plan.customer_name));
  plan.total := round(plan.total, 2);
  plan.down_payment := round(coalesce(plan.down_payment, 0), 2);
  plan.status := 'active';
  plan.created_by := app.signer(plan.created_by);
  if plan.customer_name = '' then
    raise exception 'bad_plan' using errcode = 'check_violation';
  end if;

  stored := app.already_stored(plan, 'number', 'status');
  if stored.id is not null then
    return stored;
  end if;
  if plan.invoice_number is not null then
    perform app.lock_debtor(plan.tenant_id, app.account_of(invoice.customer_id, invoice.customer_name));
    if exists (
      select from public.installment_plans
      where tenant_id = plan.tenant_id and invoice_number = plan.invoice_number and status = 'active')
    then
      raise exception 'invoice_has_plan: للفاتورة % خطة تقسيط جارية', plan.invoice_number;
    elsif plan.total > coalesce((
      select amount from app.open_documents(app.account_of(invoice.customer_id, invoice.customer_name)) as document
      where document.id = invoice.id), 0)
    then
      raise exception 'plan_above_owed: المبلغ أكبر من المستحق من الفاتورة %', plan.invoice_number;
    end if;
  end if;
  insert into public.installment_plans values (plan.*) returning * into plan;
  spread := plan.total - plan.down_payment;
  insert into public.installments (plan_id, plan_number, customer_id, customer_name, seq, due_date, amount)
  select
    plan.id, plan.number, plan.customer_id, plan.customer_name, place, app.cycle_date(plan.first_due, plan.frequency, place - 1),
    case when place < plan.count then equal else spread - equal * (plan.count - 1) end
  from generate_series(1, plan.count) as place
  cross join lateral (select trunc(spread / plan.count, 2) as equal) as part;
  if plan.down_payment > 0 then
    perform app.hand_on(plan.id);
    perform app.collect(
      plan.id, plan.customer_name, plan.down_payment, 'cash', app.riyadh_day(), plan.customer_id,
      p_document_kind => 'installment_plans', p_document_id => plan.id);
  else
    perform app.settle_plans(plan.tenant_id, app.account_of(plan.customer_id, plan.customer_name));
  end if;
  select * into plan from public.installment_plans where id = plan.id;
  return plan;
end $$;

-- Books what a customer pays of an instalment, under an id that the page gives the receipt. The cashier says what was
-- left to collect: if that has changed, somebody else took money for it meanwhile.
create function public.collect_installment(
  p_receipt text, p_installment text, p_remaining numeric, p_amount numeric, p_method text
) returns public.installments
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  due public.installments;
  receipt public.cashbox;
begin
  perform app.demand('view:invoices');
  -- The receipt first, so that it never settles two.
  perform app.lock_id(p_receipt);
  select * into due from public.installments where id = p_installment and tenant_id = company;
  if due.id is null then
    perform app.refuse();
  end if;
  perform app.lock_debtor(company, app.account_of(due.customer_id, due.customer_name));
  select * into due from public.installments where id = p_installment;
  select * into receipt from public.cashbox where id = p_receipt and tenant_id = company;
  if receipt.id is not null then
    if (receipt.document_id, receipt.amount, receipt.method) is distinct from (due.id, p_amount, p_method) then
      raise exception 'saved_before: حُفظ من قبل دون آخر تعديل';
    end if;
    perform app.check_not_returned(receipt.id);
    return due;
  elsif exists (select from public.installment_plans where id = due.plan_id and status = 'cancelled') then
    raise exception 'plan_cancelled: أُلغيت الخطة %، وتُسجَّل الدفعة على حساب العميل', due.plan_number;
  elsif due.amount - coalesce(due.paid_amount, 0) <> p_remaining then
    raise exception 'installment_collected: حُصّل من هذا القسط للتو، وتغيّر المتبقي منه';
  elsif (p_amount > 0 and p_amount <= p_remaining and p_amount = round(p_amount, 2)) is not true then
    raise exception 'bad_payment' using errcode = 'check_violation';
  end if;

  perform app.collect(
    p_receipt, due.customer_name, p_amount, p_method, app.riyadh_day(), due.customer_id,
    p_document_kind => 'installments', p_document_id => due.id);
  select * into due from public.installments where id = p_installment;
  return due;
end $$;

-- Gives a plan up. What is left of it is owed by its invoice alone.
create function public.cancel_installment_plan(p_id text) returns public.installment_plans
language plpgsql security definer set search_path = '' as $$
declare
  plan public.installment_plans;
begin
  perform app.demand('view:invoices');
  update public.installment_plans set status = case status when 'active' then 'cancelled' else status end
  where id = p_id and tenant_id = app.tenant_id() returning * into plan;
  if plan.id is null then
    perform app.refuse();
  elsif plan.status = 'completed' then
    raise exception 'plan_completed: سُدّدت الخطة % بالكامل', plan.number;
  end if;
  perform app.settle_plans(plan.tenant_id, app.account_of(plan.customer_id, plan.customer_name));
  return plan;
end $$;

-- An invoice that was taken back whole ends its plan.
create function app.end_plan() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if (
    select sum(note.total) >= invoice.total - 0.01
    from public.invoices as invoice join public.invoice_notes as note on note.tenant_id = invoice.tenant_id
      and invoice_id = invoice.id and note.type = 'credit' and debit_note_id is null
    where invoice.id = new.invoice_id and invoice.tenant_id = new.tenant_id
    group by invoice.id
  ) then
    update public.installment_plans set status = 'cancelled'
    where tenant_id = new.tenant_id and invoice_number = new.original_invoice_number and status <> 'completed';
  end if;
  return null;
end $$;
create trigger end_plan after insert on public.invoice_notes
  for each row when (new.type = 'credit' and new.debit_note_id is null) execute function app.end_plan();

-- Deletes a plan of which nothing was collected. A down payment stays in the cash book.
create function public.delete_installment_plan(p_id text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  plan public.installment_plans;
begin
  perform app.demand('view:invoices');
  select * into plan from public.installment_plans where id = p_id and tenant_id = app.tenant_id() for update;
  if exists (
    select from public.installments where tenant_id = plan.tenant_id and plan_id = plan.id and paid_amount > 0)
  then
    raise exception 'plan_collected: حُصّلت دفعات من الخطة %', plan.number;
  end if;
  delete from public.installments where tenant_id = plan.tenant_id and plan_id = plan.id;
  delete from public.installment_plans where id = plan.id;
  perform app.settle_plans(plan.tenant_id, app.account_of(plan.customer_id, plan.customer_name));
end $$;

-- A page of the plans, the newest first, each with what was paid of it and what is late. The sums over what
-- customers still owe are of all plans, whichever are sought.
create function public.installment_plans_page(
  p_q text default null, p_status text default null, p_limit integer default 50, p_offset integer default 0,
  p_sort text default null, p_dir text default 'asc', p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  sought constant text := app.search_pattern(p_q);
  plans jsonb;
begin
  execute format(
    $query$
      select coalesce(jsonb_agg(
        stored || jsonb_build_object('paid', paid, 'remaining', remaining, 'overdue', overdue)), '[]')
      from (
        -- What isn't sorted by is worked out for the page alone.
        select to_jsonb(plan) as stored,
          coalesce(down_payment, 0) + coalesce((
            select sum(paid_amount) from public.installments where plan_id = plan.id), 0) as paid,
          (select coalesce(sum(remaining), 0) from app.due_installments where plan_id = plan.id) as remaining,
          (select count(*) from app.due_installments as due where plan_id = plan.id and due.status = 'overdue') as overdue
        from public.installment_plans as plan
        where tenant_id = $1 and ($2 is null or status = $2)
          and ($3 is null or concat_ws(chr(10), number, customer_name, invoice_number) ~* $3)
        order by %s created_at desc, id limit $4 offset $5
      ) as page
    $query$, app.sorted_by(p_sort, p_dir, 'number', 'invoice_number', 'total', 'paid', 'remaining', 'count', 'status'))
  into plans using company, p_status, sought, case when p_sums then 0 else p_limit end, p_offset;
  if p_sums = false then
    return jsonb_build_object('rows', plans);
  end if;
  return (
    with matching as (
      select count(*) as count, coalesce(sum(total), 0) as total
      from public.installment_plans
      where tenant_id = company and (p_status is null or status = p_status)
        and (sought is null or concat_ws(chr(10), number, customer_name, invoice_number) ~* sought)
    )
    select jsonb_build_object('count', count, 'rows', plans, 'summary', (
      select jsonb_build_object(
        'total', total,
        'active', (select count(*) from public.installment_plans where tenant_id = company and status = 'active'),
        'remaining', coalesce(sum(remaining), 0),
        'overdue', count(*) filter (where status = 'overdue'))
      from app.due_installments where amount > coalesce(paid_amount, 0)))
    from matching);
end $$;

-- A page of the instalments that are still to be paid, the earliest first: all, the late ones ('overdue'), or those and the
-- next seven days' ('soon').
create function public.installments_page(
  p_filter text default 'open', p_limit integer default 50, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  answer jsonb;
begin
  with matching as not materialized (
    select * from app.due_installments
    where amount > coalesce(paid_amount, 0)
      and (p_filter = 'open' or status = 'overdue' or status = p_filter)
  )
  select jsonb_build_object(
    'count', case when p_sums is not false then (select count(*) from matching) end,
    'rows', case when p_sums is not true then (
      select coalesce(jsonb_agg(page order by due_date, plan_number, seq), '[]')
      from (select * from matching order by due_date, plan_number, seq limit p_limit offset p_offset) as page) end)
  into answer;
  return answer;
end $$;
