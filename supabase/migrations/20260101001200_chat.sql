-- Messages of the internal messenger; the page selects, inserts and deletes directly.
create table public.chat_messages (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  channel text not null, -- dm:ID|ID (ids sorted) or dept:KEY
  sender_id text not null, -- employee id, or "owner"
  sender_name text not null,
  body text not null check (length(body) between 1 and 2000)
);
select app.tenant_table('chat_messages', writers => '{person}', person => 'sender_id');
revoke update on public.chat_messages from authenticated;
create index on public.chat_messages (tenant_id, channel, created_at desc);

-- The rooms of the departments that the caller belongs to: those with a view that the caller may open.
create function app.chat_rooms() returns text[]
language plpgsql stable set search_path = '' as $$
begin
  return array(
    select 'dept:' || room
    from (values
      ('finance', '{dashboard,journal,ecom_fin,expenses,petty_cash,cost_centers,profitloss,debtaging}'::text[]),
      ('treasury', '{treasury_bank}'), ('sales', '{sales,invoices}'), ('pos', '{pos}'), ('branches', '{branches}'),
      ('crm', '{crm}'), ('purchasing', '{scm,purchases}'), ('scm', '{inventory}'), ('ecom', '{ecom}'),
      ('clinic', '{clinic}'), ('realestate', '{realestate}'), ('stakeholders', '{stakeholders}'),
      ('contracting', '{contracting}'), ('restaurant', '{restaurant}'), ('manufacturing', '{manufacturing}'),
      ('hr', '{hr}'), ('projects', '{projects}'), ('marketing', '{marketing}'), ('assets', '{fixed_assets}'),
      ('reports', '{reports}'), ('settings', '{settings}')
    ) as department (room, views)
    where app.may(variadic array(select 'view:' || name from unnest(views) as name)));
end $$;

-- Two people's messages are theirs alone, also where somebody else is an administrator.
drop policy own_company on public.chat_messages;
create policy own_rooms on public.chat_messages to authenticated using (
  tenant_id = (select app.tenant_id()) and (
    (select app.employee_id()) is null
    or channel = any ((select app.chat_rooms())::text[])
    or channel like 'dm:%' and (select app.employee_id()) = any (string_to_array(substr(channel, 4), '|'))));

-- Nobody writes under another name, or at another time.
create function app.sign_message() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.created_at := now();
  new.sender_name := app.signer(new.sender_name);
  return new;
end $$;
create trigger sign before insert on public.chat_messages
  for each row when (current_user = 'authenticated') execute function app.sign_message();
