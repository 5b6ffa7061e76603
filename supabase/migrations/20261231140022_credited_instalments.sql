-- Whoever leaves in the middle of the year is credited the rest of it. What he was to have paid by then is still due.

create or replace function app.settle_plans(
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
  plans as materialized (
    select known_plans.*, (
      select coalesce(sum(coalesce(note.total_functional, note.total)), 0) from public.invoice_notes as note
      where note.tenant_id = p_tenant and note.invoice_id = known_plans.invoice_id and note.type = 'credit'
        and debit_note_id is null and note.created_at > plan.created_at) as credited
    from known_plans join public.installment_plans as plan on plan.id = plan_id
    where is_open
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
      -- What is credited after a plan was made comes off its last instalments: the first stay due on their days.
      case when plans.invoice_id is null then part.amount else greatest(0, least(part.amount,
        least(coalesce(document.amount, 0), sum(part.amount) over (partition by plan_id) - credited)
        - coalesce(sum(part.amount) over (
          partition by plan_id order by seq rows between unbounded preceding and 1 preceding), 0))) end as owed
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

-- Whoever was credited before is late with the same.
do $$
declare
  owed record;
  caller text;
begin
  for owed in
    select distinct plan.tenant_id, app.account_of(plan.customer_id, plan.customer_name) as account
    from public.installment_plans as plan
    join public.invoice_notes as note on note.tenant_id = plan.tenant_id and original_invoice_number = invoice_number
    where plan.status = 'active' and note.type = 'credit' and note.created_at > plan.created_at
  loop
    caller := app.act_for(owed.tenant_id);
    perform app.settle_plans(owed.tenant_id, owed.account);
    perform set_config('request.jwt.claims', caller, true);
  end loop;
end $$;
