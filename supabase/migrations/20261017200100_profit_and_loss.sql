-- What the profit and loss is made of, month by month. The page knows which categories of expenses belong together.

create index on public.purchases (tenant_id, date);
create index on public.cashbox (tenant_id, date) where account is not null;

-- What the company earned and spent without a document: the cash book alone knows what that money was for.
create function app.undocumented_sums(p_from date, p_to date) returns table (month date, income numeric, costs numeric)
language sql stable set search_path = '' as $$
  select
    date_trunc('month', date::timestamp)::date, coalesce(sum(amount) filter (where kind = 'revenue'), 0),
    coalesce(-sum(amount) filter (where kind = 'expense'), 0)
  from public.cashbox cross join lateral app.account_kind(account) as kind
  where tenant_id = app.tenant_id() and account is not null and kind in ('revenue', 'expense')
    and date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
  group by 1
$$;

-- The months with any figures, the latest first.
create function app.months_with_data() returns text[]
language plpgsql stable set search_path = ''
-- Whoever asks may want a plan for each query, and here each month would get six.
set plan_cache_mode = auto as $$
declare
  company constant uuid := app.tenant_id();
  months text[] := '{}';
  earliest date := 'infinity';
begin
  -- From each month it leaps to the one before, because the documents between are many.
  loop
    earliest := date_trunc('month', greatest(
      (select max(date) from public.invoices where tenant_id = company and date < earliest),
      (select max(date) from public.invoice_notes where tenant_id = company and date < earliest),
      (select max(date) from public.purchases where tenant_id = company and date < earliest),
      (select max(date) from public.expenses where tenant_id = company and date < earliest),
      (select max(date) from public.cashbox where tenant_id = company and account is not null and date < earliest),
      (select max((month || '-01')::date) from public.payroll
       where tenant_id = company and (month || '-01')::date < earliest)));
    exit when earliest is null;
    months := months || to_char(earliest, 'YYYY-MM');
  end loop;
  return months;
end $$;

-- Whoever sees the profit sees what all employees together were paid, and nobody's own pay.
create function public.profit_and_loss(p_from date, p_to date) returns jsonb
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
        -- books began is no profit.
        select to_char(month, 'YYYY-MM') as month, cash_in, cash_out
        from (
          select
            date_trunc('month', date::timestamp) as month,
            sum(greatest(amount, 0)) as cash_in, -sum(least(amount, 0)) as cash_out
          from public.cashbox
          where tenant_id = company and date between p_from and p_to and method is distinct from 'credit'
            and (document_id = any (openings)) is not true
          group by 1
        ) as months
      ) as sums),
    'openPoCommitments', (
      select coalesce(sum(coalesce(total_functional, total)), 0)
      from public.purchase_orders where tenant_id = company and status = 'dispatched'),
    'monthsWithData', to_jsonb(app.months_with_data()));
end $$;
