-- Goods that lay there when they were counted, and whose bill is entered only now, came once: an approved count that found about
-- as much too many had found them. What is written anew was in the books of that count.
create function app.billed_late(p_bill text, p_item text, p_qty numeric) returns void
language plpgsql set search_path = '' as $$
declare
  item constant public.inventory := (select stock from public.inventory as stock where id = p_item);
  day constant date := app.day_of_goods();
  seen record;
begin
  select counted_at, sheet.id, sheet.date, surplus into seen
  from public.purchases as bill
  join app.stocktake_lines as line on item_id = p_item and counted_at >= app.day_start(bill.date)
  join public.stocktakes as sheet on sheet.id = stocktake_id
  cross join lateral (
    select counted_qty - app.right_count(counted_qty, line.total, lying, rest, is_sure) as surplus) as found
  where bill.id = p_bill and bill.tenant_id = item.tenant_id and bill.date < app.riyadh_day() and sheet.status = 'approved'
    and coalesce(sheet.warehouse = app.place_of(item, p_qty, '', null), true) and abs(surplus - p_qty) < surplus
    and not exists (
      select from public.purchases as cancelled
      where cancelled.tenant_id = bill.tenant_id and cancelled.date = bill.date and cancelled.created_at < counted_at
        and cancelled.supplier_name = bill.supplier_name and not app.bill_holds(cancelled.status))
  order by counted_at limit 1;
  if found then
    perform app.goods_of_day(app.day_to_undo(item.tenant_id, seen.date)); -- the day of the surplus
    perform app.sold_late(p_item, -p_qty, seen.counted_at, null);
    perform app.change_lots(item, least(seen.surplus, p_qty), seen.id, null, null); -- the count had put them into none
    perform app.goods_of_day(day);
  end if;
end $$;

create or replace function app.bring_in(p_document text, p_goods jsonb) returns setof public.inventory
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  -- Nobody sells of them meanwhile.
  perform from public.inventory
  where tenant_id = company and id = any (array(select id from jsonb_to_recordset(p_goods) as came (id text)))
  order by id for update;
  perform app.billed_late(p_document, id, qty)
  from jsonb_to_recordset(p_goods) as came (id text, qty numeric) where qty > 0;
  insert into app.receipts (tenant_id, item_id, id, qty, unit_cost, qty_before, cost_before)
  select company, item.id, p_document, came.qty, unit_cost, coalesce(item.qty, 0), app.unit_value(item)
  from jsonb_to_recordset(p_goods) as came (id text, qty numeric, unit_cost numeric)
  join public.inventory as item on item.id = came.id and tenant_id = company
  where came.qty > 0 and item.id = any (array(select id from jsonb_to_recordset(p_goods) as named (id text)));
  return query select * from app.change_stock(p_goods);
end $$;
