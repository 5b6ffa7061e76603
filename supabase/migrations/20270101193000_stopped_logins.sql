-- A login that was disabled opened again with whatever was saved for it, such as a corrected address: its old password had
-- all rights. Now it opens only for whoever means that.
drop function public.save_staff_login(text, text, boolean, text[], text[]);

-- Stores an employee's login with these rights, and tells the register. What else was granted there stays; without
-- `p_is_admin` so does whether it is an administrator's, and without `p_opens` one that was disabled stays so.
create function public.save_staff_login(
  p_employee text, p_email text, p_is_admin boolean, p_views text[], p_approvals text[], p_opens boolean default true
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.gate_tenant();
begin
  perform from app.employees where id = p_employee and tenant_id = company for update;
  update public.staff_logins
  set is_admin = coalesce(p_is_admin, is_admin), active = false, paused = p_opens is true or active or paused
  where company_id = company and staff_id = p_employee;
  if not found then
    raise exception 'no_login';
  end if;
  -- The login follows, and is active if the employee is.
  update app.employees
  set has_login = true, login_email = p_email, permissions = coalesce(permissions, '{}')
    || jsonb_build_object('ver', 2, 'views', p_views, 'approvals', p_approvals)
  where id = p_employee and tenant_id = company;
end $$;
