-- Employees' own sign-ins follow the register: what is saved for an employee holds for the login at once.

create function app.follow_employee() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  works constant boolean := tg_op = 'UPDATE' and new.active is not false and new.has_login is not false;
begin
  if tg_op = 'DELETE' then
    -- It stays, without any rights: an account that has no login would own a company.
    update public.staff_logins
    set active = false, paused = false, is_admin = false, staff_id = null, permissions = default
    where company_id = old.tenant_id and staff_id = old.id;
  else
    -- Who comes back gets the login back, unless it was disabled by hand.
    update public.staff_logins
    set active = works and (active or paused), paused = not works and (active or paused),
      permissions = coalesce(new.permissions, '{"ver": 2}')
    where company_id = new.tenant_id and staff_id = new.id;
  end if;
  return null;
end $$;
create trigger staff_login after update of active, has_login, permissions or delete on app.employees
  for each row execute function app.follow_employee();

-- An account that is made for an employee belongs to the company from its first moment, and can do nothing before its
-- rights are saved. The service says whom it is for in a step of its own, so this listens to changes too. By its name it
-- comes after the trigger that gives every new account a company.
create function app.welcome_staff() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  employer constant uuid := new.raw_app_meta_data ->> 'company_id';
  employee constant text := new.raw_app_meta_data ->> 'staff_id';
begin
  if exists (select from public.staff_logins where user_id = new.id) then
    return null;
  end if;
  perform from app.employees where id = employee and tenant_id = employer for update;
  if not found or exists (select from public.staff_logins where company_id = employer and staff_id = employee) then
    raise exception 'create_failed';
  end if;
  insert into public.staff_logins (user_id, company_id, staff_id, active) values (new.id, employer, employee, false);
  return null;
end $$;
create trigger welcome_staff after insert or update of raw_app_meta_data on auth.users
  for each row when (new.raw_app_meta_data ? 'staff_id') execute function app.welcome_staff();

-- Whoever signed in by an address that the employee no longer has must sign in anew.
create function app.leave_address() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from auth.sessions
  where user_id = new.id and exists (select from public.staff_logins where user_id = new.id);
  return null;
end $$;
create trigger leave_address after update of email on auth.users
  for each row when (new.email is distinct from old.email) execute function app.leave_address();

-- Opens an employee's login with these rights, and tells the register. What else was granted there stays; without
-- `p_is_admin` so does whether it is an administrator's.
create function public.save_staff_login(
  p_employee text, p_email text, p_is_admin boolean, p_views text[], p_approvals text[]
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.gate_tenant();
begin
  perform from app.employees where id = p_employee and tenant_id = company for update;
  update public.staff_logins set is_admin = coalesce(p_is_admin, is_admin), active = false, paused = true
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

-- Stops an employee's login until it is saved again, and signs it out.
create function public.disable_staff_login(p_employee text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.gate_tenant();
  account uuid;
begin
  update public.staff_logins set active = false, paused = false
  where company_id = company and staff_id = p_employee
  returning user_id into account;
  if not found then
    raise exception 'no_login';
  end if;
  delete from auth.sessions where user_id = account;
end $$;

-- Employees' own logins, for whoever gives them rights: a login is no administrator's by its rights alone.
create function public.staff_login_states() returns table (staff_id text, is_admin boolean, active boolean)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('admin');
  return query
    select login.staff_id, login.is_admin, login.active
    from public.staff_logins as login
    where login.company_id = app.tenant_id() and login.staff_id is not null;
end $$;

-- An account that was given up, for its address: its employee has no login any more.
create function app.forget_login() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update app.employees set has_login = false, login_email = null where id = old.staff_id and tenant_id = old.company_id;
  return null;
end $$;
create trigger forget_login after delete on public.staff_logins
  for each row when (old.staff_id is not null) execute function app.forget_login();

-- Whose account an address is, and whether nobody signs in by it any more, so that a colleague can have it. One that is
-- kept for the operators is taken by nobody's. Only the service's functions may ask, because it tells who uses the service.
create function public.account_of_address(p_email text)
returns table (user_id uuid, company_id uuid, left_behind boolean, employee text)
language sql stable security definer set search_path = '' as $$
  select account.id, coalesce(login.company_id, account.id), (not login.active) is true, holder.name
  from auth.users as account
  left join public.staff_logins as login on login.user_id = account.id
  left join app.employees as holder on holder.id = login.staff_id and holder.tenant_id = login.company_id
  where account.email = lower(p_email) and not app.is_operators_address(p_email)
  union all
  select null, null, false, null where app.is_operators_address(p_email)
$$;
revoke execute on function public.account_of_address from authenticated;
