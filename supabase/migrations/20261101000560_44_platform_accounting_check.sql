-- Whether the operator's books agree with each other. Each check answers one row, also when all is well: how many records
-- it finds, and what is missing or too much with them. Half a halala is no difference.
-- Payments, their invoices and the bank's lines are all read in the order of their ids, from indexes that hold what is
-- compared: to look each up among the others takes twice as long, hence "enable_hashjoin".
create function public.platform_accounting_check(p_vat_effective text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off set work_mem = '64MB'
set enable_hashjoin = off as $$
declare
  vat_since constant date := nullif(p_vat_effective, '');
begin
  perform app.demand_operator();
  return (with paid as (
    select total, abs(total - payment.amount) as difference
    from public.platform_invoices as invoice left join public.platform_revenue as payment on payment.id = revenue_id
    where kind = 'invoice' and status = 'paid'
      and (payment.id is null or total <> payment.amount and abs(total - payment.amount) > 0.005)
  ), entries as (
    select line.amount, fee, payment.amount as entered, credited
    from public.platform_bank_lines as line left join public.platform_revenue as payment on payment.id = matched_id
    where status = 'matched' and matched_kind = 'revenue'
    union all
    select line.amount, fee, expense.amount, 0
    from public.platform_bank_lines as line left join public.platform_expenses as expense on expense.id = matched_id
    where status = 'matched' and matched_kind = 'expense'
  ), matched as (
    -- What a provider pays out is less its fee, and what a customer pays less what he was credited.
    select abs(amount) as amount, difference
    from (
      select amount, entered, least(
        abs(entered - abs(amount)), abs(entered - abs(amount) - fee), abs(entered - abs(amount) - credited),
        abs(entered - abs(amount) - fee - credited)) as difference
      from entries
    ) as compared
    -- Nearly all are equal, which is told in half the time.
    where entered is null or entered <> abs(amount) and difference > 0.005
  ), notes as (
    select original_id as id, sum(total) as credited
    from public.platform_invoices where kind = 'credit_note' and status <> 'void' group by original_id
  ), undone as (
    select id from notes join public.platform_invoices using (id) where credited >= total
  ), credited as (
    select credited - case status when 'void' then 0 else total end as excess
    from notes join public.platform_invoices as invoice using (id)
  ), shares as (
    select coalesce(period.id, booked.id) as id, coalesce(due.amount, 0) - coalesce(booked.amount, 0) as difference
    from public.platform_profit_periods as period
    cross join lateral jsonb_to_recordset(split) as due (partner_id text, amount numeric)
    full join (
      select period_id as id, partner_id, sum(amount) as amount
      from public.platform_partner_ledger where period_id is not null group by 1, 2
    ) as booked on booked.id = period.id and booked.partner_id = due.partner_id
    where status = 'closed' or status is null
  ), checks (place, check_key, severity, n, amount) as (
    select 1, 'paid_invoice_without_revenue', 'error', count(*), sum(total) from paid where difference is null
    union all
    select 2, 'paid_invoice_amount_differs', 'error', count(*), sum(difference) from paid where difference is not null
    union all
    select 3, 'credit_exceeds_invoice', 'error', count(*), sum(excess) from credited where excess > 0.005
    union all
    select 4, 'vat_before_effective_date', 'error', count(*), sum(vat)
    from public.platform_invoices where issue_date < vat_since and status <> 'void' and vat > 0.005
      and coalesce(original_id, id) not in (select id from undone) -- what was taken back whole is right again
    union all
    select 5, 'payments_without_invoice', 'warn', count(*), sum(amount)
    from public.platform_revenue where invoice_net is null and amount > 0
    union all
    select 6, 'matched_line_entry_missing', 'error', count(*), sum(amount) from matched where difference is null
    union all
    select 7, 'matched_line_amount_differs', 'warn', count(*), sum(difference) from matched where difference is not null
    union all
    select 8, 'bank_lines_unmatched', 'warn', count(*), sum(abs(amount))
    from public.platform_bank_lines where status = 'unmatched'
    union all
    select 9, 'partner_shares_not_100', 'warn', count(*), 0
    from (select from public.platform_partners where active having abs(sum(share_percent) - 100) >= 0.005) as shares
    union all
    select 10, 'closed_period_vs_ledger', 'error', count(distinct id), sum(abs(difference))
    from shares where abs(difference) > 0.005
    union all
    select 11, 'expense_vat_above_amount', 'error', count(*), sum(vat_amount - amount)
    from public.platform_expenses where vat_amount > amount + 0.005
  )
  select jsonb_agg(jsonb_build_object(
    'check_key', check_key, 'severity', severity, 'n', n, 'amount', coalesce(amount, 0)) order by place)
  from checks);
end $$;
