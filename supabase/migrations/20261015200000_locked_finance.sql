-- Two sections change how the books of a company are built. They are locked until the operators open them.

-- Formal requests to open a locked section. Companies ask, the operators of the service decide.
create table public.unlock_requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  feature text not null check (feature in ('coa', 'approval_limits')),
  requester_name text not null,
  requester_title text not null,
  requester_id_number text not null check (requester_id_number ~ '^[12][0-9]{9}$'),
  requester_email text,
  company_name text,
  letter_version text not null, -- 2026-10-v1
  letter_text text not null check (length(letter_text) <= 20000), -- whole letter as the requester saw it
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected', 'revoked')),
  decided_by uuid,
  decided_at timestamptz,
  decision_note text -- required to reject
);
select app.tenant_table('unlock_requests', writers => '{admin}');
create policy asked_openly on public.unlock_requests as restrictive for insert to authenticated
  with check (status = 'pending' and decided_by is null and decided_at is null and decision_note is null);
create policy operators_read on public.unlock_requests for select to authenticated
  using ((select public.is_platform_owner()));
create policy operators_decide on public.unlock_requests for update to authenticated
  using ((select public.is_platform_owner()));
create trigger operators before update or delete on public.unlock_requests
  for each statement execute function app.check_operator();
create index on public.unlock_requests (created_at desc);
-- Another one that was approved would keep a section open which the operators closed.
create unique index on public.unlock_requests (tenant_id, feature) where status in ('pending', 'approved');

-- The operators decide by who is asking, so no page says that.
create function app.name_asker() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.company_name := app.company_name();
  new.requester_email := auth.jwt() ->> 'email';
  return new;
end $$;
create trigger asker before insert on public.unlock_requests
  for each row when (current_user = 'authenticated') execute function app.name_asker();

-- Each status is reached from one other alone, so a decision never meets a state that the operator didn't see. It changes
-- nothing else of the request.
create function app.decide_unlock() returns trigger
language plpgsql set search_path = '' as $$
begin
  if (old.status, old.decided_by, old.decision_note)
    is not distinct from (new.status, auth.uid(), nullif(trim(new.decision_note), ''))
  then
    return old; -- sent again by a page that got no answer
  end if;
  if (old.status, new.status) not in (('pending', 'approved'), ('pending', 'rejected'), ('approved', 'revoked')) then
    raise exception 'request_changed';
  end if;
  old.status := new.status;
  old.decision_note := nullif(trim(new.decision_note), '');
  old.decided_by := auth.uid();
  old.decided_at := now();
  if old.status = 'rejected' and old.decision_note is null then
    raise exception 'rejection_needs_reason';
  end if;
  return old;
end $$;
create trigger decision before update on public.unlock_requests
  for each row execute function app.decide_unlock();
select app.hide('unlock_requests', '{requester_id_number,letter_text}', seen_by => '{admin}');

-- Lets a section be written once a request for it was approved.
create function app.check_unlocked() returns trigger
language plpgsql set search_path = '' as $$
begin
  if current_user = 'authenticated' and not exists (
    select from public.unlock_requests
    where tenant_id = app.tenant_id() and feature = tg_argv[0] and status = 'approved'
  ) then
    raise exception 'section_locked' using errcode = 'insufficient_privilege';
  end if;
  return null;
end $$;

-- The company's own accounts beside the 16 built-in ones; never deleted.
create table public.chart_accounts (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null check (code ~ '^[0-9]{4}$'),
  name_ar text not null,
  name_en text,
  kind text not null check (kind in ('asset', 'liability', 'equity', 'revenue', 'expense')),
  normal_side text check (normal_side in ('dr', 'cr')), -- empty: the kind's side
  active boolean default true
);
select app.tenant_table('chart_accounts', writers => '{admin}');
create unique index on public.chart_accounts (tenant_id, code);
create trigger unlocked before insert or update on public.chart_accounts
  for each statement execute function app.check_unlocked('coa');
revoke delete on public.chart_accounts from authenticated;

-- Purchase approval ceiling of each department; no row means no ceiling.
create table public.approval_limits (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  dept text not null check (dept in ('hr', 'warehouse', 'finance')),
  max_amount numeric not null check (max_amount >= 0),
  updated_by text
);
select app.tenant_table('approval_limits', writers => '{admin}');
create trigger unlocked before insert or update or delete on public.approval_limits
  for each statement execute function app.check_unlocked('approval_limits');
create unique index on public.approval_limits (tenant_id, dept);
