-- What all tables of the companies have in common.

-- Makes a table that holds the rows of all companies, each visible to its own company alone. It names
--   writers: the views and approvals whose screens write it, as app.may takes them; '{procedures}' if no client does
--   readers: the same for rows that are personal or secret, which writers read as well; else the whole company reads
create function app.tenant_table(p_table text, writers text[], readers text[] default '{}') returns void
language plpgsql set search_path = '' as $$
declare
  visible text := 'tenant_id = (select app.tenant_id())';
begin
  if readers <> '{}' then
    visible := visible || format(' and (select app.may(variadic %L))', readers || writers);
  end if;
  execute format('alter table public.%I enable row level security', p_table);
  execute format(
    'create policy own_company on public.%I to authenticated using (%s) with check (%2$s)', p_table, visible);
  execute format('revoke all on public.%I from anon, authenticated', p_table);
  execute format('grant select on public.%I to authenticated', p_table);
  execute format('grant select, insert, update, delete on public.%I to service_role', p_table);
  if writers <> '{procedures}' then
    execute format('grant insert, update, delete on public.%I to authenticated', p_table);
    -- A policy alone would turn a refusal into an update of no rows.
    execute format(
      'create trigger writers before insert or update or delete on public.%I
         for each statement execute function app.check_writer(%s)',
      p_table, (select string_agg(quote_literal(name), ', ') from unnest(writers) as name));
  end if;
  execute format('create index on public.%I (tenant_id, created_at desc, id)', p_table);
  execute format(
    'create trigger samples before insert or update of id on public.%I
       for each row when (new.id::text like ''demo-%%'') execute function app.check_sample()',
    p_table);
  perform app.check_branches('public', p_table);
end $$;

-- The rows of the sample company are known by their ids. Deleting them takes issued documents along, which nobody can
-- delete otherwise, so that no page may call a document a sample.
create function app.check_sample() returns trigger
language plpgsql set search_path = '' as $$
begin
  if current_user = 'authenticated' and new.id is distinct from old.id then
    raise exception 'not_allowed' using errcode = 'insufficient_privilege';
  end if;
  return new;
end $$;

create function app.check_writer() returns trigger
language plpgsql set search_path = '' as $$
begin
  -- Procedures run under another role, and check for themselves.
  if current_user = 'authenticated' and not app.may(variadic tg_argv) then
    raise exception 'not_allowed: هذا الإجراء خارج صلاحياتك' using errcode = 'insufficient_privilege';
  end if;
  return null;
end $$;

-- Every column that names a branch takes only branches of the row's own company.
create function app.check_branches(p_schema text, p_table text) returns void
language plpgsql set search_path = '' as $$
declare
  named text;
begin
  for named in
    select column_name from information_schema.columns
    where table_schema = p_schema and table_name = p_table
      and column_name in ('branch_id', 'from_branch_id', 'to_branch_id')
  loop
    execute format(
      'create or replace trigger %I before insert or update of %I on %I.%I
         for each row execute function app.check_branch(%L)',
      'own_' || named, named, p_schema, p_table, named);
  end loop;
end $$;

create function app.check_branch() returns trigger
language plpgsql set search_path = '' as $$
declare
  chosen text := nullif(to_jsonb(new) ->> tg_argv[0], '');
begin
  if chosen is null or (tg_op = 'UPDATE' and chosen = to_jsonb(old) ->> tg_argv[0]) then
    return new;
  end if;
  if not exists (select from public.branches where id = chosen and tenant_id = new.tenant_id) then
    raise exception 'branch_not_in_tenant';
  end if;
  return new;
end $$;

-- Makes a table of the service's operators, which nobody else can read or write.
create function app.platform_table(p_table text) returns void
language plpgsql set search_path = '' as $$
begin
  execute format('alter table public.%I enable row level security', p_table);
  execute format(
    'create policy operators on public.%I to authenticated
       using ((select public.is_platform_owner())) with check ((select public.is_platform_owner()))',
    p_table);
  execute format('revoke all on public.%I from anon, authenticated', p_table);
  execute format('grant select, insert, update, delete on public.%I to authenticated, service_role', p_table);
  execute format(
    'create trigger operators before insert or update or delete on public.%I
       for each statement execute function app.check_operator()',
    p_table);
end $$;

create function app.check_operator() returns trigger
language plpgsql set search_path = '' as $$
begin
  if current_user = 'authenticated' and not public.is_platform_owner() then
    raise exception 'not_authorized' using errcode = 'insufficient_privilege';
  end if;
  return null;
end $$;
