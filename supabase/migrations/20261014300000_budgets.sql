-- Yearly expense budgets.
create table public.budgets (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  year integer not null check (year between 2000 and 2100),
  category text not null, -- category text as stored on expenses
  cost_center_id text, -- null: whole company
  amount numeric not null check (amount > 0),
  notes text,
  created_by text
);
select app.tenant_table('budgets', writers => '{view:expenses,view:cost_centers}');
create unique index on public.budgets (tenant_id, year, lower(trim(category)), coalesce(cost_center_id, ''));
