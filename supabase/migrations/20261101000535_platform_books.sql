-- The sums of the operator's books. Profit counts when money moves, VAT when a document is issued.

-- What each month from one day to another came to; only months with anything. Payments and credit notes count net of VAT,
-- and so do expenses. `p_vat_effective` is the day since which VAT is charged ("2026-02-01"; empty: always).
create function public.platform_month_sums(p_from date, p_to date, p_vat_effective text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  percent constant numeric := app.operator_vat_percent();
  first_day constant date := coalesce(p_from, '-infinity');
  last_day constant date := coalesce(p_to, 'infinity');
begin
  perform app.demand_operator();
  return (with paid as (
    select date as day, sum(app.payment_net(amount, invoice_net, date, percent, p_vat_effective)) as revenue
    from public.platform_revenue where date between first_day and last_day group by date
  ), documents as (
    select issue_date as day, kind = 'credit_note' as credits, sum(net) as net, sum(vat) as vat, count(*) as n
    from public.platform_invoices where issue_date between first_day and last_day and status <> 'void' group by 1, 2
  ), spent as (
    select date as day, sum(amount) - coalesce(sum(vat_amount), 0) as net, coalesce(sum(vat_amount), 0) as vat,
      coalesce(sum(amount - vat_amount) filter (where vat_amount > 0), 0) as base
    from public.platform_expenses where date between first_day and last_day group by date
  ), days as (
    select day, revenue, 0 as expenses, 0 as out_net, 0 as out_vat, 0 as cr_net, 0 as cr_vat, 0 as input_base,
      0 as input_vat, 0 as invoices, 0 as credit_notes
    from paid
    union all
    select day, 0, 0, case when not credits then net else 0 end, case when not credits then vat else 0 end,
      case when credits then net else 0 end, case when credits then vat else 0 end, 0, 0,
      case when not credits then n else 0 end, case when credits then n else 0 end
    from documents
    union all
    select day, 0, net, 0, 0, 0, 0, base, vat, 0, 0 from spent
  ), months as (
    select to_char(day, 'YYYY-MM') as month, sum(revenue) as revenue, sum(expenses) as expenses, sum(out_net) as out_net,
      sum(out_vat) as out_vat, sum(cr_net) as cr_net, sum(cr_vat) as cr_vat, sum(input_base) as input_base,
      sum(input_vat) as input_vat, sum(invoices) as invoices, sum(credit_notes) as credit_notes
    from days group by 1
  )
  select coalesce(jsonb_agg(months order by month), '[]') from months);
end $$;

-- What all invoices and credit notes come to, void ones aside.
create function public.platform_invoice_totals() returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform app.demand_operator();
  return (with sums as (
    select kind, status, count(*) as n, sum(net) as net, sum(vat) as vat, sum(total) as total
    from public.platform_invoices where status <> 'void' group by kind, status
  ), signed as (
    select *, case kind when 'invoice' then 1 else -1 end as sign from sums
  )
  select jsonb_build_object(
    'count', coalesce(sum(n) filter (where kind = 'invoice'), 0), 'issued', coalesce(sum(sign * total), 0),
    'net', coalesce(sum(sign * net), 0), 'vat', coalesce(sum(sign * vat), 0),
    'paid', coalesce(sum(total) filter (where status = 'paid'), 0),
    'unpaid', coalesce(sum(total) filter (where kind = 'invoice' and status = 'issued'), 0),
    'unpaidCount', coalesce(sum(n) filter (where kind = 'invoice' and status = 'issued'), 0),
    'credited', coalesce(sum(total) filter (where kind = 'credit_note'), 0))
  from signed);
end $$;
