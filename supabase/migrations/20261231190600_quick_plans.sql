-- What all customers of a page owe is asked at once: with thousands of plans, their page waited a second for one after the other.

-- Those of the plans behind which the books know no sale: they name no invoice, and their customer owes less than they and those
-- before them are to collect. For whoever may see these plans.
create function app.unsold_plans(p_ids text[]) returns text[]
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  unsure constant text[] := array(
    select id from public.installment_plans
    where tenant_id = company and id = any (p_ids) and invoice_number is null and status <> 'cancelled');
begin
  if unsure = '{}' then
    return unsure;
  end if;
  return array(
    with debts as materialized (
      select * from app.debts(null, true)
    )
    select plan.id
    from public.installment_plans as plan
    left join debts on account = app.account_of(plan.customer_id, plan.customer_name)
    where plan.id = any (unsure) and coalesce(outstanding, 0) < (
      select coalesce(sum(part.amount - coalesce(paid_amount, 0)), 0)
      from public.installment_plans as other
      join public.installments as part on part.tenant_id = company and plan_id = other.id
      where other.tenant_id = company and other.status <> 'cancelled'
        and app.account_of(other.customer_id, other.customer_name) = app.account_of(plan.customer_id, plan.customer_name)
        and (other.invoice_number is not null or other.created_at <= plan.created_at)));
end $$;

-- A page of the plans, the newest first, each with what was paid of it and what is late, and whether the books know no sale
-- behind it ("unsold"). The sums over what customers still owe are of all plans, whichever are sought.
create or replace function public.installment_plans_page(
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
      with page as materialized (
        -- What isn't sorted by is worked out for the page alone.
        select plan,
          coalesce(down_payment, 0) + coalesce((
            select sum(paid_amount) from public.installments where plan_id = plan.id), 0) as paid,
          (select coalesce(sum(remaining), 0) from app.due_installments where plan_id = plan.id) as remaining,
          (select count(*) from app.due_installments as due where plan_id = plan.id and due.status = 'overdue') as overdue
        from public.installment_plans as plan
        where tenant_id = $1 and ($2 is null or status = $2)
          and ($3 is null or concat_ws(chr(10), number, customer_name, invoice_number) ~* $3)
        order by %s created_at desc, id limit $4 offset $5
      )
      select coalesce(jsonb_agg(
        to_jsonb(plan) || jsonb_build_object(
          'paid', paid, 'remaining', remaining, 'overdue', overdue, 'unsold', (plan).id = any (
            (select app.unsold_plans(array(select (plan).id from page)))::text[]))), '[]')
      from page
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

drop function app.is_unsold(public.installment_plans);
