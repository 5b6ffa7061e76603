-- What the directory of customers and the list of credit and debit notes need of the server.

-- A credit limit holds for what is owed under the customer's name. Whoever may not lift it can't shed it either, by giving
-- the customer another name or none.
create function app.check_limited_customer() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'DELETE' or new.name <> old.name then
    perform app.demand('approve:finance');
  end if;
  return coalesce(new, old);
end $$;

create trigger limited before update or delete on public.customers
  for each row when (current_user = 'authenticated' and old.credit_limit is not null)
  execute function app.check_limited_customer();

create index on public.invoice_notes (tenant_id, date desc, created_at desc, id); -- the order of invoice_notes_page

-- A page of the notes of all years, the newest first, and what all notes of either type come to in riyals.
create function public.invoice_notes_page(
  p_type text default null, p_limit integer default 50, p_offset integer default 0
) returns jsonb
language sql stable set search_path = '' as $$
  with sums as (
    select type, count(*) as count, sum(coalesce(total_functional, total)) as total
    from public.invoice_notes where tenant_id = (select app.tenant_id()) group by type
  ),
  page as (
    select id, number, type, original_invoice_number, customer_name, date, total, currency_code, reason, created_at
    from public.invoice_notes
    where tenant_id = (select app.tenant_id()) and (p_type is null or type = p_type)
    order by date desc, created_at desc, id
    limit p_limit offset p_offset
  )
  select jsonb_build_object(
    'rows', (select coalesce(jsonb_agg(page order by date desc, created_at desc, id), '[]') from page),
    'count', (select coalesce(sum(count), 0) from sums where p_type is null or type = p_type),
    'summary', jsonb_build_object(
      'count', (select coalesce(sum(count), 0) from sums),
      'credit', (select coalesce(sum(total), 0) from sums where type = 'credit'),
      'debit', (select coalesce(sum(total), 0) from sums where type = 'debit')))
$$;
