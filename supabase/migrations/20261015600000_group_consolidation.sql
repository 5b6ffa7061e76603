-- The company group owned by the tenant, one at most.
create table public.company_groups (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null
);
select app.tenant_table('company_groups', writers => '{admin}');
create unique index on public.company_groups (tenant_id);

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
  consented_at timestamptz,
  last_access timestamptz -- last time the owner read the shared totals
);
select app.tenant_table('group_members', writers => '{admin}');
-- Only an invited company can accept, and its consent isn't deleted but withdrawn.
revoke update on public.group_members from authenticated;
create policy invitations on public.group_members as restrictive for insert to authenticated
  with check (
    status = 'invited' and num_nonnulls(member_tenant_id, consent_name, consent_title, consented_at, last_access) = 0);
-- A company that is invited by two addresses in turn would count twice.
create unique index on public.group_members (tenant_id, group_id, member_tenant_id) where status = 'accepted';
create index on public.group_members (invited_email) where status = 'invited';
create index on public.group_members (member_tenant_id) where status = 'accepted';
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

-- Between the companies ----------------------------------------------------------------------------------------------

-- The invitations to the caller's company that have a status. They go to its owner, who has shown that the address is his.
create function app.invitations(p_status text) returns setof public.group_members
language sql stable set search_path = '' as $$
  select member.* from auth.users as owner
  join public.group_members as member on member.invited_email = lower(owner.email) and member.tenant_id <> owner.id
  where owner.id = app.tenant_id() and owner.email_confirmed_at is not null and member.status = p_status
$$;

-- The groups that the company is invited to, and those that read its totals.
create function public.my_group_invitations() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:journal');
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', member.id, 'group_name', company_group.name, 'status', member.status, 'last_access', last_access
    ) order by member.created_at, member.id), '[]')
    from (
      select * from app.invitations('invited')
      union all
      select * from public.group_members where member_tenant_id = app.tenant_id() and status = 'accepted'
    ) as member
    join public.company_groups as company_group
      on company_group.tenant_id = member.tenant_id and company_group.id = member.group_id
  );
end $$;

-- Accepting opens the company's totals to the group's owner, so that somebody puts his name to it.
create function public.respond_group_invitation(p_id text, p_accept boolean, p_name text, p_title text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('admin');
  if p_accept and (
    cardinality(regexp_split_to_array(trim(coalesce(p_name, '')), '\s+')) < 3 or length(trim(coalesce(p_title, ''))) < 2)
  then
    raise exception 'consent_req';
  end if;
  if p_accept then
    update public.group_members set status = 'accepted', member_tenant_id = app.tenant_id(),
      consent_name = trim(p_name), consent_title = trim(p_title), consented_at = now()
    where id = p_id and id in (select id from app.invitations('invited'));
  else
    update public.group_members set status = 'declined'
    where id = p_id and id in (select id from app.invitations('invited'));
  end if;
  -- The same answer can be sent again by a page that heard nothing of the first.
  if not found and not exists (
    select from app.invitations(case when p_accept then 'accepted' else 'declined' end) where id = p_id)
  then
    raise exception 'invitation_closed';
  end if;
end $$;

create function public.leave_group(p_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('admin');
  update public.group_members set status = 'revoked'
  where id = p_id and member_tenant_id = app.tenant_id() and status in ('accepted', 'revoked');
  if not found then
    raise exception 'not_in_group';
  end if;
end $$;

create function public.revoke_group_member(p_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('admin');
  update public.group_members set status = 'revoked'
  where id = p_id and tenant_id = app.tenant_id() and status in ('accepted', 'revoked');
  if not found then
    raise exception 'not_in_group';
  end if;
end $$;

-- What stands on each account at the end of a period, and what the period earned and cost; the profit of earlier ones is
-- among the retained earnings, whether or not their years were closed.
create function app.statement_totals(p_tenant uuid, p_from date, p_to date)
returns table (account text, debit numeric, credit numeric)
language sql stable set search_path = '' as $$
  select account, sum(debit), sum(credit)
  from (
    select * from app.account_totals(p_tenant, null, p_to, p_closings => false) where account !~ '^[45]'
    union all
    select * from app.account_totals(p_tenant, p_from, p_to, p_closings => false) where account ~ '^[45]'
    union all
    select '3100', debit, credit from app.account_totals(p_tenant, null, p_from - 1, p_closings => false)
    where account ~ '^[45]' and p_from is not null
  ) as parts
  group by account
$$;

-- These totals of the group's owner ('self') and of each company that agreed. Nothing finer leaves a company, and each sees
-- when it was read.
create function public.group_trial_balance(p_group text, p_from date default null, p_to date default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  owner constant uuid := app.tenant_id();
  totals jsonb;
begin
  perform app.demand('admin');
  if not exists (select from public.company_groups where id = p_group and tenant_id = owner) then
    perform app.refuse();
  end if;

  with shared as (
    -- Waits for a company that is just leaving, and then leaves it out.
    update public.group_members set last_access = now()
    where tenant_id = owner and group_id = p_group and status = 'accepted'
    returning id, display_name, member_tenant_id, created_at
  ),
  parties as (
    select 'self' as id, (select company_name from public.settings where tenant_id = owner) as label, owner as company,
      null::timestamptz as joined
    union all
    select id, display_name, member_tenant_id, created_at from shared
  )
  select coalesce(jsonb_agg(jsonb_build_object(
    'member_id', party.id, 'member_label', label, 'account', account, 'debit', debit, 'credit', credit
  ) order by joined nulls first, party.id, account), '[]')
  into totals
  from parties as party cross join lateral app.statement_totals(company, p_from, p_to);
  return totals;
end $$;
