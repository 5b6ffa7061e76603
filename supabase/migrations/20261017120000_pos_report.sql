-- What tills sold, gave back and took in, between two days.

-- Sales count on their business day, returns on theirs, also where nothing was sold then. A credit note that the office
-- wrote for a sale of a till counts as well, so that the net is what the invoices come to. No drawer paid for that one.
-- What went back to cards is off what they brought: so the bank gets it from the terminal.
create function public.pos_report(p_from date, p_to date, p_branch text default null, p_register text default null)
returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:pos', 'approve:finance');
  return (
    with returned as materialized (
      select id, business_date as day, register_id, amount, cash_refund, card_refund
      from public.pos_returns
      where tenant_id = company and business_date between p_from and p_to
        and (p_branch is null or branch_id = p_branch) and (p_register is null or register_id = p_register)
      union all
      select note.id, note.date, register_id, note.total, 0, 0
      from public.invoice_notes as note
      join public.pos_sales as sale on sale.tenant_id = company and sale.invoice_id = note.invoice_id
      where note.tenant_id = company and type = 'credit' and debit_note_id is null and note.date between p_from and p_to
        and (p_branch is null or branch_id = p_branch) and (p_register is null or register_id = p_register)
        and not exists (select from public.pos_returns as paid where paid.id = note.id and paid.tenant_id = company)
    ),
    sums as materialized (
      select business_date as day, register_id, cashier_name, count(*) as cnt, sum(gross_amount) as gross,
        sum(discount_total) as disc, sum(vat_total) as vat, sum(total) as total, sum(cash_amount) as cash,
        sum(card_amount) as card, 0 as rcount, 0 as ramount, 0 as rcash
      from public.pos_sales
      where tenant_id = company and business_date between p_from and p_to
        and (p_branch is null or branch_id = p_branch) and (p_register is null or register_id = p_register)
      group by business_date, register_id, cashier_name
      union all
      select day, register_id, null, 0, 0, 0, 0, 0, 0, -sum(card_refund), count(*), sum(amount), sum(cash_refund)
      from returned group by day, register_id
    ),
    sold as (
      -- After the discounts of the lines, before that of the invoice and VAT.
      select code, sum(qty) as qty, sum(value) as revenue
      from app.sold_items
      where tenant_id = company and date between p_from and p_to and invoice_id in (
        select invoice_id from public.pos_sales
        where tenant_id = company and business_date between p_from and p_to
          and (p_branch is null or branch_id = p_branch) and (p_register is null or register_id = p_register))
      group by code
    ),
    brought_back as (
      select item_code as code, sum(app.figure(qty)) as returned
      from returned
      join public.invoice_notes as note on note.id = returned.id and note.tenant_id = company
      cross join jsonb_to_recordset(note.items) as line (item_code text, qty text)
      group by item_code
    ),
    -- An item that got another code meanwhile is one.
    products as (
      select coalesce(code_today, moved.code) as code, sum(qty) as qty, sum(revenue) as revenue, sum(returned) as returned
      from (
        select code, qty, revenue, 0 as returned from sold
        union all
        select code, 0, 0, returned from brought_back where code in (select code from sold)
      ) as moved
      left join app.known_codes as known on known.tenant_id = company and known.code = lower(trim(moved.code))
      group by 1
    ),
    ranked as (
      select *, row_number() over (order by qty desc, revenue desc, code) as place, count(*) over () as products
      from products
    )
    select jsonb_build_object(
      'days', (
        select coalesce(jsonb_agg(daily order by day), '[]')
        from (
          select day, sum(cnt) as cnt, sum(gross) as gross, sum(disc) as disc, sum(vat) as vat, sum(total) as total,
            sum(cash) as cash, sum(card) as card, sum(rcount) as rcount, sum(ramount) as ramount, sum(rcash) as rcash
          from sums group by day
        ) as daily),
      'registers', (
        select coalesce(jsonb_agg(register order by total desc, register_id), '[]')
        from (
          select register_id, sum(total) as total, sum(disc) as disc, sum(cash) as cash, sum(rcash) as rcash
          from sums group by register_id
        ) as register),
      'cashiers', (
        select coalesce(jsonb_agg(cashier order by total desc, cashier_name), '[]')
        from (
          select cashier_name, sum(cnt) as cnt, sum(total) as total, sum(disc) as disc
          from sums where cnt > 0 group by cashier_name
        ) as cashier),
      -- Both ends of the list. What lies between would be megabytes in a shop with many items, and nobody looks at it.
      'products', (
        select coalesce(jsonb_agg(jsonb_build_object(
          'code', ranked.code, 'name', coalesce(item.name, ranked.code), 'qty', ranked.qty, 'revenue', revenue,
          'returned', returned) order by place), '[]')
        from ranked
        left join lateral app.item_coded(company, ranked.code) as item on true
        where place <= 100 or place > products - 100)));
end $$;
