-- Writes to everybody of a department, or of the company. Whoever has no app yet finds the circular once he has, and its
-- sender hears how many those are: they counted as reached.
create or replace function public.mobile_cast(p_device text, p jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  scope constant text := app.broadcast_scope(me);
  words constant text := trim(p ->> 'body');
  target constant text := p ->> 'target';
  circular constant text := app.sent_id(me, p);
begin
  if scope is null or scope = 'dept' and target is distinct from 'dept' then
    raise exception 'not_allowed';
  elsif target = 'dept' and coalesce(trim(me.department), '') = '' then
    raise exception 'no_department';
  elsif length(words) >= 2 is not true or target is null then
    raise exception 'bad_request';
  elsif length(words) > 2000 then
    raise exception 'too_long';
  end if;
  perform app.lock_id(circular);
  if not exists (select from app.mobile_messages where sender_id = me.id and circular_id = circular) then
    insert into app.mobile_messages (sender_id, recipient_id, body, circular_id)
    select me.id, id, words, circular from app.colleagues_of(me)
    where target = 'all' or trim(department) = case target when 'dept' then trim(me.department) else target end;
    if found then
      perform app.log_device_event(
        me, 'm_circular', jsonb_build_object('target', left(target, 200), 'scope', scope), me.name);
    end if;
  end if;
  return (
    select jsonb_strip_nulls(jsonb_build_object(
      'recipients', count(device.id), 'no_phone', nullif(count(*) - count(device.id), 0)))
    from app.mobile_messages left join app.employee_devices as device on device.employee_id = recipient_id
    where sender_id = me.id and circular_id = circular);
end $$;
