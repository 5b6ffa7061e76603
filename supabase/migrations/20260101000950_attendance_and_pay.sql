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
select app.tenant_table('attendance', writers => '{view:hr}');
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
  gosi_employer numeric not null
);
-- Reports and costs count it as well.
select app.tenant_table('payroll',
  writers => '{view:hr}',
  readers => '{view:hr,view:reports,view:cost_centers,view:projects}');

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
select app.tenant_table('hr_requests', writers => '{view:requests}');
