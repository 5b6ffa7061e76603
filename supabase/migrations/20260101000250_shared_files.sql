-- Files that companies keep with their records: each in its company's folder, in the area of its kind of record. Nothing
-- here is public; pages open a file by a link that soon ends.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('shared-services', 'shared-services', false, 10 * 1024 * 1024, '{
  image/png, image/jpeg, application/pdf, application/msword,
  application/vnd.openxmlformats-officedocument.wordprocessingml.document}');

-- Lets the records of a table have files. Who reads a record opens its files. Who writes the records adds files, and sees
-- and removes those that no record has: a record goes first, then its files.
--   columns  with the path of a file, or with a list of objects that have one as `path`.
--   areas    that hold them. A record opens nothing else, whatever path is written into it.
--   writers  where only procedures write the records: who adds files, as in app.tenant_table.
create function app.keep_files(p_table text, columns text[], areas text[], writers text[] default null) returns void
language plpgsql set search_path = '' as $$
declare
  stored constant regclass := coalesce(to_regclass('app.' || p_table), to_regclass('public.' || p_table));
  area constant text := format('bucket_id = ''shared-services'' and split_part(name, ''/'', 2) = any (%L)', areas);
  rights constant text[] := coalesce(writers, (
    select split_part(encode(tgargs, 'escape'), '\000', 1)::text[]
    from pg_trigger where tgrelid = stored and tgname = 'writers'));
  writes constant text := format(
    '%s and split_part(name, ''/'', 1) = (select app.tenant_id()::text) and (select app.may(variadic %L))', area, rights);
  mentioned text;
  kept text;
begin
  if stored is null then
    return; -- its migration was left out
  end if;
  select string_agg(format(
    case atttypid when 'jsonb'::regtype
      then 'record.%I @> jsonb_build_array(jsonb_build_object(''path'', objects.name))'
      else 'record.%I = objects.name' end, attname), ' or ')
  into mentioned
  from pg_attribute where attrelid = stored and attname = any (columns);

  -- Asked with the rights of whoever wants the file.
  kept := format(
    'exists (select from public.%I as record
       where record.tenant_id::text = split_part(objects.name, ''/'', 1) and (%s))', p_table, mentioned);
  execute format(
    'create policy %I on storage.objects for select to authenticated using (%s and %s or %s)',
    p_table || '_open', area, kept, writes);
  execute format(
    'create policy %I on storage.objects for insert to authenticated with check (%s)', p_table || '_add', writes);
  execute format(
    'create policy %I on storage.objects for delete to authenticated using (%s)', p_table || '_remove', writes);
  -- Several tables can share an area: a file that any of them has stays.
  execute format(
    'create policy %I on storage.objects as restrictive for delete to authenticated using (not (%s and %s))',
    p_table || '_keep', area, kept);
end $$;
