-- A service that was logged for the wrong vehicle stayed a cost of that one's branch once it was corrected. Where another branch
-- bears it, the service is taken back with its expense and logged anew.
create function app.keep_service_branch() returns trigger
language plpgsql set search_path = '' as $$
begin
  if exists (
    select from public.vehicles where id = new.vehicle_id and tenant_id = new.tenant_id and branch_id <> old.branch_id)
  then
    raise exception 'service_of_branch: تكلفة الصيانة مسجلة على فرع آخر، فتراجع عنها وسجّلها من جديد';
  end if;
  return new;
end $$;
create trigger booked_branch before update of vehicle_id on public.vehicle_maintenance
  for each row when (old.expense_id is not null and new.vehicle_id <> old.vehicle_id)
  execute function app.keep_service_branch();
