-- A service that was logged for the wrong vehicle stayed a cost of that one's branch once it was corrected. Where another cost centre
-- bears it, the service is taken back with its expense and logged anew.
create function app.keep_service_branch() returns trigger
language plpgsql set search_path = '' as $$
begin
  if (select count(distinct coalesce(cost_center_id, '')) > 1 from public.branches
      where tenant_id = new.tenant_id
        and id in (old.branch_id, (select branch_id from public.vehicles where id = new.vehicle_id)))
  then
    raise exception 'service_of_branch: تكلفة الصيانة مسجلة على فرع آخر، فتراجع عنها وسجّلها من جديد';
  end if;
  return new;
end $$;
create trigger booked_branch before update of vehicle_id on public.vehicle_maintenance
  for each row when (old.expense_id is not null and new.vehicle_id <> old.vehicle_id)
  execute function app.keep_service_branch();
