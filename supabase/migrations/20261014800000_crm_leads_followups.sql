-- Leads.
create table public.crm_leads (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null, -- contact
  company text,
  phone text,
  email text,
  city text,
  source text default 'other' check (source in (
    'referral', 'website', 'social', 'whatsapp', 'exhibition', 'cold_call', 'walk_in', 'tender', 'other'
  )),
  status text default 'new' check (status in ('new', 'contacted', 'qualified', 'proposal', 'won', 'lost')),
  est_value numeric default 0 check (est_value >= 0),
  assigned_to text,
  next_follow_up date,
  lost_reason text check (lost_reason in (
    'price', 'competitor', 'no_response', 'no_budget', 'timing', 'not_fit', 'other'
  )),
  notes text,
  created_by text,
  customer_id text, -- set by the conversion
  converted_at timestamptz
);
select app.tenant_table('crm_leads', writers => '{view:crm,view:marketing}');

-- Follow-ups of leads and customers.
create table public.crm_tasks (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  title text not null,
  kind text default 'call' check (kind in ('call', 'visit', 'email', 'whatsapp', 'meeting', 'other')),
  due_date date not null,
  assigned_to text,
  lead_id text,
  customer_name text,
  notes text,
  status text default 'open' check (status in ('open', 'done', 'cancelled')),
  done_at timestamptz,
  created_by text
);
select app.tenant_table('crm_tasks', writers => '{view:crm}');
