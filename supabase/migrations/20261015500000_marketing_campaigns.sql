-- Marketing campaigns.
create table public.marketing_campaigns (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null,
  channel text not null, -- also the older keys, such as "social"
  status text not null default 'draft' check (status in (
    'draft', 'planning', 'budget_review', 'approval', 'scheduled', 'active', 'paused', 'completed', 'cancelled',
    'evaluation', 'archived'
  )),
  start_date date,
  end_date date,
  budget numeric default 0 check (budget >= 0), -- requested budget
  approved_budget numeric check (approved_budget >= 0), -- set by the move from approval to scheduled
  goal_leads integer check (goal_leads >= 0),
  target_audience text,
  objective text,
  owner_name text,
  cancel_reason text check (status <> 'cancelled' or trim(cancel_reason) <> ''),
  created_by text,
  check (end_date >= start_date)
);
select app.tenant_table('marketing_campaigns', writers => '{view:marketing}');
revoke delete on public.marketing_campaigns from authenticated; -- one that won't come about is cancelled

-- What campaigns cost. Accounting's approval writes it, with the expense of the same id.
create table public.marketing_spend (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  campaign_id text not null,
  amount numeric not null check (amount > 0),
  description text,
  spend_date date not null
);
select app.tenant_table('marketing_spend', writers => '{procedures}');
create index on public.marketing_spend (tenant_id, campaign_id);

alter table if exists public.crm_leads
  add column campaign_id text;
select app.cover_columns('crm_leads');
