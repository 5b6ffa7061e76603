-- What owners and lenders bring or get back is no profit in cash, and neither is the company's own money that moves.

-- Whoever sees the profit sees what all employees together were paid, and nobody's own pay.
create or replace function public.profit_and_loss(p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  openings constant text[] := app.entries_by(company, 'opening_balances');
begin
  perform app.demand('view:profitloss', 'view:reports');
  return jsonb_build_object(
    'documents', (
      select coalesce(jsonb_agg(sums), '[]')
      from (
        select
          to_char(month, 'YYYY-MM') as month,
          coalesce(sum(total) filter (where kind in ('sales', 'debit')), 0) as sales,
          coalesce(sum(total) filter (where kind = 'credit'), 0) as returns,
          coalesce(sum(total + freight) filter (where kind = 'purchases'), 0)
            - coalesce(sum(total) filter (where kind = 'sent_back'), 0) as purchases
        from (
          select month, kind, total, freight from app.document_sums(p_from, p_to)
          union all
          select month, 'sales', income, 0 from app.undocumented_sums(p_from, p_to) where income <> 0
        ) as earned
        group by month
      ) as sums),
    'expenses', (
      select coalesce(jsonb_agg(sums), '[]')
      from (
        -- Petty cash is spent like any other money, although it left the cash book before.
        select
          to_char(date, 'YYYY-MM') as month, category, coalesce(method = 'non_cash', false) as non_cash,
          sum(amount) as amount, sum(app.added_cost(expense)) as spent,
          count(*) as rows, count(*) filter (where amount <> app.added_cost(expense)) as negative_rows
        from public.expenses as expense
        where tenant_id = company and date between p_from and p_to
        group by 1, 2, 3 having sum(app.added_cost(expense)) <> 0 -- what was taken back is no cost
        union all
        select to_char(month, 'YYYY-MM'), 'أخرى', false, costs, costs, 1, 0
        from app.undocumented_sums(p_from, p_to) where costs <> 0
      ) as sums),
    'payroll', (
      select coalesce(jsonb_agg(sums), '[]')
      from (
        select
          month, sum(abs(total) + advances) as total,
          max(case jsonb_typeof(details) when 'array' then jsonb_array_length(details) else 0 end) as headcount
        from public.payroll
        where tenant_id = company and month between to_char(p_from, 'YYYY-MM') and to_char(p_to, 'YYYY-MM')
        group by month
      ) as sums),
    'hires', (
      select coalesce(jsonb_agg(sums), '[]')
      from (
        select to_char(app.riyadh_day(created_at), 'YYYY-MM') as month, count(*) as hires
        from app.employees
        where tenant_id = company and app.riyadh_day(created_at) between p_from and p_to
        group by 1
      ) as sums),
    'cash', (
      select coalesce(jsonb_agg(sums), '[]')
      from (
        -- What is still owed for freight stands in the cash book as well, and no money moved. What there was when the
        -- books began is no profit, nor is capital, a loan or a deposit: forms name its account, entries hold nothing else.
        -- Of own money that moved, each half makes up for the other.
        select to_char(month, 'YYYY-MM') as month, cash_in, cash_out
        from (
          select
            date_trunc('month', date::timestamp) as month,
            sum(case when other_half then least(amount, 0) else greatest(amount, 0) end) as cash_in,
            -sum(case when other_half then greatest(amount, 0) else least(amount, 0) end) as cash_out
          from public.cashbox cross join lateral (
            select id like '%/own' or id like '%/own/void' as other_half) as half
          where tenant_id = company and date between p_from and p_to and method is distinct from 'credit'
            and (document_id = any (openings)) is not true
            and party_kind is distinct from 'partner' and (account ~ '^[123]') is not true
            and (document_kind = 'journal_entries' and not exists (
              select from public.journal_lines as line
              where line.tenant_id = company and entry_id = document_id and line.account !~ '^(10[01]0|2[2-9]|3)')) is not true
          group by 1
        ) as months
        where cash_in <> 0 or cash_out <> 0
      ) as sums),
    'openPoCommitments', (
      select coalesce(sum(coalesce(total_functional, total)), 0)
      from public.purchase_orders where tenant_id = company and status = 'dispatched'),
    'monthsWithData', to_jsonb(app.months_with_data()));
end $$;
