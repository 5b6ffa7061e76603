-- What a page asks of the database as a whole: what there is, what changed, and what all documents come to.

-- Which columns the tables have, so that a page knows what this installation can do without asking for each by itself.
-- Later the page goes on from the given moment to ask what changed.
create function public.database_features() returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  numbering boolean := false;
begin
  if to_regprocedure('public.document_numbering_enabled()') is not null then
    numbering := public.document_numbering_enabled();
  end if;
  return jsonb_build_object(
    'numbering', numbering,
    'moment', pg_snapshot_xmin(pg_current_snapshot()),
    'columns', (
      select jsonb_object_agg(name, columns)
      from (
        select relname as name, jsonb_agg(attname) as columns
        from pg_class join pg_attribute on attrelid = pg_class.oid
        where relnamespace = 'public'::regnamespace and relkind in ('r', 'v') and attnum > 0 and not attisdropped
        group by relname
      ) as tables));
end $$;

-- What others changed in tables that a page holds: [{"table", "tenant", "since"}, …]. For each it tells how many rows
-- there are by now, and gives those that are new or changed; null where they are so many that reading the table again
-- is the better way. With "ids" it names all rows, which tells the page what was deleted. "from" is for a page
-- that holds only the documents since a day, "without" names columns that it does without.
-- Every row knows which transaction wrote it (xmin). All that were still running at the given moment, or came later,
-- count as news, so that none is missed; a page can get a row twice.
create function public.table_changes(p_tables jsonb) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  asked record;
  answer jsonb;
  answers jsonb := '[]';
begin
  if jsonb_array_length(p_tables) > 1000 then -- a backup asks for all tables there are
    raise exception 'too_many_tables';
  end if;
  for asked in
    select * from jsonb_to_recordset(p_tables) as asked
      ("table" text, tenant uuid, since text, ids boolean, "from" date, without text[])
  loop
    begin
      execute format(
        $query$
          select jsonb_build_object(
            'count', count,
            'ids', ids,
            'rows', case when coalesce(cardinality(changed), 0) <= 1000 then (
              select coalesce(jsonb_agg(to_jsonb(shown) - $5), '[]') from public.%I as shown where id = any(changed)
            ) end)
          from (
            select
              count(*) as count, jsonb_agg(id) filter (where $3) as ids,
              array_agg(id) filter (where age(xmin) <= age($1::xid8::xid)) as changed
            from %s where %s %s
          ) as stored
        $query$,
        asked.table,
        -- A view shows a table of the same name, which alone knows who wrote its rows.
        coalesce(to_regclass(format('app.%I', asked.table)), format('public.%I', asked.table)::regclass),
        case when asked.tenant is null then 'true' else 'tenant_id = $2' end,
        case when asked."from" is not null then 'and date >= $4' end)
      into answer
      using asked.since, asked.tenant, asked.ids, asked."from", coalesce(asked.without, '{}');
    exception when others then
      -- The page reads the table again, and is told what is wrong with it.
      answer := null;
    end;
    answers := answers || jsonb_build_array(answer);
  end loop;
  return jsonb_build_object('moment', pg_snapshot_xmin(pg_current_snapshot()), 'tables', answers);
end $$;

-- What customers paid later than with the sale, less what they got back. Money that came at another exchange rate than the
-- sale settles what the sale came to, neither more nor less.
create view app.collections with (security_invoker = true) as
select tenant_id, party_id as customer_id, party_name as customer_name, date, amount - coalesce(difference, 0) as amount,
  method, ref
from public.cashbox
where party_kind = 'customer' and coalesce(document_kind, '') not in ('invoices', 'invoice_notes');

-- What makes their debts less: that, and what they had paid before the start.
create view app.customer_credits with (security_invoker = true) as
select tenant_id, customer_id, customer_name, date, amount from app.collections
union all
select tenant_id, party_id, party_name, date, credit
from app.posted_debts where party_kind = 'customer' and credit > 0;
grant select on app.collections, app.customer_credits to authenticated, service_role;
create index cashbox_from_customers on public.cashbox (tenant_id, date) include (party_kind, party_id, party_name, amount, difference)
where party_kind = 'customer' and coalesce(document_kind, '') not in ('invoices', 'invoice_notes');

-- What customers were to pay later, in riyals, and since when it is due: invoices and debit notes less their credit notes,
-- and what they owed before the start.
create view app.credit_documents with (security_invoker = true) as
select id, customer_id, customer_name, created_at as written_at, coalesce(due_date, date) as day, total as amount,
  currency_code, exchange_rate
from app.counted_invoices where payment_method = 'credit'
union all
select id, customer_id, customer_name, created_at, date, total, currency_code, exchange_rate
from app.counted_charges where payment_method = 'credit'
union all
select id, party_id, party_name, created_at, date, debit, null, null
from app.posted_debts where party_kind = 'customer' and debit > 0;
grant select on app.credit_documents to authenticated, service_role;
-- Debts are read from this alone, without the lines of all invoices.
create index invoices_on_credit on public.invoices (tenant_id, app.account_of(customer_id, customer_name))
include (customer_id, customer_name, id, created_at, date, due_date, status, total, total_functional)
where payment_method = 'credit';

-- What each customer owes, or one account, in riyals; on request also whoever owes nothing, or paid ahead (below 0). Here and
-- in others that read the documents of years, Postgres would take as long to compile the query as to run it, hence "jit".
create function app.debts(p_account text default null, p_settled boolean default false) returns table (
  account text, customer text, invoiced numeric, collected numeric, outstanding numeric
)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off
set work_mem = '32MB' -- to group the payments of years without writing them to the disk
as $$
#variable_conflict use_column
begin
  return query
  select account, coalesce(known.name, sold.name, paid.name), coalesce(invoiced, 0), coalesce(collected, 0),
    coalesce(invoiced, 0) - coalesce(collected, 0)
  from (
    select app.account_of(customer_id, customer_name) as account, min(customer_name) as name, sum(amount) as invoiced
    from app.credit_documents where p_account is null or app.account_of(customer_id, customer_name) = p_account
    group by 1
  ) as sold
  full join (
    select app.account_of(customer_id, customer_name) as account, min(customer_name) as name, sum(amount) as collected
    from app.customer_credits
    where tenant_id = (select app.tenant_id())
      and (p_account is null or app.account_of(customer_id, customer_name) = p_account)
    group by 1
  ) as paid using (account)
  left join public.customers as known on known.id = account
  where p_settled or coalesce(invoiced, 0) - coalesce(collected, 0) > 0.01;
end $$;

-- The invoices that are paid in instalments, by the days of these, with what is open of each. Instalments join in with their
-- tables. Replaced in …_installments.sql.
create function app.due_in_parts(p_account text)
returns table (invoice_id text, day date, amount numeric, open numeric)
language sql stable set search_path = '' as $$
  select null::text, null::date, null::numeric, null::numeric where false
$$;

-- For how long they owe it, all of them or one: what was collected settles the oldest invoices first. The trend is what
-- became due less what was collected, in each of the last six months.
create function app.debt_aging(
  p_today date default app.riyadh_day(), p_account text default null
) returns table (
  account text, customer text, invoiced numeric, collected numeric, outstanding numeric,
  b0_30 numeric, b31_60 numeric, b61_90 numeric, b90plus numeric, trend numeric[]
)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
#variable_conflict use_column
declare
  first_month constant date := date_trunc('month', p_today) - interval '5 months';
begin
  return query
  with debts as materialized (
    select * from app.debts(p_account)
  ),
  parts as materialized (
    select * from app.due_in_parts(p_account)
  ),
  documents as materialized (
    select account, collected, id, day, amount
    from debts join (
      select app.account_of(customer_id, customer_name) as account, id, day, amount from app.credit_documents
      where app.account_of(customer_id, customer_name) = any (array(select account from debts)) -- not of all who ever bought
    ) as documents using (account)
  ),
  -- What is open of instalments is known. The rest of their invoice comes first, as it was paid with them.
  sold as materialized (
    select account, collected, day, amount, amount as shared, day as turn, 0 as open
    from documents where id not in (select invoice_id from parts)
    union all
    select account, collected, least(min(part.day), document.day), document.amount - sum(part.amount),
      document.amount - sum(part.open), '-infinity', 0
    from documents as document join parts as part on invoice_id = id
    group by account, collected, id, document.day, document.amount
    union all
    select account, collected, part.day, part.amount, 0, '-infinity', part.open
    from documents join parts as part on invoice_id = id
  ),
  -- Read for the last months, and whole only where somebody got too much back.
  paid as not materialized (
    select app.account_of(customer_id, customer_name) as account, date, amount from app.customer_credits
    where tenant_id = (select app.tenant_id())
      and (p_account is null or app.account_of(customer_id, customer_name) = p_account)
  ),
  ages as (
    select
      account,
      coalesce(sum(open) filter (where age <= 30), 0) as b0_30,
      coalesce(sum(open) filter (where age between 31 and 60), 0) as b31_60,
      coalesce(sum(open) filter (where age between 61 and 90), 0) as b61_90,
      coalesce(sum(open) filter (where age > 90), 0) as b90plus
    from (
      select account, p_today - day as age, open + least(shared, greatest(0,
        sum(shared) over (partition by account order by turn rows unbounded preceding) - collected)) as open
      from sold
      union all
      -- Who got more back than they had paid owes that, too.
      select account, p_today - max(date), -collected
      from debts join paid using (account) where collected < 0 and amount < 0
      group by account, collected
    ) as owed
    group by account
  ),
  movements as (
    select account, day, amount from sold where day >= first_month
    union all
    select account, date, -amount from debts join paid using (account) where date >= first_month
  ),
  months as (
    select account, date_trunc('month', day) as month, sum(amount) as amount
    from movements
    group by account, date_trunc('month', day)
  ),
  trends as (
    select account, array_agg(coalesce(amount, 0) order by month) as trend
    from debts
    cross join generate_series(first_month::timestamp, date_trunc('month', p_today), interval '1 month') as month
    left join months using (account, month)
    group by account
  )
  select account, customer, invoiced, collected, outstanding, b0_30, b31_60, b61_90, b90plus, trend
  from debts join ages using (account) join trends using (account);
end $$;

-- One of the figures that administrators see at home.
create function app.home_figure(p_name text) returns numeric
language plpgsql stable set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  month constant daterange := daterange(date_trunc('month', today)::date, (date_trunc('month', today) + interval '1 month')::date);
begin
  case p_name
    when 'monthSales' then
      return (select coalesce(sum(total), 0) from app.counted_sales where date <@ month);
    when 'monthExpenses' then
      return (select coalesce(round(sum(amount), 2), 0) from public.expenses where date <@ month);
    when 'receivables' then
      return (select coalesce(sum(outstanding), 0) from app.debts());
    when 'headcount' then
      return (select count(*) from public.employees where active is not false);
    when 'saudisationPct' then
      return (
        select coalesce(round(100.0 * count(*) filter (where is_saudi) / nullif(count(*), 0), 1), 0)
        from public.employees where active is not false);
    when 'openRequests' then
      return (select count(*) from public.requests where status = 'in_progress')
        + (select count(*) from app.departmental_requests(app.tenant_id()) where status = 'in_progress');
    when 'overdueRequests' then
      return (
        select count(hours_late)
        from public.requests as request cross join lateral app.stage_clock(request, now()) as clock
        where request.status = 'in_progress');
    when 'openVacancies' then
      return (select count(*) from public.hiring_requests where status = 'approved');
    when 'pendingHiring' then
      return (select count(*) from public.hiring_requests where status = 'pending_hr');
    when 'lowStock' then
      return (select count(*) from public.inventory where coalesce(qty, 0) <= coalesce(min_stock, 3));
    when 'activeProjects' then
      return (select count(*) from public.projects where status = 'active');
    when 'overdueTasks' then
      return (
        select count(*)
        from public.project_tasks as task join public.projects as project on project.id = project_id
        where task.status = 'open' and due_date < today and project.status not in ('completed', 'cancelled'));
  end case;
end $$;

-- All of them. One that can't be worked out is null and leaves the others; what this installation lacks counts nothing.
create function public.home_figures() returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
declare
  names constant text[] := '{
    monthSales,monthExpenses,receivables,headcount,saudisationPct,openRequests,overdueRequests,openVacancies,
    pendingHiring,lowStock,activeProjects,overdueTasks}';
  name text;
  figure numeric;
  figures jsonb := '{}';
begin
  perform app.demand('admin');
  foreach name in array names loop
    begin
      figure := app.home_figure(name);
    exception
      when undefined_table then figure := 0;
      when others then figure := null;
    end;
    figures := figures || jsonb_build_object(name, figure);
  end loop;
  return figures;
end $$;

-- Which of its first steps a new company has taken; null once it has all of them: an invoice, its own or a sample, that can
-- say who sells, and opening balances. Whoever sells without those is left alone with it after a month.
create function app.first_steps() returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  is_named constant boolean := exists (
    select from public.settings
    where tenant_id = company and trim(company_name) <> '' and trim(tax_number) <> '');
  has_sold constant boolean := exists (select from public.invoices where tenant_id = company);
  has_opened boolean;
begin
  perform app.demand('admin');
  if has_sold and exists (
    select from public.settings where tenant_id = company and created_at < now() - interval '1 month')
  then
    return null;
  end if;
  has_opened := exists (select from app.openings(company));
  if is_named and has_sold and has_opened then
    return null;
  end if;
  return jsonb_build_object(
    'company', is_named, 'item', exists (select from public.inventory where tenant_id = company), 'invoice', has_sold,
    'books', has_opened);
end $$;
