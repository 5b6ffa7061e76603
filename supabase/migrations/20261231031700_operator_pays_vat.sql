-- VAT that the operator pays to the authority leaves his bank, and is neither a cost nor VAT that he gets back.

alter table public.platform_expenses
  drop constraint platform_expenses_category_chk,
  add constraint platform_expenses_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other', 'vat'));
alter table public.platform_recurring_expenses
  drop constraint platform_recurring_category_chk,
  add constraint platform_recurring_category_chk check (category in (
    'cloud', 'marketing', 'tools', 'salaries', 'gateway', 'government', 'legal', 'liabilities', 'opex', 'other', 'vat'));

-- What each day from one to another came to, payments, documents and expenses in rows of their own. Payments and what credit
-- notes take off them (`credits`) count net of VAT, and so do expenses. `p_vat_effective` is the day since which VAT is
-- charged ("2026-02-01"; empty: always).
create or replace function app.book_days(p_from date, p_to date, p_vat_effective text) returns table (
  day date, revenue numeric, expenses numeric, out_net numeric, out_vat numeric, cr_net numeric, cr_vat numeric,
  input_base numeric, input_vat numeric, invoices bigint, credit_notes bigint, credits numeric
)
language plpgsql stable set search_path = '' set jit = off as $$
declare
  percent constant numeric := app.operator_vat_percent();
  first_day constant date := coalesce(p_from, '-infinity');
  last_day constant date := coalesce(p_to, 'infinity');
begin
  return query
    select date, sum(app.payment_net(amount, invoice_net, date, percent, p_vat_effective)), 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0,
      0::bigint, 0::bigint, 0.0
    from public.platform_revenue where date between first_day and last_day group by date
    union all
    select issue_date, 0, 0, coalesce(sum(net) filter (where kind = 'invoice'), 0),
      coalesce(sum(vat) filter (where kind = 'invoice'), 0), coalesce(sum(net) filter (where kind = 'credit_note'), 0),
      coalesce(sum(vat) filter (where kind = 'credit_note'), 0), 0, 0, count(*) filter (where kind = 'invoice'),
      count(*) filter (where kind = 'credit_note'), 0
    from public.platform_invoices where issue_date between first_day and last_day and status <> 'void' group by issue_date
    union all
    select date, 0, sum(amount) - coalesce(sum(vat_amount), 0), 0, 0, 0, 0,
      coalesce(sum(amount - vat_amount) filter (where vat_amount > 0), 0), coalesce(sum(vat_amount), 0), 0, 0, 0
    from public.platform_expenses where date between first_day and last_day and category <> 'vat' group by date
    union all
    select counted_on, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, sum(net)
    from public.platform_invoices where counted_on between first_day and last_day group by counted_on;
end $$;

-- Expenses of a period by category, the largest first.
create or replace function public.platform_expense_split(p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(split order by net desc, key), '[]') from (
      select category as key, count(*) as count, sum(amount) - coalesce(sum(vat_amount), 0) as net,
        coalesce(sum(vat_amount), 0) as vat, sum(amount) as gross
      from public.platform_expenses
      where date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity') and category <> 'vat'
      group by category
    ) as split);
end $$;
