-- An asset from stock that is entered with the date of its bill leaves the account of the stock (1200), which valuations since then
-- have put its goods on. That was measured against the stock of today: whatever was bought since hid it, and its price was a profit
-- of the year before.

-- What lay in stock costs what it was worth there. Sent again after a lost answer, it has left already.
create or replace function app.price_stocked_asset() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  item public.inventory;
  valued date;
  over numeric; -- what the account of the stock holds beyond its worth
begin
  if exists (select from public.fixed_assets where id = new.id) then
    return new;
  elsif new.opened_on is not null then
    raise exception 'asset_before_stock: أصل من قبل بدء الدفاتر لا يخرج من المخزون' using errcode = 'check_violation';
  end if;
  select * into item from public.inventory where id = new.item_id and tenant_id = new.tenant_id for update;
  -- What is on its way between branches isn't here.
  if (new.item_qty <= item.qty - app.in_transit(item)) is not true then
    raise exception 'asset_not_in_stock: الكمية أكبر من الموجود في المخزون' using errcode = 'check_violation';
  end if;
  new.cost := round(new.item_qty * app.unit_value(item), 2);
  new.vat_amount := 0;
  -- Valuations since its day counted its goods. A bill that was entered after one hides that there, but rarely on three days.
  for valued in
    select distinct entry_date from public.journal_lines
    where tenant_id = new.tenant_id and account = '1200' and entry_source = 'inventory_valuation'
      and entry_date >= new.acquisition_date
    order by entry_date desc limit 3
  loop
    over := greatest(over, (
      select sum(debit - credit) from public.journal_lines
      where tenant_id = new.tenant_id and account = '1200' and entry_date <= valued
    ) - app.purchased_stock(new.tenant_id, valued));
    exit when over >= 0;
  end loop;
  over := coalesce(over, app.stock_overvalued(new.tenant_id));
  new.valued_cost := greatest(0, least(new.cost, over + new.cost)); -- once its goods have left
  return new;
end $$;
