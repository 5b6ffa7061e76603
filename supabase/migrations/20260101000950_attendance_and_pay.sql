-- Employees' days, their pay and what they ask for.

-- One row for an employee's day. Procedures write it, whichever way it comes in: whoever could write his own would pay himself.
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
  filled_in boolean not null default false, -- the office took him for present, at the times of his shift
  device_id text,
  site_name text, -- work site; "عن بُعد" marks a remote day
  auth_in text check (auth_in = 'biometric'),
  auth_out text check (auth_out = 'biometric'),
  notes text
);
select app.tenant_table('attendance', writers => '{procedures}', readers => '{view:hr}', person => 'employee_id');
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
  items jsonb default '[]' check (length(items::text) <= 100000), -- shape by type
  details text check (length(details) <= 10000),
  status text not null check (status in ('draft', 'pending_dept', 'dept_approved', 'approved', 'rejected', 'settled',
    'pending_dept_head', 'pending_finance_clearance', 'approved_and_active', 'rejected_with_reason', 'final_approved',
    'cancelled')),
  dept_remarks text check (length(dept_remarks) <= 10000),
  dept_approved_by text,
  dept_approved_at timestamptz,
  final_approved_by text,
  final_approved_at timestamptz,
  last_step_at timestamptz not null default now() -- since then it is as it is
);
select app.tenant_table('hr_requests',
  writers => '{view:requests}',
  readers => '{view:hr}',
  person => 'employee_id');
select app.own_ids('hr_requests');
create policy deciders on public.hr_requests to authenticated
  using (tenant_id = (select app.tenant_id()) and status <> 'draft'
    and coalesce(nullif(department, ''), 'hr') = any ((select app.approved_departments())::text[]));

-- The few of all years on which something was done lately.
create index on public.hr_requests (tenant_id, last_step_at);
create function app.note_request_step() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.last_step_at := greatest(new.created_at, new.dept_approved_at, new.final_approved_at);
  elsif new.status <> old.status then
    new.last_step_at := now();
  end if;
  return new;
end $$;
create trigger stepped before insert or update of status on public.hr_requests
  for each row execute function app.note_request_step();

-- What is asked for says which department that is (requestKinds.ts of the pages): nobody chooses who decides on
-- his advance.
create function app.address_request() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.department := case
    when new.type in ('material_request', 'stationery', 'pantry', 'cleaning', 'maintenance', 'vehicle') then 'warehouse'
    when new.type = 'purchase_request' then 'finance'
    else 'hr'
  end;
  return new;
end $$;
create trigger addressed before insert or update of department, type on public.hr_requests
  for each row execute function app.address_request();

-- Pay recovers an advance, so only employees get one: neither the owner, nor a login that belongs to nobody, nor whoever was
-- deleted since.
create function app.demand_payroll_entry(p_company uuid, p_employee text) returns void
language plpgsql stable set search_path = '' as $$
begin
  if not exists (select from public.employees where id = p_employee and tenant_id = p_company) then
    raise exception 'advance_employee: تُستردّ السلفة من الراتب، فاختر موظفاً';
  end if;
end $$;

-- People ask, and procedures decide and settle. Human resources award bonuses and penalties without being asked, and take
-- them back until they are settled: whoever writes one signs it, and nobody writes his own.
create function app.check_hr_request() returns trigger
language plpgsql set search_path = '' as $$
declare
  me constant app.person := app.acting(new.requested_by_name);
  administers constant boolean := me.id is null or me.is_admin;
  asked constant boolean := new.status in ('draft', 'pending_dept')
    and num_nonnulls(new.dept_approved_by, new.dept_approved_at, new.final_approved_by, new.final_approved_at) = 0;
  own boolean;
  awards boolean;
begin
  if tg_op = 'INSERT' or asked then
    -- Only the owner's own requests name no employee.
    new.employee_id := coalesce(nullif(new.employee_id, ''), me.id);
    -- Whoever decides or pays reads the names that the register knows, not those that were typed.
    new.employee_name := coalesce((select name from public.employees where id = new.employee_id), new.employee_name);
    new.requested_by_name := me.name;
    new.requested_by_role := me.title;
    if new.type = 'advance' and new.status <> 'draft' then
      perform app.demand_payroll_entry(new.tenant_id, new.employee_id);
    end if;
  end if;
  -- Whose it is, is known only now.
  own := app.is_own(me, old.employee_id) or app.is_own(me, new.employee_id);
  awards := new.type in ('bonus', 'penalty') and not own and (administers or app.may('view:hr'));
  if not (case tg_op
    when 'INSERT' then asked and (own or administers) or awards and new.status = 'approved'
    when 'DELETE' then (own or administers) and old.status not in ('approved', 'approved_and_active', 'settled')
    else
      old.status = 'draft' and asked and new.employee_id is not distinct from old.employee_id and (own or administers)
      or awards and old.status = 'approved' and new.status = 'rejected'
        and to_jsonb(new) - 'status' = to_jsonb(old) - 'status'
    end)
  then
    perform app.refuse();
  end if;
  return coalesce(new, old);
end $$;
create trigger decisions before insert or update or delete on public.hr_requests
  for each row when (current_user = 'authenticated') execute function app.check_hr_request();
