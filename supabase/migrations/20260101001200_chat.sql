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
select app.tenant_table('chat_messages', writers => '{view:hub}');
create index on public.chat_messages (tenant_id, channel, created_at desc);
