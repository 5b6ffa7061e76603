-- What the directory of customers and the list of credit and debit notes need of the server.

-- A credit limit holds for what is owed under the names of the customer and of its company. Whoever may not lift it can't
-- shed it either, by giving the customer other names or none.
create function app.check_limited_customer() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'DELETE' or new.name <> old.name
    or trim(old.company_name) <> '' and new.company_name is distinct from old.company_name
  then
    perform app.demand('approve:finance');
  end if;
  return coalesce(new, old);
end $$;

create trigger limited before update or delete on public.customers
  for each row when (current_user = 'authenticated' and old.credit_limit is not null)
  execute function app.check_limited_customer();

create index on public.invoice_notes (tenant_id, date desc, created_at desc, id); -- the order of invoice_notes_page

-- A page of the notes of all years, the newest first or by another column, and what all notes of either type come to in
-- riyals.
create function public.invoice_notes_page(
  p_type text default null, p_limit integer default 50, p_offset integer default 0,
  p_sort text default null, p_dir text default 'asc', p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  rows jsonb;
begin
  execute format(
    $query$
      select coalesce(jsonb_agg(note), '[]')
      from (
        select id, number, type, original_invoice_number, customer_name, date, total, currency_code, reason
        from public.invoice_notes where tenant_id = $1 and ($2 is null or type = $2)
        order by %s date desc, created_at desc, id limit $3 offset $4
      ) as note
    $query$, app.sorted_by(
      p_sort, p_dir, 'number', 'type', 'original_invoice_number', 'customer_name', 'date', 'total', 'reason'))
  into rows using company, p_type, case when p_sums then 0 else p_limit end, p_offset;
  if p_sums = false then
    return jsonb_build_object('rows', rows);
  end if;
  return (
    with sums as (
      select type, count(*) as count, sum(coalesce(total_functional, total)) as total
      from public.invoice_notes where tenant_id = company group by type
    )
    select jsonb_build_object(
      'rows', rows,
      'count', coalesce(sum(count) filter (where p_type is null or type = p_type), 0),
      'summary', jsonb_build_object(
        'count', coalesce(sum(count), 0),
        'credit', coalesce(sum(total) filter (where type = 'credit'), 0),
        'debit', coalesce(sum(total) filter (where type = 'debit'), 0)))
    from sums);
end $$;
