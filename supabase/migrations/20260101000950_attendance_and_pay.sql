-- Employees' days, their pay and what they ask for.

-- One row for an employee's day; written by the web app and by `mobile-api`.
create table public.attendance (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  date date not null, -- working day; an overnight shift's first day
  status text check (status in ('present', 'absent', 'leave')),
  check_in text, -- local wall time, no zone
  check_out text, -- carries the row's date, even after midnight
  hours numeric,
  worked_minutes integer,
  late_minutes integer,
  early_leave_minutes integer,
  overtime_minutes integer,
  shift_id text,
  source text check (source in ('manual', 'device', 'mobile')),
  device_id text,
  site_name text, -- work site; "عن بُعد" marks a remote day
  auth_in text check (auth_in = 'biometric'),
  auth_out text check (auth_out = 'biometric'),
  notes text
);
select app.tenant_table('attendance', writers => '{view:hr}', readers => '{view:hr}', person => 'employee_id');
create unique index on public.attendance (tenant_id, employee_id, date);

-- Approved payroll runs; a month may have several.
create table public.payroll (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  month text not null check (month ~ '^[0-9]{4}-[0-9]{2}$'),
  details jsonb not null,
  total numeric not null, -- nets and both GOSI shares
  net_paid numeric not null,
  gosi_deducted boolean not null,
  gosi_employee numeric not null,
  gosi_employer numeric not null,
  advances numeric not null default 0, -- recovered from the nets; the wages of the month are these and the total
  approved_by text
);
-- Reports, cost centres and projects get its sums from procedures, and nobody's own pay.
select app.tenant_table('payroll', writers => '{procedures}', readers => '{view:hr}');

-- Departmental requests (the older model beside the request workflow).
create table public.hr_requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  department text check (department in ('hr', 'warehouse', 'finance')), -- empty reads as hr
  type text not null check (type in (
    'advance', 'leave', 'iqama_card', 'resignation', 'inquiry', 'material_request', 'stationery', 'pantry', 'cleaning',
    'maintenance', 'vehicle', 'purchase_request', 'bonus', 'penalty', 'new_hire')),
  requested_by_name text,
  requested_by_role text default '', -- job title
  employee_id text, -- null for the owner
  employee_name text,
  amount numeric default 0,
  date_from date, -- leave only; may lie after date_to
  date_to date, -- leave only
  items jsonb default '[]', -- shape by type
  details text,
  status text not null check (status in ('draft', 'pending_dept', 'dept_approved', 'approved', 'rejected', 'settled',
    'pending_dept_head', 'pending_finance_clearance', 'approved_and_active', 'rejected_with_reason', 'final_approved',
    'cancelled')),
  dept_remarks text,
  dept_approved_by text,
  dept_approved_at timestamptz,
  final_approved_by text,
  final_approved_at timestamptz
);
select app.tenant_table('hr_requests',
  writers => '{view:requests}',
  readers => '{view:hr}',
  person => 'employee_id');
select app.own_ids('hr_requests');
create policy deciders on public.hr_requests to authenticated
  using (tenant_id = (select app.tenant_id()) and status <> 'draft'
    and coalesce(nullif(department, ''), 'hr') = any ((select app.approved_departments())::text[]));

-- An employee asks, the department of the request approves, an administrator has the last word, and payroll settles.
-- Human resources award bonuses and penalties without being asked, but not to themselves.
create function app.check_hr_request() returns trigger
language plpgsql set search_path = '' as $$
declare
  me constant text := app.employee_id();
  decision constant text[] := '{status,dept_remarks,dept_approved_by,dept_approved_at,rejection_reason}';
  asked boolean;
begin
  if app.may('admin') then
    return coalesce(new, old);
  end if;

  asked := new.employee_id = me and new.status in ('draft', 'pending_dept')
    and num_nonnulls(new.dept_approved_by, new.dept_approved_at, new.final_approved_by, new.final_approved_at) = 0;
  if asked then
    -- Whoever decides reads the name of who asked, not one that was typed.
    new := jsonb_populate_record(new, coalesce((
      select jsonb_build_object(
        'requested_by_name', name, 'employee_name', name, 'requested_by_role', coalesce(job_title, ''))
      from public.employees where id = me), '{}'));
  end if;
  if tg_op = 'INSERT' then
    if asked
      or new.employee_id <> me and new.type in ('bonus', 'penalty') and new.status = 'approved' and app.may('view:hr')
    then
      return new;
    end if;
  elsif tg_op = 'DELETE' then
    if old.employee_id = me and old.status not in ('approved', 'approved_and_active', 'settled') then
      return old;
    end if;
  elsif old.employee_id = me and old.status = 'draft' and asked
    or to_jsonb(new) - decision = to_jsonb(old) - decision and (
      old.status = 'pending_dept' and new.status in ('dept_approved', 'rejected')
        and app.may('approve:' || coalesce(nullif(old.department, ''), 'hr')))
  then
    return new;
  end if;
  perform app.refuse();
end $$;
create trigger decisions before insert or update or delete on public.hr_requests
  for each row when (current_user = 'authenticated') execute function app.check_hr_request();
