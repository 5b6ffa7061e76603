-- The sums of the operator's books. Profit counts when money moves, VAT when a document is issued.

-- What each day from one to another came to, payments, documents and expenses in rows of their own. Payments and what credit
-- notes take off them (`credits`) count net of VAT, and so do expenses. `p_vat_effective` is the day since which VAT is charged ("2026-02-01"; empty: always).
create function app.book_days(p_from date, p_to date, p_vat_effective text) returns table (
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
    from public.platform_expenses where date between first_day and last_day group by date
    union all
    select counted_on, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, sum(net)
    from public.platform_invoices where counted_on between first_day and last_day group by counted_on;
end $$;

-- The same by months; only months with anything.
create function public.platform_month_sums(p_from date, p_to date, p_vat_effective text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(months order by month), '[]') from (
      select to_char(day, 'YYYY-MM') as month, sum(revenue) as revenue, sum(expenses) as expenses, sum(out_net) as out_net,
        sum(out_vat) as out_vat, sum(cr_net) as cr_net, sum(cr_vat) as cr_vat, sum(input_base) as input_base,
        sum(input_vat) as input_vat, sum(invoices) as invoices, sum(credit_notes) as credit_notes,
        sum(credits) as credits
      from app.book_days(p_from, p_to, p_vat_effective) group by 1
    ) as months);
end $$;

-- What is still owed of the unpaid invoices of a period, and how many these are.
create function app.outstanding(p_from date, p_to date, out total numeric, out count bigint)
language sql stable set search_path = '' as $$
  select coalesce(sum(rest), 0), count(*) filter (where rest > 0)
  from (
    select invoice.total - coalesce(sum(note.total), 0) as rest
    from public.platform_invoices as invoice left join public.platform_invoices as note on note.original_id = invoice.id
    where invoice.kind = 'invoice' and invoice.status = 'issued' and invoice.issue_date between p_from and p_to
    group by invoice.id
  ) as unpaid
$$;

-- What all invoices and credit notes come to, void ones aside. What was issued is either paid or still owed.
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
    'paid', coalesce(sum(total) filter (where status = 'paid'), 0)
      - (select coalesce(sum(total), 0) from public.platform_invoices where counted_on is not null),
    'unpaid', (select total from app.outstanding('-infinity', 'infinity')),
    'unpaidCount', (select count from app.outstanding('-infinity', 'infinity')),
    'credited', coalesce(sum(total) filter (where kind = 'credit_note'), 0))
  from signed);
end $$;

-- The condition that finds a typed text in the number and customer of invoices. It is sought once in the name of each
-- customer, and only the invoices of those are read; where they are many, a page is full sooner in the order of the list.
create function app.platform_invoices_found(p_q text) returns text
language plpgsql stable set search_path = '' set jit = off as $$
declare
  found constant text := app.holds_typed(p_q, 'number', 'customer_name', 'customer_email');
  typed constant text := upper(app.name_key(p_q));
  customers text[];
  numbers text[];
begin
  if found = 'true' then
    return found;
  end if;
  execute format(
    'select array_agg(distinct customer_name) from (
       select distinct customer_name, customer_email from public.platform_invoices) as customer where %s',
    app.holds_typed(p_q, 'customer_name', 'customer_email')) into customers;
  if typed ~ '^[CINV0-9-]*$' then
    execute format('select array_agg(number) from public.platform_invoices where %s', app.holds_typed(p_q, 'number'))
    into numbers;
  end if;
  return case when coalesce(cardinality(customers), 0) + coalesce(cardinality(numbers), 0) > 1000 then found
    else format('(customer_name = any (%L) or number = any (%L)) and %s',
      coalesce(customers, '{}'), coalesce(numbers, '{}'), found) end;
end $$;

-- A page of the invoices and credit notes that hold a typed text, the latest first. `p_filter`: unpaid, paid,
-- credit_note, void, or all. Each comes with what was credited of it, and a note with the number of its invoice.
create function public.platform_invoices_page(
  p_filter text default 'all', p_q text default null, p_limit integer default 20, p_offset integer default 0,
  p_sums boolean default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  found text;
  rows jsonb;
  count bigint;
begin
  perform app.demand_operator();
  found := format(
    'from public.platform_invoices as invoice where %s and %s',
    case p_filter when 'unpaid' then 'kind = ''invoice'' and status = ''issued'' and total > (app.credited(id)).total'
      when 'paid' then 'kind = ''invoice'' and status = ''paid''' when 'credit_note' then 'kind = ''credit_note'' and status = ''issued'''
      when 'void' then 'status = ''void''' else 'true' end,
    app.platform_invoices_found(p_q));
  if p_sums is not true then
    execute format(
      'select coalesce(jsonb_agg(to_jsonb(page) || jsonb_build_object(
         ''credited'', (app.credited(page.id)).total,
         ''original_number'', (select number from public.platform_invoices where id = page.original_id))
         order by created_at desc, number desc), ''[]'')
       from (select * %s order by created_at desc, number desc limit $1 offset $2) as page', found)
    into rows using p_limit, p_offset;
  end if;
  if p_sums is not false then
    execute 'select count(*) ' || found into count;
  end if;
  return jsonb_build_object('rows', rows, 'count', count);
end $$;

-- Payments that still need a tax invoice: how many, and the latest of them.
create function public.platform_invoice_queue() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return jsonb_build_object(
    'count', (select count(*) from public.platform_revenue where invoice_net is null and amount > 0),
    'payments', (
      select coalesce(jsonb_agg(payment), '[]') from (
        select id, date, tenant_email, amount from public.platform_revenue
        where invoice_net is null and amount > 0 order by date desc, created_at desc, id desc limit 8) as payment));
end $$;

-- Paid invoices whose service goes on after a day: for how many days, what credit notes left of their net, and how much of
-- that is earned only then.
create function app.deferred_revenue(p_today date)
returns table (invoice_id text, days_left integer, net_left numeric, deferred_net numeric)
language sql stable set search_path = '' as $$
  select id, length - elapsed, net, round(net * (length - elapsed) / length, 2)
  from (
    select id, net - coalesce(credited, 0) as net, greatest(1, period_end - period_start) as length,
      greatest(0, p_today - period_start) as elapsed
    from public.platform_invoices left join (
      select original_id, sum(net) as credited from public.platform_invoices where counted_on is not null group by 1
    ) as notes on notes.original_id = id
    where kind = 'invoice' and status = 'paid' and period_end >= p_today and period_start is not null
  ) as invoice
  where elapsed < length and net > 0
$$;
create index on public.platform_invoices (period_end) where kind = 'invoice' and status = 'paid';

-- A page of the companies with what each has paid, and its last paid invoice that wasn't taken back. An invoice belongs to
-- the company that it names, or to the one with its customer's address.
create function public.platform_customers_page(
  p_q text default null, p_limit integer default 20, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  sought constant text := app.search_pattern(p_q);
  rows jsonb;
  count bigint;
  summary jsonb;
begin
  perform app.demand_operator();
  if p_sums is not true then
    select coalesce(jsonb_agg(to_jsonb(page) || to_jsonb(paid) order by name, id), '[]') into rows
    from (
      select id, coalesce(company_name, full_name) as name, email from public.tenant_companies
      where sought is null or concat_ws(chr(10), company_name, full_name, email) ~* sought
      order by name, id limit p_limit offset p_offset
    ) as page
    cross join lateral (
      select coalesce(sum(total - (app.credited(invoice.id)).total), 0) as paid_total, (
        array_agg(number order by issue_date desc, number) filter (where total - 0.005 > (app.credited(invoice.id)).total)
      )[1] as last_invoice
      from public.platform_invoices as invoice
      where kind = 'invoice' and status = 'paid'
        and (tenant_company_id = page.id or lower(customer_email) = lower(page.email))
    ) as paid;
  end if;
  if p_sums is not false then
    select count(*) into count from public.tenant_companies
    where sought is null or concat_ws(chr(10), company_name, full_name, email) ~* sought;
    select jsonb_build_object('deferred', coalesce(sum(deferred_net), 0)) into summary
    from app.deferred_revenue(app.riyadh_day(now()));
  end if;
  return jsonb_build_object('rows', rows, 'count', count, 'summary', summary);
end $$;
create index on public.platform_invoices (lower(customer_email));

-- Payments of a period by plan or by customer, the largest first: how many, net of VAT, and as they came in. `p_credited`
-- takes off what credit notes took back of them in that period, and doesn't count those that were credited whole.
create function public.platform_revenue_split(
  p_key text, p_from date, p_to date, p_vat_effective text, p_credited boolean default false
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  percent constant numeric := app.operator_vat_percent();
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(split order by net desc, key), '[]') from (
      select coalesce(nullif(key, ''), '—') as key, sum(count) as count, sum(net) as net, sum(gross) as gross
      from (
        select case p_key when 'customer' then tenant_email else plan end as key,
          count(*) filter (where not p_credited or credited < abs(amount)) as count,
          sum(app.payment_net(amount, invoice_net, date, percent, p_vat_effective)) as net, sum(amount) as gross
        from public.platform_revenue
        where date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
        group by 1
        union all
        select case p_key when 'customer' then lower(customer_email) else plan end, 0, -sum(net), -sum(total)
        from public.platform_invoices
        where p_credited and counted_on between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
        group by 1
      ) as sums
      group by 1
    ) as split);
end $$;

-- Expenses of a period by category, the largest first.
create function public.platform_expense_split(p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(split order by net desc, key), '[]') from (
      select category as key, count(*) as count, sum(amount) - coalesce(sum(vat_amount), 0) as net,
        coalesce(sum(vat_amount), 0) as vat, sum(amount) as gross
      from public.platform_expenses
      where date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
      group by category
    ) as split);
end $$;
