-- Instalments are made with their plan, and each is collected together with its receipt, by one cashier.

create trigger number before insert on public.installment_plans
  for each row when (new.number is null) execute function app.give_number('INS-');
create index on public.installments (tenant_id, due_date) where amount > coalesce(paid_amount, 0);

-- The caller's instalments with what is left of each, and where it stands today.
create view app.due_installments with (security_invoker = true) as
select installment.*, paid, amount - paid as remaining,
  case
    when paid >= amount then 'paid'
    when due_date < today then 'overdue'
    when paid > 0 then 'partial'
    when due_date <= today + 7 then 'soon'
    else 'upcoming'
  end as status
from public.installments as installment
cross join lateral (
  select coalesce(paid_amount, 0) as paid, (now() at time zone 'Asia/Riyadh')::date as today
) as known
where tenant_id = (select app.tenant_id());
grant select on app.due_installments to authenticated, service_role;

-- Spreads what a customer owes over the days of a schedule. The instalments come to the total without the down payment,
-- to the halala: the last one takes what division leaves. The down payment is booked as it is paid, now and in cash.
create function public.create_installment_plan(p_plan jsonb) returns public.installment_plans
language plpgsql security definer set search_path = '' as $$
declare
  plan public.installment_plans := jsonb_populate_record(null::public.installment_plans, p_plan);
  stored public.installment_plans;
  spread numeric;
begin
  perform app.demand('view:invoices');
  plan.tenant_id := app.tenant_id();
  plan.created_at := now();
  plan.number := null;
  -- Whoever bought by the invoice is meant, also where another one has the name.
  select p_id, p_name into plan.customer_id, plan.customer_name
  from app.find_party(plan.tenant_id, 'customer', coalesce(plan.customer_id, (
    select customer_id from public.invoices
    where tenant_id = plan.tenant_id and number = plan.invoice_number and customer_name = plan.customer_name
  )), plan.customer_name);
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
    perform public.record_customer_payment(
      plan.id, plan.customer_name, plan.down_payment, 'cash', (now() at time zone 'Asia/Riyadh')::date, plan.customer_id);
  end if;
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
  today constant date := (now() at time zone 'Asia/Riyadh')::date;
  due public.installments;
  receipt public.cashbox;
begin
  perform app.demand('view:invoices');
  -- The receipt first, so that it never settles two.
  perform app.lock_id(p_receipt);
  -- One payment of a plan after the other, so that the last one sees that it is.
  perform from public.installment_plans
  where tenant_id = company and id = (
    select plan_id from public.installments where id = p_installment and tenant_id = company)
  for update;
  select * into due from public.installments where id = p_installment and tenant_id = company for update;
  if due.id is null then
    perform app.refuse();
  end if;
  select * into receipt from public.cashbox where id = p_receipt and tenant_id = company;
  if receipt.id is not null then
    if (receipt.document_id, receipt.amount, receipt.method) is distinct from (due.id, p_amount, p_method) then
      raise exception 'saved_before: حُفظ من قبل دون آخر تعديل';
    end if;
    return due;
  elsif due.amount - coalesce(due.paid_amount, 0) <> p_remaining then
    raise exception 'installment_collected: حُصّل من هذا القسط للتو، وتغيّر المتبقي منه';
  elsif (p_amount > 0 and p_amount <= p_remaining and p_amount = round(p_amount, 2)) is not true then
    raise exception 'bad_payment' using errcode = 'check_violation';
  end if;

  perform public.record_customer_payment(p_receipt, due.customer_name, p_amount, p_method, today, due.customer_id);
  update public.cashbox set document_kind = 'installments', document_id = due.id
  where id = p_receipt and tenant_id = company;
  update public.installments
  set paid_amount = coalesce(paid_amount, 0) + p_amount, paid_date = today, method = p_method
  where id = due.id returning * into due;
  update public.installment_plans set status = 'completed'
  where id = due.plan_id and tenant_id = company and not exists (
    select from public.installments
    where tenant_id = company and plan_id = due.plan_id and amount > coalesce(paid_amount, 0));
  return due;
end $$;

-- Gives a plan up. What is left of it can still be collected.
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
  return plan;
end $$;

-- An invoice that was taken back whole ends its plan: what is left of it is owed no more, and nobody collects it.
create function app.end_plan() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  ended text[];
begin
  if (
    select sum(note.total) >= invoice.total - 0.01
    from public.invoices as invoice join public.invoice_notes as note on note.tenant_id = invoice.tenant_id
      and invoice_id = invoice.id and note.type = 'credit' and debit_note_id is null
    where invoice.id = new.invoice_id and invoice.tenant_id = new.tenant_id
    group by invoice.id
  ) then
    with plans as (
      update public.installment_plans set status = 'cancelled'
      where tenant_id = new.tenant_id and invoice_number = new.original_invoice_number and status <> 'completed'
      returning id
    )
    select array_agg(id) into ended from plans;
    update public.installments set amount = coalesce(paid_amount, 0)
    where tenant_id = new.tenant_id and plan_id = any (ended) and amount > coalesce(paid_amount, 0);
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
end $$;

-- A page of the plans, the newest first, each with what was paid of it and what is late. The sums over what
-- customers still owe are of all plans, whichever are sought.
create function public.installment_plans_page(
  p_q text default null, p_status text default null, p_limit integer default 50, p_offset integer default 0,
  p_sort text default null, p_dir text default 'asc', p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  company constant uuid := app.tenant_id();
  sought constant text := app.search_pattern(p_q);
  plans jsonb;
begin
  execute format(
    $query$
      select coalesce(jsonb_agg(row), '[]')
      from (
        select to_jsonb(plan) || to_jsonb(sums) as row
        from public.installment_plans as plan
        cross join lateral (
          select coalesce(plan.down_payment, 0) + coalesce(sum(least(paid, amount)), 0) as paid,
            coalesce(sum(greatest(remaining, 0)), 0) as remaining,
            count(*) filter (where due.status = 'overdue') as overdue
          from app.due_installments as due where plan_id = plan.id
        ) as sums
        where tenant_id = $1 and ($2 is null or status = $2)
          and ($3 is null or concat_ws(chr(10), number, customer_name, invoice_number) ~* $3)
        order by %s created_at desc, id limit $4 offset $5
      ) as page
    $query$, app.sorted_by(p_sort, p_dir, 'number', 'total', 'paid', 'remaining', 'count', 'status'))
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
