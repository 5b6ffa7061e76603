-- Planning parameters of items.
create table public.supply_params (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  item_code text not null, -- inventory.code, or inventory.id where the code is empty
  lead_time_days integer check (lead_time_days between 0 and 365),
  safety_days integer check (safety_days between 0 and 365),
  min_order_qty numeric check (min_order_qty > 0), -- orders are multiples of it
  supplier_id text,
  supplier_name text,
  updated_by text,
  edition text -- as app.check_edition knows it
);
select app.tenant_table('supply_params', writers => '{procedures}');
select app.concerns('supply_params', 'supplier');
create unique index on public.supply_params (tenant_id, item_code);

-- They follow when the item gets another code.
create function app.follow_planned_code() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  before constant text := coalesce(nullif(trim(old.code), ''), old.id);
  after constant text := coalesce(nullif(trim(new.code), ''), new.id);
begin
  if exists (select from public.supply_params where tenant_id = new.tenant_id and item_code = before) then
    delete from public.supply_params where tenant_id = new.tenant_id and item_code = after;
    update public.supply_params set item_code = after where tenant_id = new.tenant_id and item_code = before;
  end if;
  return null;
end $$;
create trigger plan_follows after update of code on public.inventory
  for each row when (old.code is distinct from new.code) execute function app.follow_planned_code();

-- Stores how an item is planned, in place of what was said of it before.
create function public.save_supply_params(p_params jsonb) returns public.supply_params
language plpgsql security definer set search_path = '' as $$
declare
  params constant public.supply_params := jsonb_populate_record(null::public.supply_params, p_params);
  stored public.supply_params;
begin
  perform app.demand('approve:warehouse');
  perform app.check_edition(edition, p_params)
  from public.supply_params where tenant_id = app.tenant_id() and item_code = params.item_code for update;
  insert into public.supply_params as known (
    item_code, lead_time_days, safety_days, min_order_qty, supplier_id, supplier_name, updated_by, edition)
  values (
    params.item_code, params.lead_time_days, params.safety_days, params.min_order_qty,
    params.supplier_id, nullif(trim(params.supplier_name), ''), app.signer(params.updated_by), params.edition)
  on conflict (tenant_id, item_code) do update
  set lead_time_days = excluded.lead_time_days, safety_days = excluded.safety_days,
      min_order_qty = excluded.min_order_qty, supplier_id = excluded.supplier_id, supplier_name = excluded.supplier_name,
      updated_by = excluded.updated_by, edition = excluded.edition
  returning * into stored;
  return stored;
end $$;
