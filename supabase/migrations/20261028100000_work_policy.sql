-- Days that are worked otherwise than the shifts say.

-- Shorter hours for some weeks, above all in Ramadan.
create table public.work_ramadan_periods (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  date_from date not null,
  date_to date not null,
  daily_hours numeric default 6 check (daily_hours between 1 and 12), -- say the end where none is given
  start_time text check (start_time ~ '^([01]\d|2[0-3]):[0-5]\d$'), -- null: the shift's own
  end_time text check (end_time ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  break_minutes integer default 0 check (break_minutes >= 0),
  shift_ids jsonb check (jsonb_typeof(shift_ids) = 'array'), -- null or empty: all shifts
  notes text,
  active boolean not null default true,
  check (date_to between date_from and date_from + 40)
);
select app.tenant_table('work_ramadan_periods', writers => '{view:hr}');

-- Days on which somebody works elsewhere and checks in from there.
create table public.work_remote_days (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  date date not null,
  reason text,
  status text not null check (status in ('approved', 'cancelled')),
  approved_by text
);
select app.tenant_table('work_remote_days', writers => '{view:hr}', readers => '{view:hr}', person => 'employee_id');
select app.others_decide('work_remote_days', person => 'employee_id');
create unique index on public.work_remote_days (tenant_id, employee_id, date) where status = 'approved';

-- The employee hears of it, whoever grants, moves or withdraws such a day.
create function app.tell_remote_day() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  before constant date := case when old.status = 'approved' then old.date end;
  granted constant date := case when new.status = 'approved' then new.date end;
begin
  if (before, old.employee_id) is not distinct from (granted, new.employee_id)
    or greatest(before, granted) >= app.today() is not true
  then
    return null;
  elsif old.employee_id = new.employee_id and before <> granted then
    perform app.notify_phone(
      new.tenant_id, new.employee_id, 'نُقل العمل عن بُعد من يوم ' || before || ' إلى ' || granted, new.reason);
    return null;
  end if;
  if before >= app.today() then
    perform app.notify_phone(old.tenant_id, old.employee_id, 'أُلغي العمل عن بُعد يوم ' || before);
  end if;
  if granted >= app.today() then
    perform app.notify_phone(new.tenant_id, new.employee_id, 'عمل عن بُعد يوم ' || granted, new.reason);
  end if;
  return null;
end $$;
create trigger told after insert or update or delete on public.work_remote_days
  for each row execute function app.tell_remote_day();
