-- Follow-up of requests: questions to the requester with their answers, why a stage takes long, and what comes of all that
-- for those who oversee the workflow.

create table public.request_notes (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  request_id text not null,
  kind text not null check (kind in ('info_request', 'info_reply', 'delay_reason', 'comment')),
  body text not null check (trim(body) <> '' and length(body) <= 2000),
  party text check (party in ('requester', 'approver', 'other')), -- who is to answer, or who caused the delay
  reply_to text, -- the info_request that this answers
  due_at timestamptz, -- until when an answer is wanted
  created_by text not null,
  created_by_dept text
);
select app.tenant_table('request_notes', writers => '{view:requests}');
select app.seen_with_request('request_notes', 'request_id');
revoke update, delete on public.request_notes from authenticated;
create index on public.request_notes (request_id);

-- Only who decides or oversees asks, only the requester answers, and all of them say why it takes long.
create function app.check_note() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  me constant app.person := app.acting(new.created_by);
  request public.requests;
  decides_as text;
  decides boolean;
  may boolean;
begin
  select * into request from public.requests where id = new.request_id and tenant_id = app.tenant_id();
  decides_as := app.authority(me, request);
  decides := decides_as in ('hr', 'warehouse', 'finance', 'owner');
  may := request.status <> 'draft' and app.sees_request(me, request) and case new.kind
    when 'info_request' then
      request.status = 'in_progress' and (decides or me.is_admin or me.oversees) and not app.is_mine(me, request)
    when 'info_reply' then
      request.status = 'in_progress' and app.is_mine(me, request) and exists (
        select from public.request_notes where id = new.reply_to and request_id = request.id and kind = 'info_request')
    when 'delay_reason' then
      request.status = 'in_progress' and (decides or me.is_admin or me.oversees or app.is_mine(me, request))
    else true end;
  if may is not true then
    perform app.refuse();
  end if;
  new.body := trim(new.body);
  new.party := coalesce(new.party, case when new.kind like 'info\_%' then 'requester' else 'approver' end);
  new.reply_to := case new.kind when 'info_reply' then new.reply_to end;
  new.created_by_dept := case when new.kind <> 'info_reply' and decides then decides_as
    else nullif(me.department, '') end;
  return new;
end $$;
create trigger checked before insert on public.request_notes
  for each row when (current_user = 'authenticated') execute function app.check_note();

create function app.open_questions(p_request text) returns setof text
language sql stable
begin atomic
  select question.id from public.request_notes as question
  where request_id = p_request and kind = 'info_request' and not exists (
    select from public.request_notes as reply
    where reply.request_id = p_request and reply.kind = 'info_reply' and reply.reply_to = question.id);
end;
