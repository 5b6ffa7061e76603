-- The company group owned by the tenant.
create table public.company_groups (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null
);
select app.tenant_table('company_groups', writers => '{admin}');

-- Companies invited into a group; tenant_id is the group's owner.
create table public.group_members (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  group_id text not null,
  invited_email text not null, -- e-mail of the invited company's owner
  display_name text not null,
  status text not null default 'invited' check (status in ('invited', 'accepted', 'declined', 'revoked')),
  member_tenant_id uuid, -- company that accepted
  consent_name text, -- consenting person
  consent_title text, -- that person's job title
  last_access timestamptz -- last time the owner read the shared totals
);
select app.tenant_table('group_members', writers => '{admin}');
-- Only an invited company can accept, and its consent isn't deleted but withdrawn.
revoke update on public.group_members from authenticated;
create policy invitations on public.group_members as restrictive for insert to authenticated
  with check (status = 'invited' and member_tenant_id is null);
create function app.keep_consent() returns trigger
language plpgsql set search_path = '' as $$
begin
  if current_user = 'authenticated' and old.status = 'accepted' then
    raise exception 'not_allowed' using errcode = 'insufficient_privilege';
  end if;
  return old;
end $$;
create trigger keep_consent before delete on public.group_members for each row execute function app.keep_consent();

-- Intercompany eliminations of a company group.
create table public.group_eliminations (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  group_id text not null,
  label text not null,
  member_a text not null,
  account_a text not null,
  member_b text not null,
  account_b text not null
);
select app.tenant_table('group_eliminations', writers => '{admin}');
