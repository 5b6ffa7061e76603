-- Lists of industries that grow without end, such as patients and rent.

-- The condition that finds a typed text in some columns, whatever it is typed like.
create function app.holds_typed(p_q text, variadic p_columns text[]) returns text
language plpgsql immutable set search_path = '' as $$
declare
  sought constant text := app.search_pattern(p_q);
begin
  return case when sought is null then 'true'
    -- As "coalesce", so that the planner expects many, and goes through them in the order of the list until a page is full.
    else format('coalesce(concat_ws(chr(10), %s) ~* %L, false)', array_to_string(p_columns, ', '), sought) end;
end $$;

-- A page of the rows that meet a condition, and how many there are. As of all such pages, `p_sums` asks for one of the two
-- alone. The rows are those that the caller sees.
create function app.list_page(
  p_table text, p_condition text, p_order text, p_limit integer, p_offset integer, p_sums boolean
) returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
declare
  found constant text := format('from %s as listed where tenant_id = %L and %s', p_table, app.tenant_id(), p_condition);
  rows jsonb;
  count bigint;
begin
  if p_sums is not true then
    execute format(
      'select coalesce(jsonb_agg(page), ''[]'') from (select * %s order by %s, id limit $1 offset $2) as page', found, p_order)
    into rows using p_limit, p_offset;
  end if;
  if p_sums is not false then
    execute 'select count(*) ' || found into count;
  end if;
  return jsonb_build_object('rows', rows, 'count', count);
end $$;
