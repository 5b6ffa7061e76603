-- Costs and revenue of a branch are those of its cost centre.

alter table public.branches
  add column cost_center_id text;

-- Gives a branch a cost centre of its own, unless it has one by now.
create function public.link_branch_centre(p_branch text) returns public.cost_centers
language plpgsql security definer set search_path = '' as $$
declare
  branch public.branches;
  centre public.cost_centers;
begin
  perform app.demand('view:cost_centers');
  select * into branch from public.branches where id = p_branch and tenant_id = app.tenant_id() for update;
  if branch.id is null then
    perform app.refuse();
  end if;
  select * into centre from public.cost_centers where id = branch.cost_center_id and tenant_id = branch.tenant_id;
  if centre.id is null then
    insert into public.cost_centers (code, name, kind, status)
    values (branch.code, branch.name, 'branch', 'active')
    returning * into centre;
    update public.branches set cost_center_id = centre.id where id = branch.id;
  end if;
  return centre;
end $$;

-- What each cost centre paid its people between two days, for those who see what centres come to. Pay counts in the middle
-- of its month, for the centre that its run names, else for that of the employee. Nobody learns here what one person earns.
create function app.centre_wages(p_from date, p_to date) returns table (cost_center_id text, wages numeric)
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.may('view:hr', 'view:cost_centers', 'view:projects') then
    return query
    select case when pay ? 'cost_center_id' then pay ->> 'cost_center_id' else employee.cost_center_id end,
      sum(app.wages(pay))
    from public.payroll as run
    cross join jsonb_array_elements(run.details) as pay
    left join app.employees as employee on employee.id = pay ->> 'employee_id' and employee.tenant_id = run.tenant_id
    where run.tenant_id = app.tenant_id() and (run.month || '-15')::date between p_from and p_to
    group by 1;
  end if;
end $$;

-- What entries that somebody typed brought each cost centre and cost it, less those that were taken back. What documents post
-- counts with these. What such an entry takes from no centre, to share a salary, is taken off there; purchases count for none.
create index on public.journal_entries (tenant_id, entry_date) where source in ('manual', 'reversal');
create function app.centre_entries(p_from date, p_to date) returns table (cost_center_id text, revenue numeric, cost numeric)
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.may('view:cost_centers', 'view:projects', 'view:journal', 'view:reports') then
    return query
    select line.cost_center_id, coalesce(sum(credit - debit) filter (where kind = 'revenue'), 0),
      coalesce(sum(debit - credit) filter (where kind = 'expense'), 0)
    from public.journal_entries as entry
    join public.journal_lines as line on line.tenant_id = entry.tenant_id and entry_id = entry.id
    cross join lateral app.account_kind(account) as kind
    where entry.tenant_id = app.tenant_id() and entry.entry_date between p_from and p_to
      and entry.source in ('manual', 'reversal')
      and (line.cost_center_id is not null or account <> '5200' and exists (
        select from public.journal_lines as named
        where named.tenant_id = entry.tenant_id and named.entry_id = entry.id and named.cost_center_id is not null))
      and (reversal_of is null or exists (
        select from public.journal_entries as typed
        where typed.tenant_id = entry.tenant_id and typed.id = entry.reversal_of and typed.source = 'manual'))
    group by 1;
  end if;
end $$;

-- What each cost centre brought in and cost between two days, before VAT; null stands for what no centre bears.
create function public.cost_centre_sums(p_from date, p_to date)
returns table (cost_center_id text, revenue numeric, expenses numeric, payroll numeric)
language plpgsql stable set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  return query
  select booked.centre, sum(booked.revenue), sum(booked.expenses), sum(booked.payroll)
  from (
    select sold.cost_center_id as centre, sold.total - sold.vat as revenue, 0.0 as expenses, 0.0 as payroll
    from app.counted_sales as sold where date between p_from and p_to
    union all
    select expense.cost_center_id, 0, app.added_cost(expense), 0
    from public.expenses as expense where tenant_id = company and date between p_from and p_to
    union all
    select paid.cost_center_id, 0, 0, paid.wages from app.centre_wages(p_from, p_to) as paid
    union all
    select typed.cost_center_id, typed.revenue, typed.cost, 0 from app.centre_entries(p_from, p_to) as typed
  ) as booked
  group by booked.centre;
end $$;
