-- An order of the workshop that waited while somebody counted takes its materials once it starts. It took none where that count had
-- found as many missing: they could have gone into it by then. Nobody but whoever starts it knows, so he is asked.

-- Null where nobody was asked.
alter table public.mfg_orders add column used_before_count boolean;
select app.cover_columns('mfg_orders');

-- What an order takes of each material, and where.
create function app.materials_of(made public.mfg_orders)
returns table (code text, qty numeric, item public.inventory, shelf text)
language plpgsql stable set search_path = '' as $$
begin
  return query
  select component_code, round(line.qty * made.qty_planned / output_qty * (1 + waste_pct / 100), 3), stock,
    app.warehouse_named(coalesce(made.warehouse_from, nullif(stock.warehouse, ''), 'المستودع الرئيسي'), stock)
  from public.mfg_boms as bom
  join public.mfg_bom_lines as line on line.tenant_id = bom.tenant_id and bom_id = bom.id
  left join public.inventory as stock on stock.tenant_id = bom.tenant_id and stock.code = component_code
  where bom.id = made.bom_id and bom.tenant_id = made.tenant_id
  order by line.created_at, line.id;
end $$;

-- From when on a count can have missed what an order used that starts later than planned.
create function app.used_since(made public.mfg_orders) returns timestamptz
language sql stable set search_path = '' as $$
  select app.day_start(made.planned_start) where made.planned_start < app.riyadh_day()
$$;

-- The materials of an order of which a count since its planned day found about as many missing, approved or not.
create function public.counted_materials(p_order text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  made public.mfg_orders;
begin
  perform app.demand_editor('manufacturing');
  select * into made from public.mfg_orders
  where id = p_order and tenant_id = app.tenant_id() and status = 'draft'; -- nobody was first
  return (
    select coalesce(jsonb_agg(jsonb_build_object('name', (item).name, 'date', seen.date, 'qty', -difference)
      order by (item).name), '[]')
    from app.materials_of(made) as used
    cross join lateral (
      select date, difference
      from (
        select found.date, found.difference, counted_at
        from app.count_that_saw(made.id, (item).id, -qty, shelf, app.used_since(made)) as found
        union all
        select sheet.date, it.difference, counted_at
        from app.stocktake_lines as line join public.stocktakes as sheet on sheet.id = stocktake_id
        cross join lateral (
          select counted_qty - app.right_count(counted_qty, total, lying, rest, app.is_sure(line, warehouse))) as it (difference)
        where item_id = (item).id and status = 'counting' and coalesce(warehouse = shelf, true)
          and counted_at >= app.used_since(made) and abs(it.difference + used.qty) < abs(it.difference)
      ) as counts
      order by counted_at limit 1
    ) as seen);
end $$;

-- Takes the materials of an order out of the stock and begins it. Where something is short it takes nothing, and tells what. What
-- had gone into it before a count (p_counted) was missing there, and isn't taken twice.
drop function public.start_production(text);
create function public.start_production(p_id text, p_counted boolean default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  made public.mfg_orders := app.own_production_order(p_id);
  taken jsonb := '{"short": [], "items": []}';
begin
  if made.status = 'draft' then
    if not exists (
      select from public.mfg_boms where id = made.bom_id and tenant_id = made.tenant_id and status = 'active')
    then
      raise exception 'bom_not_active';
    end if;
    begin
      perform app.entered_late(made.id, (item).id, -qty, shelf, app.used_since(made), true)
      from (select * from app.materials_of(made) order by (item).id) as used
      where p_counted and (item).id is not null and app.used_since(made) is not null;
      taken := app.take_materials((
        select jsonb_agg(jsonb_build_object('code', code, 'qty', qty)) from app.materials_of(made)), made.warehouse_from, true);
      if taken -> 'short' <> '[]' then
        raise exception using errcode = 'SHORT'; -- nothing was used before a count either
      end if;
    exception when sqlstate 'SHORT' then
    end;
    if taken -> 'short' = '[]' then
      update public.mfg_orders
      set status = 'in_progress', started_at = now(), used_before_count = p_counted, issued = taken -> 'issued',
        material_cost = app.issued_value(taken -> 'issued')
      where id = made.id returning * into made;
    end if;
  elsif made.status <> 'in_progress' then
    raise exception 'production_status';
  end if;
  return jsonb_build_object('order', made, 'short', taken -> 'short', 'items', taken -> 'items');
end $$;
