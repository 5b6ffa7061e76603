-- Who changed an employee's day by hand, and why.

alter table public.attendance
  add column entered_by text,
  add column edit_reason text, -- "device" when an import replaced the day
  add column edited_at timestamptz;
select app.cover_columns('attendance');
