-- How overtime and lateness are counted and paid: for the company, and otherwise for a branch, a department or somebody.
-- What a policy leaves empty is as the labour law has it, and not as in the company's own.
create table public.work_policies (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  scope text not null check (scope in ('company', 'branch', 'department', 'employee')),
  scope_key text, -- the branch's id, the department's name or the employee's id
  active boolean not null default true,
  ot_enabled boolean,
  ot_rate_weekday numeric check (ot_rate_weekday between 1 and 3), -- 1.5 pays an hour at 150 %
  ot_rate_offday numeric check (ot_rate_offday between 1 and 3),
  ot_rate_holiday numeric check (ot_rate_holiday between 1 and 3),
  ot_block_min numeric check (ot_block_min between 1 and 60),
  ot_auto_minutes numeric check (ot_auto_minutes between 0 and 240), -- after the shift, until phones are checked out
  ot_daily_cap_min numeric check (ot_daily_cap_min between 15 and 720), -- null: no cap
  ot_monthly_cap_min numeric check (ot_monthly_cap_min between 60 and 20000),
  ot_comp_leave boolean, -- leave in place of pay
  wage_days numeric check (wage_days between 20 and 31),
  wage_hours numeric check (wage_hours between 4 and 12),
  late_grace_min numeric check (late_grace_min between 0 and 120), -- null: the shift's own
  late_round_block numeric check (late_round_block between 1 and 60),
  late_multiplier numeric check (late_multiplier between 0 and 3),
  early_multiplier numeric check (early_multiplier between 0 and 3),
  early_deduct boolean,
  bio_required boolean not null default true, -- phones ask for the fingerprint
  notes text,
  check (scope = 'company' or coalesce(trim(scope_key), '') <> '')
);
select app.tenant_table('work_policies', writers => '{view:hr}', readers => '{view:hr}');
select app.others_decide('work_policies', person => 'scope_key');
