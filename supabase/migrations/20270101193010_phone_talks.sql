-- A talk held its last 200 messages, and nobody came to those before them. With `before`, the first message that the phone
-- holds, it answers what was written before that.
create or replace function public.mobile_thread(p_device text, p jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.employees := app.demand_phone(p_device);
  peer app.employees;
  first_held app.mobile_messages;
begin
  select * into peer from app.employees where id = p ->> 'peer' and tenant_id = me.tenant_id and id <> me.id;
  if peer.id is null then
    raise exception 'not_found';
  end if;
  select * into first_held from app.mobile_messages
  where id = p ->> 'before' and (sender_id, recipient_id) in ((me.id, peer.id), (peer.id, me.id));
  if first_held.id is null then
    -- Whoever opens a talk reads it.
    first_held.created_at := 'infinity';
    first_held.id := '';
    update app.mobile_messages set read_at = now()
    where recipient_id = me.id and sender_id = peer.id and read_at is null;
  end if;
  return (
    select jsonb_build_object('name', peer.name, 'more', count(*) = 200, 'items', coalesce(jsonb_agg(jsonb_build_object(
      'id', id, 'body', body, 'at', created_at, 'mine', sender_id = me.id) order by created_at, id), '[]'))
    from (
      (select * from app.mobile_messages
        where sender_id = me.id and recipient_id = peer.id and (created_at, id) < (first_held.created_at, first_held.id)
        order by created_at desc, id desc limit 200)
      union all
      (select * from app.mobile_messages
        where sender_id = peer.id and recipient_id = me.id and (created_at, id) < (first_held.created_at, first_held.id)
        order by created_at desc, id desc limit 200)
      order by created_at desc, id desc limit 200
    ) as latest);
end $$;
