-- Marketing campaigns.
create table public.marketing_campaigns (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  channel text not null, -- also the older keys, such as "social"
  status text default 'draft' check (status in (
    'draft', 'planning', 'budget_review', 'approval', 'scheduled', 'active', 'paused', 'completed', 'cancelled',
    'evaluation', 'archived'
  )),
  start_date date,
  end_date date,
  budget numeric default 0, -- requested budget
  approved_budget numeric, -- set by the move from approval to scheduled
  goal_leads integer,
  target_audience text,
  objective text,
  owner_name text,
  cancel_reason text check (status <> 'cancelled' or trim(cancel_reason) <> ''),
  created_by text
);
select app.tenant_table('marketing_campaigns', writers => '{view:marketing}');

-- Direct spend of campaigns.
create table public.marketing_spend (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  campaign_id text not null,
  amount numeric not null check (amount > 0),
  description text,
  spend_date date not null
);
select app.tenant_table('marketing_spend', writers => '{view:marketing}');
create index on public.marketing_spend (tenant_id, campaign_id);

alter table if exists public.crm_leads
  add column campaign_id text;
select app.cover_columns('crm_leads');
