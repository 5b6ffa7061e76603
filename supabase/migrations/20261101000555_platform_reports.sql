-- What the reports of the operator's books and his accountants want to know: documents, sales and the journal.

-- A page of the invoices or credit notes of a period, by number; without a kind both, those that are void aside. A credit
-- note counts below 0, and what is void comes to nothing.
create function public.platform_register_page(
  p_kind text, p_from date, p_to date, p_limit integer default 20, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  rows jsonb;
  count bigint;
  sums jsonb;
begin
  perform app.demand_operator();
  if p_sums is not true then
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', id, 'number', number, 'kind', kind, 'status', status, 'issue_date', issue_date, 'customer_name', customer_name,
      'customer_vat', customer_vat, 'plan', plan, 'net', sign * net, 'vat', sign * vat, 'total', sign * total)
      order by number), '[]')
    into rows from (
      select *, case when status = 'void' then 0 when kind = 'invoice' then 1 else -1 end as sign
      from public.platform_invoices
      where issue_date between p_from and p_to and (kind = p_kind or (p_kind is null and status <> 'void'))
      order by number limit p_limit offset p_offset
    ) as page;
  end if;
  if p_sums is not false then
    select count(*), jsonb_build_object(
      'net', coalesce(sum(sign * net), 0), 'vat', coalesce(sum(sign * vat), 0), 'total', coalesce(sum(sign * total), 0))
    into count, sums from (
      select net, vat, total, case when status = 'void' then 0 when kind = 'invoice' then 1 else -1 end as sign
      from public.platform_invoices
      where issue_date between p_from and p_to and (kind = p_kind or (p_kind is null and status <> 'void'))
    ) as documents;
  end if;
  return jsonb_build_object('rows', rows, 'count', count, 'summary', sums);
end $$;

-- What was invoiced in a period by month, plan and customer, credit notes taken off, and how much of it was paid. A customer
-- is known by its address, which stands behind a name that several have.
create function public.platform_sales_sums(p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off set work_mem = '32MB' as $$
begin
  perform app.demand_operator();
  return (with documents as materialized (
    select kind, status, coalesce(plan, '—') as plan, customer_email, customer_name, sum(net) as net, sum(vat) as vat,
      sum(total) as total, count(*) as n
    from public.platform_invoices where issue_date between p_from and p_to and status <> 'void'
    group by 1, 2, 3, 4, 5
  ), days as (
    -- On their own: by month too, the customers would be as many as their invoices.
    select kind, issue_date as day, sum(net) as net, sum(vat) as vat, sum(total) as total, count(*) as n
    from public.platform_invoices where issue_date between p_from and p_to and status <> 'void'
    group by 1, 2
  ), parts (month, plan, customer, name, kind, net, vat, total, n) as (
    select null, plan, coalesce(lower(customer_email), customer_name, '—'), nullif(customer_name, customer_email), kind, net,
      vat, total, n
    from documents
    union all
    select to_char(day, 'YYYY-MM'), null, null, null, kind, net, vat, total, n from days
  ), groups as (
    select month, plan, customer, coalesce(max(name), customer) as name, coalesce(sum(n) filter (where kind = 'invoice'), 0) as invoices,
      sum(case kind when 'invoice' then net else -net end) as net,
      sum(case kind when 'invoice' then vat else -vat end) as vat,
      sum(case kind when 'invoice' then total else -total end) as total
    from parts group by grouping sets ((month), (plan), (customer))
  ), customers as (
    select *, case when count(*) over (partition by name) > 1 then concat_ws(' · ', name, nullif(customer, name)) else name end
      as key
    from groups where customer is not null
  )
  select jsonb_build_object(
    'months', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'key', month, 'invoices', invoices, 'net', net, 'vat', vat, 'total', total) order by month), '[]')
      from groups where month is not null),
    'plans', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'key', plan, 'invoices', invoices, 'net', net, 'vat', vat, 'total', total) order by net desc, plan), '[]')
      from groups where plan is not null),
    'customers', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'key', key, 'invoices', invoices, 'net', net, 'vat', vat, 'total', total) order by net desc, key), '[]')
      from customers),
    'paid', coalesce(sum(total) filter (where status = 'paid'), 0) - (
      select coalesce(sum(note.total), 0)
      from public.platform_invoices as note join public.platform_invoices as invoice on invoice.id = note.original_id
      where note.counted_on is not null and invoice.issue_date between p_from and p_to),
    'unpaid', (select total from app.outstanding(p_from, p_to)))
  from documents);
end $$;

-- A customer's account in a period: what was owed before, and then each movement on its day. What was credited before a
-- payment wasn't paid any more; what was credited after it was paid back.
create function public.platform_customer_account(p_email text, p_from date, p_to date) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (with documents as materialized (
    select * from public.platform_invoices where lower(customer_email) = lower(trim(p_email)) and status <> 'void'
  ), notes as (
    select note.*, invoice.number as invoice_number, invoice.paid_at as invoice_paid
    from documents as note join public.platform_invoices as invoice on invoice.id = note.original_id
  ), movements (day, invoice, step, kind, ref, amount) as (
    select issue_date, number, 1, 'invoice', number, total from documents where kind = 'invoice'
    union all
    select issue_date, invoice_number, 2, 'credit_note', number, -total from notes
    union all
    select paid_at, number, 3, 'payment', coalesce(payment_ref, ''), -rest
    from documents as invoice cross join lateral (
      select invoice.total - coalesce(sum(notes.total), 0) as rest
      from notes where original_id = invoice.id and notes.issue_date <= invoice.paid_at
    ) as paid
    where status = 'paid' and rest > 0
    union all
    select issue_date, invoice_number, 4, 'refund', '', total from notes where issue_date > invoice_paid
  )
  select jsonb_build_object(
    'opening', coalesce(sum(amount) filter (where day < p_from), 0),
    'movements', coalesce(jsonb_agg(
      jsonb_build_object('date', day, 'kind', kind, 'ref', ref, 'amount', amount) order by day, invoice, step, ref
    ) filter (where day between p_from and p_to), '[]'))
  from movements);
end $$;

-- Paid invoices whose service goes on after today, with what is earned only then.
create function public.platform_deferred_invoices() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(
      jsonb_build_object('number', number, 'customer', coalesce(nullif(customer_name, ''), customer_email),
        'period_end', period_end, 'days_left', days_left, 'net', net_left, 'deferred', deferred_net)
      order by period_end, number), '[]')
    from app.deferred_revenue(app.riyadh_day(now())) join public.platform_invoices on id = invoice_id);
end $$;

-- The journal ---------------------------------------------------------------------------------------------------------

-- Each movement of money in a period: above 0 what came in. `account` is what it was for; VAT is told apart. Shares of profit
-- and adjustments move none.
create function app.cash_movements(p_from date, p_to date, p_percent numeric, p_vat_effective text) returns table (
  day date, source text, ref text, description text, account text, net numeric, vat numeric, total numeric,
  created_at timestamptz, id text
)
language sql stable
begin atomic -- without a search_path, so that who only sums doesn't look up numbers
  select date, 'payment', coalesce((
      select number from public.platform_invoices
      where revenue_id = payment.id and kind = 'invoice' and status <> 'void'), reference),
    tenant_email, 'revenue', app.payment_net(amount, invoice_net, date, p_percent, p_vat_effective),
    amount - app.payment_net(amount, invoice_net, date, p_percent, p_vat_effective), amount, created_at, id
  from public.platform_revenue as payment where date between p_from and p_to
  union all
  select counted_on, 'credit_note', number, customer_email, 'revenue', -net, -vat, -total, created_at, id
  from public.platform_invoices where counted_on between p_from and p_to
  union all
  select date, 'expense', ref, concat_ws(' - ', nullif(vendor, ''), nullif(description, '')), category,
    coalesce(vat_amount, 0) - amount, -coalesce(vat_amount, 0), -amount, created_at, id
  from public.platform_expenses where date between p_from and p_to
  union all
  select entry_date, kind, reference, name, 'partner', amount, 0, amount, ledger.created_at, ledger.id
  from public.platform_partner_ledger as ledger join public.platform_partners as partner on partner.id = partner_id
  where kind in ('withdrawal', 'contribution') and entry_date between p_from and p_to;
end;

-- The entries of a period in their order; the first ones where a limit is given.
create function public.platform_journal(p_from date, p_to date, p_vat_effective text, p_limit integer default null)
returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  percent constant numeric := app.operator_vat_percent();
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(
      jsonb_build_object('date', day, 'source', source, 'ref', coalesce(ref, ''), 'description', coalesce(description, ''),
        'account', account, 'net', net, 'vat', vat, 'total', total)
      order by day, source, created_at, id), '[]')
    from (
      select * from app.cash_movements(p_from, p_to, percent, p_vat_effective)
      order by day, source, created_at, id limit p_limit
    ) as entry);
end $$;

-- What a period's entries come to, by what they were for; money in apart from money out.
create function public.platform_journal_sums(p_from date, p_to date, p_vat_effective text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  percent constant numeric := app.operator_vat_percent();
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(sums order by source, account), '[]') from (
      select source, account, sum(net) as net, sum(vat) as vat, sum(total) as total, count(*) as count
      from app.cash_movements(p_from, p_to, percent, p_vat_effective) group by source, account, total > 0
    ) as sums);
end $$;
