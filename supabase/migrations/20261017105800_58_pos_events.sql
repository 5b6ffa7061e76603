-- What cashiers do that somebody may ask about later: other prices, the drawer opened by hand, receipts printed again.
create table public.pos_events (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  kind text not null check (kind in ('price_override', 'drawer_manual', 'drawer_auto', 'receipt_reprint')),
  register_name text not null, -- the register's code, else "Main"
  shift_id text,
  cashier_name text not null,
  item_code text,
  old_value numeric, -- unit prices
  new_value numeric,
  reason text,
  outcome text check (outcome in ('command_sent', 'failed', 'unsupported')),
  invoice_number text,
  check (kind not in ('price_override', 'drawer_manual') or length(trim(coalesce(reason, ''))) >= 3)
);
select app.tenant_table('pos_events', writers => '{view:pos,view:invoices}');
revoke update, delete on public.pos_events from authenticated;
create index on public.pos_events (tenant_id, item_code) where kind = 'price_override';
create trigger cashier before insert on public.pos_events
  for each row when (current_user = 'authenticated') execute function app.sign_cashier();

-- Both are allowed only with a reason, which has its place from now on.
alter table public.pos_register_access
  add column can_override_price boolean not null default true,
  add column can_open_drawer boolean not null default true;
select app.cover_columns('pos_register_access');
grant update (can_override_price, can_open_drawer) on public.pos_register_access to authenticated;
