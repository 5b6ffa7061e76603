-- What was bought by a purchase bill lies in stock and is owed or paid by that. Entered as a fixed asset, it leaves the stock
-- for what it is worth there, and brings neither money nor debt nor VAT a second time.

alter table public.fixed_assets
  alter column cost set default 0,
  add column item_id text, -- what left the stock for it
  add column item_qty numeric check (item_qty > 0),
  drop constraint fixed_assets_payment_method_check,
  add constraint fixed_assets_payment_method_check check (payment_method in ('cash', 'bank', 'credit', 'before', 'stock')),
  add constraint fixed_assets_from_stock
    check (payment_method is distinct from 'stock' or num_nonnulls(item_id, item_qty) = 2);
select app.cover_columns('fixed_assets');

-- What lay in stock costs what it was worth there. Sent again after a lost answer, it has left already.
create function app.price_stocked_asset() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  item public.inventory;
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
  return new;
end $$;
create trigger stocked before insert on public.fixed_assets -- after "opened"
  for each row when (new.payment_method = 'stock') execute function app.price_stocked_asset();

-- Moves the goods of an asset: out of the stock when it is entered (-1), and back to where they lay when that was a mistake (1).
create function app.move_asset_goods(asset public.fixed_assets, p_side integer, p_day date) returns void
language plpgsql set search_path = '' as $$
begin
  if asset.payment_method = 'stock' then
    perform app.goods_of_day(p_day);
    perform app.change_stock(
      jsonb_build_array(jsonb_build_object('id', asset.item_id, 'qty', p_side * asset.item_qty)),
      p_document => asset.id, p_used_on => case p_side when -1 then p_day end);
  end if;
end $$;

create function app.take_asset_goods() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.move_asset_goods(new, -1, new.acquisition_date);
  return null;
end $$;
create trigger goods after insert on public.fixed_assets for each row execute function app.take_asset_goods();

-- A bill whose goods became an asset isn't taken back before that: nothing would have been paid for it.
create function app.keep_bill_of_asset() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kept text;
begin
  select asset.name into kept
  from (
    select item_id, sum(qty) as qty from app.receipts where tenant_id = old.tenant_id and id = old.id group by item_id
  ) as brought
  join public.inventory as item on item.id = item_id
  join public.fixed_assets as asset on asset.tenant_id = old.tenant_id and asset.item_id = item.id
  where item.qty < brought.qty and payment_method = 'stock' and asset.status <> 'cancelled' and asset.created_at > old.created_at
  order by asset.created_at desc, asset.id limit 1;
  if found then
    raise exception 'bill_of_asset: صارت بضاعة هذه الفاتورة الأصل الثابت «%»؛ احذفه أولًا', kept;
  end if;
  return new;
end $$;
create trigger of_asset before update of status on public.purchases
  for each row when (app.bill_holds(old.status) and not app.bill_holds(new.status))
  execute function app.keep_bill_of_asset();

-- What has the same supplier, day and total as a bill that is about to be stored: perhaps it is there already, as a bill, a fixed
-- asset or an expense.
create or replace function public.similar_bill(p_bill jsonb) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  bill constant public.purchases := jsonb_populate_record(null::public.purchases, p_bill);
  supplier record;
begin
  perform app.demand('view:purchases', 'view:scm');
  select * into supplier from app.find_party(company, 'supplier', bill.supplier_id, bill.supplier_name);
  return coalesce((
    select number from public.purchases as other
    where tenant_id = company and app.account_of(supplier_id, supplier_name) = app.account_of(supplier.p_id, supplier.p_name)
      and date = bill.date and total = bill.total and app.bill_holds(status) and id <> bill.id
      and coalesce(currency_code, 'SAR') = coalesce(bill.currency_code, 'SAR')
    order by created_at desc, id limit 1
  ), (
    select name from public.fixed_assets
    where tenant_id = company and app.account_of(supplier_id, supplier_name) = app.account_of(supplier.p_id, supplier.p_name)
      and acquisition_date = bill.date and round(cost + vat_amount, 2) = coalesce(bill.total_functional, bill.total)
      and status <> 'cancelled'
    order by created_at desc, id limit 1
  ), (
    select description from public.expenses as expense
    where tenant_id = company and app.name_key(vendor) = app.name_key(supplier.p_name)
      and date = bill.date and amount + coalesce(vat_amount, 0) = coalesce(bill.total_functional, bill.total) and settles is null
      and id not like '%/void' and not exists (
        select from public.expenses where tenant_id = company and id = expense.id || '/void')
    order by created_at desc, id limit 1));
end $$;

-- What an asset cost is owed until it is paid, and what it is sold for until it is received: the cash book has both at the
-- same moment. What lay in stock had been purchased. Assets from before the books are the owner's, like all that the opening
-- balances hold. Those hold what had been bought until then, so that what our own cash book paid for it, or our own purchases
-- brought, is the owner's too. Once an asset has gone, 5100 takes what was depreciated too little or too much.
create or replace function app.entry_of(asset public.fixed_assets) returns setof app.entry
language plpgsql stable set search_path = '' as $$
declare
  cost constant numeric := round(asset.cost, 2);
  vat constant numeric := round(asset.vat_amount, 2);
  source constant text := case
    when asset.payment_method = 'stock' then '5200' when asset.payment_method <> 'before' then '2000' else '3000' end;
  lost numeric;
  bought constant app.entry_line[] := case
    when asset.opened_on is null then
      array[('1500', cost, null), ('2100', vat, null), (source, -cost - vat, null)]::app.entry_line[]
    when asset.payment_method in ('cash', 'bank', 'stock') then
      array[('3000', cost + vat, null), (source, -cost - vat, null)]::app.entry_line[]
    end;
  sold record;
begin
  if bought is not null then
    return next (asset.acquisition_date, 'أصل ثابت: ' || asset.name, bought);
  end if;
  if asset.status = 'cancelled' then
    lost := app.own_depreciation(asset);
    return next (
      asset.disposed_at, 'إلغاء أصل ثابت: ' || asset.name,
      array(select (account, -amount, cost_center_id)::app.entry_line from unnest(bought))
        || array[('1590', lost, null), ('5100', -lost, asset.cost_center_id)]::app.entry_line[]);
  end if;
  for sold in select * from app.disposals(asset) loop
    return next (
      sold.day, case sold.side when 1 then '' else 'إلغاء ' end || 'استبعاد أصل ثابت: ' || asset.name,
      array[
        ('2000', sold.side * (sold.price + sold.vat), null), ('2100', -sold.side * sold.vat, null),
        ('1590', sold.side * sold.depreciated, null),
        ('5100', sold.side * (cost - sold.depreciated - sold.price), asset.cost_center_id), ('1500', -sold.side * cost, null)
      ]::app.entry_line[]);
  end loop;
end $$;

-- Takes an asset back that was entered by mistake, with all that was posted of it. Where any of that lies in a closed period,
-- the asset stays for the figures of that, and today makes up for it. Gives what is left of it.
create or replace function public.cancel_asset(p_id text) returns setof public.fixed_assets
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  asset public.fixed_assets;
begin
  perform app.demand('view:fixed_assets');
  -- Whoever depreciates it or sells it at this moment comes first.
  select * into asset from public.fixed_assets where id = p_id and tenant_id = company for update;
  if asset.status <> 'cancelled' then
    with undone as (
      delete from public.depreciation_runs
      where tenant_id = company and asset_id = p_id
        and app.day_to_undo(company, app.month_end(period)) = app.month_end(period)
      returning expense_id
    )
    delete from public.expenses where tenant_id = company and id in (select expense_id from undone);
    if exists (select from public.depreciation_runs where tenant_id = company and asset_id = p_id)
      or exists (select from app.entry_of(asset) where app.day_to_undo(company, day) <> day)
    then
      perform public.take_back_disposal(p_id);
      perform app.take_back_expense(expense_id)
      from public.depreciation_runs where tenant_id = company and asset_id = p_id;
      update public.fixed_assets set status = 'cancelled', disposed_at = app.riyadh_day() where id = p_id;
      perform app.return_asset_money(company, p_id, app.riyadh_day());
      perform app.move_asset_goods(asset, 1, app.riyadh_day());
    else
      delete from public.fixed_assets where id = p_id;
      perform app.return_asset_money(company, p_id);
      perform app.move_asset_goods(asset, 1, asset.acquisition_date);
    end if;
  end if;
  return query select * from public.fixed_assets where id = p_id and tenant_id = company;
end $$;
