-- Invoices that were written and taken back whole between two days, by their ids: lists of these days strike them through.
-- One that was taken back later stays in its own period, as in the VAT return.
create function app.cancelled_sales(p_from date, p_to date) returns text[]
language sql stable set search_path = '' as $$
  select coalesce(array_agg(invoice.id), '{}')
  from (
    select invoice_id, sum(total) as total from public.invoice_notes
    where tenant_id = (select app.tenant_id()) and type = 'credit' and debit_note_id is null
      and date <= coalesce(p_to, 'infinity')
    group by invoice_id
  ) as credited
  join public.invoices as invoice on invoice.id = invoice_id
  where invoice.tenant_id = (select app.tenant_id()) and credited.total >= invoice.total - 0.01
    and date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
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
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
begin
  return query
  select
    date_trunc('month', date::timestamp)::date, kind, count(*), sum(riyals), sum(vat_riyals),
    coalesce(sum(riyals) filter (where payment_method = 'credit'), 0), sum(freight_cost)
  from (
    select
      'sales' as kind, date, coalesce(total_functional, total) as riyals,
      coalesce(vat_total_functional, vat_total, 0) as vat_riyals, payment_method, 0 as freight_cost
    from public.invoices
    where tenant_id = (select app.tenant_id()) and status = 'active' and id <> all (p_without)
    union all
    select
      type, date, coalesce(total_functional, total), coalesce(vat_total_functional, vat_total, 0), payment_method, 0
    from public.invoice_notes
    where tenant_id = (select app.tenant_id()) and (type = 'debit' or debit_note_id is not null or invoice_id <> all (p_without))
    union all
    select
      'purchases', date, coalesce(total_functional, total), coalesce(vat_total_functional, vat_total, 0),
      payment_method, freight_cost
    from public.purchases
    where tenant_id = (select app.tenant_id()) and app.bill_counts(status)
    union all
    select 'sent_back', date, total + vat_total, vat_total, 'credit', 0
    from public.purchase_returns
    where tenant_id = (select app.tenant_id()) and app.return_counts(status)
  ) as documents
  where date between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity')
    and (p_kinds is null or kind = any (p_kinds))
  group by 1, 2;
end $$;
