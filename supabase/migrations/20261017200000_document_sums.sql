-- Invoices that were written and taken back whole between two days, by their ids: lists of these days strike them through.
-- One that was taken back later stays in its own period, as in the VAT return. No note is older than its invoice.
create function app.cancelled_sales(p_from date, p_to date) returns text[]
language sql stable set search_path = '' as $$
  select coalesce(array_agg(invoice.id), '{}')
  from (
    select invoice_id, sum(total) as total from public.invoice_notes
    where tenant_id = (select app.tenant_id()) and type = 'credit' and debit_note_id is null
      and date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
    group by invoice_id
  ) as credited
  join public.invoices as invoice on invoice.id = invoice_id
  where invoice.tenant_id = (select app.tenant_id()) and credited.total >= invoice.total - 0.01
    -- In these words few invoices are looked up by their ids; with "between" those of all years would be read.
    and (p_from is null or date >= p_from) and (p_to is null or date <= p_to)
$$;

-- What the documents of a period come to, by month and kind, in riyals and as they are stored: a note counts in the month
-- in which it was written, like goods that went back to their supplier, and a bill that was cancelled not at all. Without
-- an end the period is open there, and without kinds all are summed. Invoices in "p_without" leave with their credit
-- notes.
create function app.document_sums(
  p_from date default null, p_to date default null, p_kinds text[] default null, p_without text[] default '{}'
)
returns table (
  month date, kind text, documents bigint, total numeric, vat numeric,
  on_credit numeric, -- of the total
  freight numeric
)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set random_page_cost = 1.1 as $$
#variable_conflict use_column
begin
  return query
  select
    date_trunc('month', date::timestamp)::date, kind, sum(count)::bigint, sum(riyals), sum(vat_riyals), sum(credit_riyals),
    sum(freight)
  from ( -- by days first, since the index has the documents in their order
    select
      'sales' as kind, date, count(*) as count, sum(coalesce(total_functional, total)) as riyals,
      sum(coalesce(vat_total_functional, vat_total, 0)) as vat_riyals,
      coalesce(sum(coalesce(total_functional, total)) filter (where payment_method = 'credit'), 0) as credit_riyals,
      0 as freight
    from public.invoices
    where tenant_id = (select app.tenant_id()) and status = 'active' and id <> all (p_without)
    group by date
    union all
    select
      type, date, count(*), sum(coalesce(total_functional, total)), sum(coalesce(vat_total_functional, vat_total, 0)),
      coalesce(sum(coalesce(total_functional, total)) filter (where payment_method = 'credit'), 0), 0
    from public.invoice_notes
    where tenant_id = (select app.tenant_id()) and (type = 'debit' or debit_note_id is not null or invoice_id <> all (p_without))
    group by type, date
    union all
    select
      'purchases', date, count(*), sum(coalesce(total_functional, total)), sum(coalesce(vat_total_functional, vat_total, 0)),
      coalesce(sum(coalesce(total_functional, total)) filter (where payment_method = 'credit'), 0), sum(freight_cost)
    from public.purchases
    where tenant_id = (select app.tenant_id()) and app.bill_counts(status)
    group by date
    union all
    select 'sent_back', date, count(*), sum(total + vat_total), sum(vat_total), sum(total + vat_total), 0
    from public.purchase_returns
    where tenant_id = (select app.tenant_id()) and app.return_counts(status)
    group by date
  ) as days
  where date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
    and (p_kinds is null or kind = any (p_kinds))
  group by 1, 2;
end $$;
