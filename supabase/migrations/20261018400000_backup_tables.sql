-- What a backup finds of the tables that it is to hold: their columns, how many rows the caller reads there, and how many
-- more the company has. A table that this installation lacks is left out. What is written from the given moment on, the
-- page asks of table_changes.
create function public.backup_tables(p_tables text[]) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  name text;
  columns text[];
  readable bigint;
  tables jsonb := '{}';
begin
  perform app.demand('admin');
  foreach name in array p_tables loop
    columns := array(
      select attname from pg_attribute
      where attrelid = to_regclass(format('public.%I', name)) and attnum > 0 and not attisdropped
      order by attnum);
    continue when not 'tenant_id' = any (columns);
    begin
      execute format('select count(*) from public.%I where tenant_id = (select app.tenant_id())', name) into readable;
    exception when insufficient_privilege then
      readable := 0;
    end;
    tables := tables || jsonb_build_object(name, jsonb_build_object(
      'columns', columns, 'rows', readable, 'hidden', app.company_rows(name) - readable));
  end loop;
  return jsonb_build_object('moment', pg_snapshot_xmin(pg_current_snapshot()), 'tables', tables);
end $$;

-- How many rows of a table are the company's, also those that the caller can't read.
create function app.company_rows(p_table text) returns bigint
language plpgsql stable security definer set search_path = '' as $$
declare
  count bigint;
begin
  execute format(
    'select count(*) from %s where tenant_id = (select app.tenant_id())',
    coalesce(to_regclass(format('app.%I', p_table)), format('public.%I', p_table)::regclass)) into count;
  return count;
end $$;
