-- What the VAT return declares, from the very documents: notes and goods sent back to suppliers count in their own month,
-- cancelled bills not at all.

-- What a period brought in and cost, with its VAT, by month. Expenses and fixed assets are here where they bear VAT,
-- freight bears none. An asset that is sold is no revenue.
create function app.taxed_sums(p_from date default null, p_to date default null)
returns table (
  month date, sales numeric, output_vat numeric, purchases numeric, purchase_vat numeric, freight numeric,
  expenses numeric, expense_vat numeric, assets numeric, asset_vat numeric, sold_assets numeric, sold_asset_vat numeric
)
language sql stable set search_path = '' as $$
  select month, sum(sold * total), sum(sold * vat), sum(bought * total), sum(bought * vat), sum(freight),
    sum(spent * total), sum(spent * vat),
    coalesce(sum(total) filter (where kind = 'assets'), 0), coalesce(sum(vat) filter (where kind = 'assets'), 0),
    coalesce(sum(total) filter (where kind = 'sold_assets'), 0), coalesce(sum(vat) filter (where kind = 'sold_assets'), 0)
  from (
    select month, kind, total, vat, freight from app.document_sums(p_from, p_to)
    union all
    select date_trunc('month', date)::date, 'expenses', sum(amount + vat_amount), sum(vat_amount), 0
    from public.expenses
    where tenant_id = (select app.tenant_id()) and vat_amount <> 0
      and date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
    group by 1
    union all
    select date_trunc('month', day)::date, moved.kind, amount + moved.vat, moved.vat, 0
    from public.fixed_assets as asset
    cross join lateral (
      select 'assets', day, side * cost, side * vat_amount from app.acquisitions(asset)
      union all
      select 'sold_assets', day, side * price, side * vat from app.disposals(asset)
    ) as moved (kind, day, amount, vat)
    where tenant_id = (select app.tenant_id()) and moved.vat <> 0
      and day between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
  ) as sums
  join (values
    ('sales', 1, 0, 0), ('debit', 1, 0, 0), ('credit', -1, 0, 0), ('purchases', 0, 1, 0), ('sent_back', 0, -1, 0),
    ('expenses', 0, 0, 1), ('assets', 0, 0, 0), ('sold_assets', 0, 0, 0)
  ) as side (kind, sold, bought, spent) using (kind)
  group by month
$$;

-- The figures of a period, and the VAT of the last six months, whatever the period. The company deducts the VAT of its
-- expenses and fixed assets like that of its bills: they are purchases too, and also told apart.
create function public.vat_return(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
declare
  this_month constant date := date_trunc('month', app.riyadh_day());
  first_month constant date := this_month - interval '5 months';
begin
  perform app.demand('view:reports');
  return (
    select jsonb_build_object(
      'salesTotal', coalesce(sum(sales + sold_assets), 0), 'outputVat', coalesce(sum(output_vat + sold_asset_vat), 0),
      'purchaseTotal', coalesce(sum(purchases + expenses + assets), 0),
      'inputVat', coalesce(sum(purchase_vat + expense_vat + asset_vat), 0),
      'expenseTotal', coalesce(sum(expenses), 0), 'expenseVat', coalesce(sum(expense_vat), 0),
      'assetTotal', coalesce(sum(assets), 0), 'assetVat', coalesce(sum(asset_vat), 0),
      'soldAssetTotal', coalesce(sum(sold_assets), 0), 'soldAssetVat', coalesce(sum(sold_asset_vat), 0),
      -- Until a period is closed, documents can still be dated into it.
      'closedThrough', (select locked_through from public.period_locks where tenant_id = (select app.tenant_id())),
      -- What was recorded as paid for a quarter; null: nothing yet.
      'settled', case when p_from = date_trunc('quarter', p_from) and p_to = p_from + interval '3 months - 1 day' then (
        select sum(amount) from app.settled_vat(app.tenant_id(), to_char(p_from, 'YYYY-"Q"Q')) as amount) end,
      'trend', (
        select jsonb_agg(jsonb_build_object(
          'month', to_char(month, 'YYYY-MM'),
          'out', coalesce(output_vat + sold_asset_vat, 0), 'inn', coalesce(purchase_vat + expense_vat + asset_vat, 0)) order by month)
        from generate_series(first_month, this_month, interval '1 month') as month
        left join app.taxed_sums(first_month, (this_month + interval '1 month - 1 day')::date) using (month)))
    from app.taxed_sums(p_from, p_to));
end $$;
