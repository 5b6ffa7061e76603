-- What was made of the goods of a bill before that was entered, while the books had another price or none: it keeps its old cost, which
-- whoever enters the bill is told. Of what still lay there when the bill came, the cost follows by itself.
create function public.made_before_bill(p_bill text) returns text[]
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:purchases', 'view:scm');
  return array(
    select distinct product.name
    from public.purchases as bill
    join app.receipts as came on came.tenant_id = company and came.id = bill.id and qty_before < 0
    join public.inventory as material on material.id = came.item_id
    join public.mfg_orders as made on made.tenant_id = company and started_at >= app.day_start(bill.date)
    cross join jsonb_to_recordset(issued) as used (code text, unit_cost numeric)
    join public.inventory as product on product.tenant_id = company and product.code = product_code
    where bill.id = p_bill and bill.tenant_id = company and used.code = material.code
      and abs(used.unit_cost - came.unit_cost) >= 0.0001 and (made.status = 'in_progress' or product.qty > 0)
    order by 1);
end $$;
