-- Marketing plans, the way of a campaign from draft to archive, and what its team keeps beside it.

-- What every table of marketing says of its records ------------------------------------------------------------------

-- Lets a column name only what the company itself has: a campaign or a plan.
create function app.refers_to(p_table text, p_column text, p_target text) returns void
language plpgsql set search_path = '' as $$
begin
  execute format(
    'create trigger %I before insert or update of %I on public.%I
       for each row execute function app.check_reference(%L, %L)',
    'own_' || p_column, p_column, p_table, p_column, p_target);
end $$;

create function app.check_reference() returns trigger
language plpgsql set search_path = '' as $$
declare
  named constant text := to_jsonb(new) ->> tg_argv[0];
  known boolean;
begin
  if named is distinct from to_jsonb(old) ->> tg_argv[0] and named is not null then
    execute format('select exists (select from public.%I where id = $1 and tenant_id = $2)', tg_argv[1])
      into known using named, new.tenant_id;
    if not known then
      raise exception 'marketing:unknown_record' using errcode = 'foreign_key_violation';
    end if;
  end if;
  return new;
end $$;

-- Gives a new record its reference, which nobody changes.
create function app.give_reference() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  prefix constant text := tg_argv[0] || case when new.id like 'demo-%' then 'DEMO-' else '' end;
  next bigint;
begin
  if tg_op = 'UPDATE' then
    new.ref := old.ref;
    return new;
  end if;
  next := app.next_number(new.tenant_id, prefix);
  new.ref := prefix || lpad(next::text, greatest(4, length(next::text)), '0');
  return new;
end $$;

-- Plans ---------------------------------------------------------------------------------------------------------------

-- Marketing plans; never deleted by the page. What one held before it was reopened, the audit log tells.
create table public.marketing_plans (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  ref text, -- given here
  version integer not null default 1, -- raised when an approved plan is reopened
  title text not null,
  period_type text not null check (period_type in ('annual', 'quarterly', 'monthly')),
  year integer not null,
  period_no integer, -- the quarter or the month; null for annual plans
  start_date date,
  end_date date,
  budget numeric not null default 0 check (budget >= 0),
  owner_name text,
  target_audience text,
  summary text,
  status text not null default 'draft' check (status in ('draft', 'submitted', 'approved', 'closed')),
  created_by text,
  check (end_date >= start_date),
  check (period_no between 1 and case period_type when 'quarterly' then 4 when 'monthly' then 12 else 0 end)
);
select app.tenant_table('marketing_plans', writers => '{view:marketing}');
revoke delete on public.marketing_plans from authenticated;
create trigger reference before insert or update on public.marketing_plans
  for each row execute function app.give_reference('MP-');

-- An approved plan stays as it is until it is reopened, as a new version.
create function app.check_plan() returns trigger
language plpgsql set search_path = '' as $$
declare
  moves constant jsonb := '{"draft": ["submitted"], "submitted": ["approved", "draft"], "approved": ["draft", "closed"]}';
begin
  if tg_op = 'INSERT' then
    if new.status <> 'draft' then
      raise exception 'marketing:transition_not_allowed';
    end if;
    new.version := 1;
    return new;
  end if;

  new.version := old.version;
  if old.status in ('approved', 'closed') and to_jsonb(old) - 'status' <> to_jsonb(new) - 'status' then
    raise exception 'marketing:plan_locked';
  elsif new.status <> old.status then
    if not coalesce(moves -> old.status ? new.status, false) then
      raise exception 'marketing:transition_not_allowed';
    elsif new.status = 'approved' and not (app.acting()).is_admin then
      raise exception 'marketing:approval_not_permitted' using errcode = 'insufficient_privilege';
    elsif old.status = 'approved' and new.status = 'draft' then
      new.version := old.version + 1;
    end if;
  end if;
  return new;
end $$;
create trigger steps before insert or update on public.marketing_plans for each row
  when (current_user = 'authenticated') execute function app.check_plan();

-- What a plan is to reach.
create table public.marketing_objectives (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  plan_id text not null,
  title text not null,
  metric text not null check (metric in ('leads', 'won_customers', 'revenue', 'spend', 'manual')),
  target numeric not null check (target >= 0),
  actual_manual numeric, -- of the manual metric alone; the others follow from the plan's campaigns
  unit text,
  owner_name text,
  due_date date,
  created_by text
);
select app.tenant_table('marketing_objectives', writers => '{view:marketing}');
select app.refers_to('marketing_objectives', 'plan_id', 'marketing_plans');

-- Campaigns -----------------------------------------------------------------------------------------------------------

alter table if exists public.marketing_campaigns
  add column name_en text,
  add column campaign_type text check (campaign_type in (
    'awareness', 'lead_gen', 'acquisition', 'launch', 'seasonal', 'retention', 'loyalty', 'b2b_abm', 'event',
    'ecommerce', 'partner'
  )),
  add column plan_id text,
  add column team text,
  add column utm_source text,
  add column utm_medium text,
  add column utm_campaign text,
  add column ref text; -- given here
select app.cover_columns('marketing_campaigns');
select app.refers_to('marketing_campaigns', 'plan_id', 'marketing_plans');
create trigger reference before insert or update on public.marketing_campaigns
  for each row execute function app.give_reference('MC-');
select app.refers_to('crm_leads', 'campaign_id', 'marketing_campaigns');

-- A campaign is filled in while it is a draft or in planning. From the review of its budget on it stays as it was
-- reviewed, and only its status moves; what somebody approved comes with his approval alone.
create function app.check_campaign() returns trigger
language plpgsql set search_path = '' as $$
declare
  moves constant jsonb := '{
    "draft": ["planning", "cancelled"],
    "planning": ["draft", "budget_review", "cancelled"],
    "budget_review": ["planning", "approval", "cancelled"],
    "approval": ["budget_review", "scheduled", "cancelled"],
    "scheduled": ["approval", "active", "cancelled"],
    "active": ["paused", "completed", "cancelled"],
    "paused": ["active", "completed", "cancelled"],
    "completed": ["evaluation"],
    "evaluation": ["archived"],
    "cancelled": ["archived"]
  }';
  decided constant text[] := '{status,cancel_reason,approved_budget}';
  approves constant boolean := old.status = 'approval' and new.status = 'scheduled';
begin
  if tg_op = 'INSERT' then
    if new.status is distinct from 'draft' then
      raise exception 'marketing:new_campaign_must_be_draft';
    elsif new.approved_budget is not null then
      raise exception 'marketing:approval_not_permitted' using errcode = 'insufficient_privilege';
    end if;
    return new;
  end if;

  if new.status <> old.status then
    if not coalesce(moves -> old.status ? new.status, false) then
      raise exception 'marketing:transition_not_allowed';
    elsif new.status = 'budget_review' and coalesce(new.budget, 0) <= 0 then
      raise exception 'marketing:budget_required';
    elsif new.status in ('approval', 'scheduled', 'active') and (new.start_date is null or new.end_date is null) then
      raise exception 'marketing:dates_required';
    elsif approves and new.approved_budget is null then
      raise exception 'marketing:approved_budget_required';
    elsif new.status = 'cancelled' and coalesce(trim(new.cancel_reason), '') = '' then
      raise exception 'marketing:cancel_reason_required';
    end if;
  end if;
  if approves and not (app.acting()).is_admin or not approves and new.approved_budget is distinct from old.approved_budget
  then
    raise exception 'marketing:approval_not_permitted' using errcode = 'insufficient_privilege';
  elsif old.status not in ('draft', 'planning') and to_jsonb(old) - decided <> to_jsonb(new) - decided then
    raise exception 'marketing:campaign_locked';
  end if;
  return new;
end $$;
create trigger steps before insert or update on public.marketing_campaigns for each row
  when (current_user = 'authenticated') execute function app.check_campaign();

-- What happened to campaigns, and by whom. Written only here.
insert into app.audit_exceptions values ('marketing_events', 'left out', 'a log itself, which nobody changes');
create table public.marketing_events (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  entity_type text not null, -- campaign
  entity_id text not null,
  action text not null check (action in ('created', 'status', 'approved', 'returned', 'budget_revised')),
  from_status text,
  to_status text,
  actor text,
  note text,
  at timestamptz not null default now()
);
select app.tenant_table('marketing_events', writers => '{procedures}', readers => '{view:marketing}');
create index on public.marketing_events (tenant_id, entity_id);

create function app.log_campaign() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  review constant text[] := '{draft,planning,budget_review,approval,scheduled}'; -- in their order
  actor constant text := coalesce(nullif(app.signer(null), ''), app.actor()); -- the owner is known by his address
begin
  if tg_op = 'DELETE' then -- only samples go
    delete from public.marketing_events where tenant_id = old.tenant_id and entity_id = old.id;
    return null;
  elsif tg_op = 'INSERT' then
    insert into public.marketing_events (tenant_id, entity_type, entity_id, action, to_status, actor)
    values (new.tenant_id, 'campaign', new.id, 'created', new.status, new.created_by);
    return null;
  end if;
  if new.status <> old.status then
    insert into public.marketing_events (
      tenant_id, entity_type, entity_id, action, from_status, to_status, actor, note)
    values (
      new.tenant_id, 'campaign', new.id, case
        when old.status = 'approval' and new.status = 'scheduled' then 'approved'
        when array_position(review, new.status) < array_position(review, old.status) then 'returned'
        else 'status'
      end, old.status, new.status, actor, case new.status when 'cancelled' then new.cancel_reason end);
  end if;
  if new.approved_budget <> old.approved_budget then
    insert into public.marketing_events (tenant_id, entity_type, entity_id, action, actor, note)
    values (
      new.tenant_id, 'campaign', new.id, 'budget_revised', actor,
      concat(old.approved_budget, ' → ', new.approved_budget));
  end if;
  return null;
end $$;
create trigger log after insert or update or delete on public.marketing_campaigns
  for each row execute function app.log_campaign();

-- Marketing channels; never deleted by the page, because records name them by their keys.
create table public.marketing_channels (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  key text not null check (key ~ '^[a-z0-9_]{2,40}$'), -- fixed once saved
  name_ar text not null,
  name_en text not null,
  kind text not null default 'digital' check (kind in ('digital', 'offline', 'events', 'partner', 'commerce')),
  sort_no integer not null default 100,
  active boolean not null default true,
  created_by text
);
select app.tenant_table('marketing_channels', writers => '{view:marketing}');
create unique index channel_key_taken on public.marketing_channels (tenant_id, key);
revoke update, delete on public.marketing_channels from authenticated;
grant update (name_ar, name_en, kind, sort_no, active) on public.marketing_channels to authenticated;

-- How a campaign's budget is split over channels.
create table public.marketing_campaign_channels (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  campaign_id text not null,
  channel_key text not null, -- of marketing_channels, or a built-in one
  planned_budget numeric not null default 0 check (planned_budget >= 0)
);
select app.tenant_table('marketing_campaign_channels', writers => '{view:marketing}');
select app.refers_to('marketing_campaign_channels', 'campaign_id', 'marketing_campaigns');
create unique index on public.marketing_campaign_channels (tenant_id, campaign_id, channel_key);

-- What is to be done for a campaign.
create table public.marketing_tasks (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  campaign_id text not null,
  title text not null,
  assignee text,
  due_date date,
  status text not null default 'todo' check (status in ('todo', 'done'))
);
select app.tenant_table('marketing_tasks', writers => '{view:marketing}');
select app.refers_to('marketing_tasks', 'campaign_id', 'marketing_campaigns');
create index on public.marketing_tasks (tenant_id, campaign_id);
create index on public.marketing_tasks (tenant_id, due_date) where status <> 'done';

-- Content -------------------------------------------------------------------------------------------------------------

-- The content calendar. Somebody publishes by hand and keeps the link.
create table public.marketing_content_items (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  title text not null,
  campaign_id text,
  channel_key text,
  publish_date date,
  status text not null default 'draft'
    check (status in ('draft', 'review', 'approved', 'scheduled', 'published', 'archived')),
  owner_name text,
  target_audience text,
  brief text,
  copy_ar text,
  copy_en text,
  reviewer_note text,
  publish_url text check (publish_url ~* '^https?://'),
  published_at timestamptz,
  created_by text,
  check (status <> 'published' or publish_url is not null)
);
select app.tenant_table('marketing_content_items', writers => '{view:marketing}');
select app.refers_to('marketing_content_items', 'campaign_id', 'marketing_campaigns');
create index on public.marketing_content_items (tenant_id, publish_date);

-- Where creative materials lie, and until when they may be used.
create table public.marketing_assets (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  asset_type text not null default 'image'
    check (asset_type in ('image', 'video', 'document', 'presentation', 'banner', 'logo', 'other')),
  campaign_id text,
  url text check (url ~* '^https?://'),
  version integer not null default 1 check (version >= 1),
  status text not null default 'draft' check (status in ('draft', 'review', 'approved', 'obsolete')),
  license_expiry date,
  owner_name text,
  tags text, -- comma-separated
  notes text,
  created_by text
);
select app.tenant_table('marketing_assets', writers => '{view:marketing}');
select app.refers_to('marketing_assets', 'campaign_id', 'marketing_campaigns');

-- What designers, writers and photographers are asked for.
create table public.marketing_creative_requests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  title text not null,
  kind text not null default 'graphic' check (kind in ('graphic', 'video', 'copywriting', 'photography', 'other')),
  campaign_id text,
  requester text,
  assignee text,
  priority text not null default 'normal' check (priority in ('low', 'normal', 'high')),
  due_date date,
  status text not null default 'new' check (status in ('new', 'in_progress', 'review', 'done', 'rejected')),
  deliverables text,
  notes text,
  created_by text
);
select app.tenant_table('marketing_creative_requests', writers => '{view:marketing}');
select app.refers_to('marketing_creative_requests', 'campaign_id', 'marketing_campaigns');
