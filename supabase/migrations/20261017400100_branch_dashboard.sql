-- All branches side by side.

-- What each branch brought in and cost between two days, before VAT, whom and what it has, and whatever can run out there:
-- papers, rent, vehicles with the latest service of each kind, and permits. It shows the branches in use that the caller
-- works for.
create function public.branch_dashboard(p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  shown text[];
begin
  perform app.demand('view:branches');
  shown := array(select id from public.branches where tenant_id = company and active and app.in_branch_scope(id));
  return jsonb_build_object(
    'branches', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'branch_id', branch.id, 'centre', nullif(branch.cost_center_id, ''),
        'sales', coalesce(sums.revenue, 0), 'expenses', coalesce(sums.expenses, 0),
        'staff', people.count, 'payroll', people.pay, 'registers', tills.count, 'open_shifts', tills.open)), '[]')
      from public.branches as branch
      left join public.cost_centre_sums(p_from, p_to) as sums on sums.cost_center_id = branch.cost_center_id
      cross join lateral (
        select count(*), coalesce(sum(coalesce(monthly_salary, salary)), 0) as pay
        from app.employees where tenant_id = company and branch_id = branch.id and active is not false
      ) as people
      cross join lateral (
        select count(*), coalesce(sum((
          select count(*) from public.pos_shifts
          where tenant_id = company and register_id = register.id and status = 'open')), 0) as open
        from public.pos_registers as register where tenant_id = company and branch_id = branch.id and active
      ) as tills
      where branch.id = any (shown)),
    -- Sales that name no cost centre are missing from all branches. Only whoever sees all of them is told.
    'unplaced_sales', (
      select coalesce(sum(revenue), 0) from public.cost_centre_sums(p_from, p_to)
      where coalesce(cost_center_id, '') = '' and app.branch_scope() is null),
    'documents', (
      select coalesce(jsonb_agg(to_jsonb(paper) order by created_at desc, id), '[]')
      from public.branch_documents as paper
      where tenant_id = company and branch_id = any (shown) and status = 'active' and expiry_date is not null),
    'obligations', (
      select coalesce(jsonb_agg(to_jsonb(obligation) order by created_at desc, id), '[]')
      from public.branch_obligations as obligation
      where tenant_id = company and branch_id = any (shown) and active),
    'vehicles', (
      select coalesce(jsonb_agg(to_jsonb(vehicle) order by created_at desc, id), '[]')
      from public.vehicles as vehicle
      where tenant_id = company and branch_id = any (shown) and status <> 'sold'),
    'maintenance', (
      select coalesce(jsonb_agg(to_jsonb(latest)), '[]')
      from app.latest_services(company) as latest
      join public.vehicles as vehicle on vehicle.id = vehicle_id and vehicle.tenant_id = company
      where vehicle.branch_id = any (shown) and vehicle.status <> 'sold'),
    'permits', (
      select coalesce(jsonb_agg(to_jsonb(permit) order by created_at desc, id), '[]')
      from public.vehicle_permits as permit
      where tenant_id = company and branch_id = any (shown) and not exists (
        select from public.vehicles where id = vehicle_id and tenant_id = company and status = 'sold')));
end $$;
