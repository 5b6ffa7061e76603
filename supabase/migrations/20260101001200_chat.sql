-- Messages of the internal messenger; the page selects, inserts and deletes directly.
create table public.chat_messages (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  channel text not null check (channel ~ '^(dept:[a-z]+|dm:[^|]+[|][^|]+)$'), -- dm:ID|ID (ids sorted) or dept:KEY
  sender_id text not null, -- employee id, or "owner"
  sender_name text not null,
  body text not null check (length(body) between 1 and 2000)
);
select app.tenant_table('chat_messages', writers => '{person}', person => 'sender_id');
revoke update on public.chat_messages from authenticated;
create index on public.chat_messages (tenant_id, channel, created_at desc);

-- The rooms of the departments, with the rights that let somebody in: any view of the department's.
create function app.rooms() returns table (room text, rights text[])
language plpgsql immutable set search_path = '' as $$
begin
  return query
  select 'dept:' || name, array(select 'view:' || view from unnest(views) as view)
  from (values
    ('finance', '{dashboard,journal,ecom_fin,expenses,petty_cash,cost_centers,profitloss,debtaging}'::text[]),
    ('treasury', '{treasury_bank}'), ('sales', '{sales,invoices}'), ('pos', '{pos}'), ('branches', '{branches}'),
    ('crm', '{crm}'), ('purchasing', '{scm,purchases}'), ('scm', '{inventory}'), ('ecom', '{ecom}'),
    ('clinic', '{clinic}'), ('realestate', '{realestate}'), ('stakeholders', '{stakeholders}'),
    ('contracting', '{contracting}'), ('restaurant', '{restaurant}'), ('manufacturing', '{manufacturing}'),
    ('hr', '{hr}'), ('projects', '{projects}'), ('marketing', '{marketing}'), ('assets', '{fixed_assets}'),
    ('reports', '{reports}'), ('settings', '{settings}')
  ) as department (name, views);
end $$;

-- Those that the caller belongs to.
create function app.chat_rooms() returns text[]
language plpgsql stable set search_path = '' as $$
begin
  return array(select room from app.rooms() where app.may(variadic rights));
end $$;

-- Who writes and reads here: the employee of a staff login, the one at a shared screen, or the owner. Nobody, where the
-- page names an employee whose PIN isn't known any more.
create function app.chat_person() returns text
language plpgsql stable set search_path = '' as $$
begin
  return coalesce(app.employee_id(), app.at_screen(),
    case when current_setting('request.headers', true) like '%"x-employee"%' is not true then 'owner' end);
end $$;

-- Two people's messages are theirs alone, also where somebody else is an administrator or the owner.
drop policy own_company on public.chat_messages;
create policy own_rooms on public.chat_messages to authenticated using (
  tenant_id = (select app.tenant_id()) and case
    when channel like 'dm:%' then (select app.chat_person()) = any (string_to_array(substr(channel, 4), '|'))
    else (select app.may('admin')) or channel = any ((select app.chat_rooms())::text[]) end);

-- Nobody writes under another name or at another time, and only administrators delete what others wrote.
create function app.sign_message() returns trigger
language plpgsql set search_path = '' as $$
declare
  me constant app.person := app.acting(new.sender_name);
begin
  if tg_op = 'DELETE' then
    if not me.is_admin and old.sender_id is distinct from me.id then
      perform app.refuse();
    end if;
    return old;
  end if;
  new.created_at := now();
  new.sender_name := me.name;
  if app.employee_id() is null then
    new.sender_id := coalesce(me.id, 'owner');
  end if;
  return new;
end $$;
create trigger sign before insert or delete on public.chat_messages
  for each row when (current_user = 'authenticated') execute function app.sign_message();

-- The newest messages of a room, oldest first, with a mark for just these. An open room asks every few seconds and sends
-- the mark of what it shows: the answer is null as long as that is right.
create function public.chat_room(p_room text, p_shown text default '') returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  newest constant text[] := array(
    select id from public.chat_messages
    where tenant_id = (select app.tenant_id()) and channel = p_room order by created_at desc, id limit 100);
  mark constant text := md5(newest::text);
begin
  return case when mark <> p_shown then jsonb_build_object('mark', mark, 'messages', (
    select coalesce(jsonb_agg(to_jsonb(message) - 'tenant_id' order by created_at, id desc), '[]')
    from public.chat_messages as message where id = any (newest))) end;
end $$;
