-- What all tables of the companies have in common.

-- Makes a table that holds the rows of all companies, each visible to its own company alone.
--   writers  the views and approvals whose screens write it, as app.may takes them. '{procedures}': no client does.
--            'person' among them: all members write the rows about themselves.
--   readers  the same for rows that are personal or secret. Without them the whole company reads.
--   person   the column with the employee whom a row is about. Nobody else reads it but the readers.
--   edits    the only columns that the writers change; procedures write the rest, and make and delete the rows.
create function app.tenant_table(
  p_table text, writers text[], readers text[] default '{}', person text default null, edits text[] default '{}'
) returns void
language plpgsql set search_path = '' as $$
declare
  rights constant text[] := array_remove(writers, 'person');
  visible text := 'tenant_id = (select app.tenant_id())';
begin
  if person is not null then
    visible := visible || format(
      ' and ((select app.may(variadic %L)) or %I = (select app.employee_id()))', readers, person);
    execute format('create index on public.%I (tenant_id, %I)', p_table, person);
  elsif readers <> '{}' then
    visible := visible || format(' and (select app.may(variadic %L))', readers);
  end if;
  execute format('alter table public.%I enable row level security', p_table);
  execute format(
    'create policy own_company on public.%I to authenticated using (%s) with check (%2$s)', p_table, visible);
  execute format('revoke all on public.%I from anon, authenticated', p_table);
  execute format('grant select on public.%I to authenticated', p_table);
  execute format('grant select, insert, update, delete on public.%I to service_role', p_table);

  if writers <> '{procedures}' then
    execute format('grant %s on public.%I to authenticated', case edits
      when '{}' then 'insert, update, delete'
      else format('update (%s)', (select string_agg(quote_ident(name), ', ') from unnest(edits) as name)) end, p_table);
    -- A policy alone would turn a refused write into an update of no rows.
    execute format(
      'create trigger writers before insert or update or delete on public.%I for each %s
         when (current_user = ''authenticated'') execute function app.%I(%L, %L)',
      p_table, case when 'person' = any (writers) then 'row' else 'statement' end,
      case when 'person' = any (writers) then 'check_person' else 'check_writer' end, rights, coalesce(person, ''));
  end if;

  execute format('create index on public.%I (tenant_id, created_at desc, id)', p_table);
  execute format(
    'create trigger samples before insert or update of id on public.%I
       for each row when (new.id::text like ''demo-%%'') execute function app.check_sample()',
    p_table);
  perform app.cover_columns(p_table);
end $$;

-- Whether the caller may act for a branch.
create function app.in_branch_scope(p_branch text) returns boolean
language plpgsql stable set search_path = '' as $$
declare
  scope constant text[] := app.branch_scope();
begin
  return coalesce(p_branch = any (scope), scope is null);
end $$;

-- Refuses a caller who holds none of these rights. Procedures that run with more rights than the caller begin with it, and
-- name the company in each of their queries, because no policy guards them.
create function app.demand(variadic p_rights text[]) returns void
language plpgsql stable set search_path = '' as $$
begin
  if not app.may(variadic p_rights) then
    perform app.refuse();
  end if;
end $$;

create function app.refuse() returns void
language plpgsql stable set search_path = '' as $$
begin
  raise exception 'not_allowed: هذا الإجراء خارج صلاحياتك' using errcode = 'insufficient_privilege';
end $$;

create function app.check_writer() returns trigger
language plpgsql set search_path = '' as $$
begin
  perform app.demand(variadic tg_argv[0]::text[]);
  return null;
end $$;

-- Whose login it is: the employee's id, or the login's own where it has none. Null on the company's own login, which
-- several people can share.
create function app.employee_id() returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return (select coalesce(nullif(staff_id, ''), user_id::text) from public.staff_logins where user_id = auth.uid());
end $$;

-- The departments whose requests the caller approves.
create function app.approved_departments() returns text[]
language plpgsql stable set search_path = '' as $$
begin
  return array(select name from unnest('{hr,warehouse,finance}'::text[]) as name where app.may('approve:' || name));
end $$;

-- Lets people write the rows about themselves. Nobody makes one in another's name, unless a right says so; administrators
-- change and delete what is there.
create function app.check_person() returns trigger
language plpgsql set search_path = '' as $$
declare
  me constant text := app.employee_id();
  rights constant text[] := tg_argv[0];
  person constant text := tg_argv[1];
begin
  if me is null
    or (tg_op = 'INSERT' or to_jsonb(old) ->> person = me) and (tg_op = 'DELETE' or to_jsonb(new) ->> person = me)
    or (tg_op <> 'INSERT' or rights <> '{}') and app.may(variadic rights)
  then
    return coalesce(new, old);
  end if;
  perform app.refuse();
end $$;

-- Keeps a column for those who decide on it: a limit, or the statuses that an approval gives. What only procedures give
-- ('{procedures}') is final for clients: they neither change such a row nor delete it.
create function app.decision(p_table text, p_column text, by text[], becomes text[] default '{}') returns void
language plpgsql set search_path = '' as $$
begin
  execute format(
    'create trigger %I before insert or update or delete on public.%I for each row
       when (current_user = ''authenticated'') execute function app.check_decision(%L, %L, %L)',
    concat_ws('_', 'decision', p_column, becomes[1]), p_table, p_column, becomes, by);
end $$;

create function app.check_decision() returns trigger
language plpgsql set search_path = '' as $$
declare
  before constant text := to_jsonb(old) ->> tg_argv[0];
  after constant text := to_jsonb(new) ->> tg_argv[0];
  decided constant text[] := tg_argv[1];
  final constant boolean := tg_argv[2] = '{procedures}';
begin
  if final and (before = any (decided) or after = any (decided)) then
    perform app.refuse();
  elsif tg_op <> 'DELETE' and after is distinct from before and (decided = '{}' or after = any (decided)) then
    perform app.demand(variadic tg_argv[2]::text[]);
  end if;
  return coalesce(new, old);
end $$;

-- The rows of the sample company are known by their ids. Deleting them takes issued documents along, which nobody can
-- delete otherwise, so that no document passes for a sample: only demo_seed makes them, which marks the company meanwhile.
-- The money of a sample that somebody pays bears its id too, and what a sample makes (app.hand_on); both go with it. So does
-- what the server books beside a document, under its id and "/": no page can choose such an id for one.
create function app.check_sample() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := tg_table_name;
begin
  if new.id is distinct from old.id
    and to_jsonb(new) ->> 'document_id' is distinct from app.paid_document(new.id::text)
    and current_setting('app.handed_on', true) is distinct from app.paid_document(new.id::text)
    and not (new.id::text like '%/%' and exists (select from app.documents where name = kind))
    and not exists (select from public.companies where id = new.tenant_id and sample_data = 'loading')
  then
    perform app.refuse();
  end if;
  return new;
end $$;

-- Columns ------------------------------------------------------------------------------------------------------------

-- Gives the columns of a table what their kind asks for: figures and dates are finite, branches the company's own, and
-- whoever writes signs, at the moment of writing. A migration that adds columns to an older table calls this again.
create function app.cover_columns(p_table text) returns void
language plpgsql set search_path = '' as $$
declare
  -- Where some columns are hidden, a view has taken the table's place.
  stored constant regclass := coalesce(to_regclass('app.' || p_table), to_regclass('public.' || p_table));
  figure record;
  branch text;
  kept record;
begin
  for figure in
    select attname as name, typcategory = 'D' as dated
    from pg_attribute join pg_type on pg_type.oid = atttypid
    where attrelid = stored and attnum > 0 and not attisdropped
      and typname in ('numeric', 'float4', 'float8', 'date', 'timestamp', 'timestamptz')
      and not exists (
        select from pg_constraint where conrelid = stored and conname = attname || '_finite')
  loop
    -- Larger numbers lose their last digits in a page, and at last it reads them as infinite.
    execute format(
      'alter table %s add constraint %I check (%s)', stored, figure.name || '_finite',
      format(case when figure.dated then 'isfinite(%I)' else 'abs(%I) < 1e15' end, figure.name));
  end loop;

  for branch in
    select attname from pg_attribute
    where attrelid = stored and attname in ('branch_id', 'from_branch_id', 'to_branch_id')
  loop
    execute format(
      'create or replace trigger %I before insert or update of %I on %s
         for each row execute function app.check_branch(%L)',
      'own_' || branch, branch, stored, branch);
  end loop;

  select
    string_agg(quote_ident(attname), ', ') filter (where atttypid = 'text'::regtype) as signatures,
    string_agg(quote_literal(attname), ', ') filter (where atttypid = 'text'::regtype) as signed,
    string_agg(quote_literal(attname), ', ') filter (where atttypid = 'timestamptz'::regtype) as moments
  into kept
  from pg_attribute
  where attrelid = stored and attnum > 0 and not attisdropped and (
    atttypid = 'text'::regtype and (attname ~ '_by$' or attname = 'author')
      and attname <> 'sent_by' and p_table <> 'ecom_price_requests' -- these are ids
    or atttypid = 'timestamptz'::regtype and attname ~ '_at$'
      and attname not in ('created_at', 'starts_at', 'due_at', 'expires_at')); -- what is planned is what people say
  if kept.signatures is not null then
    execute format(
      'create or replace trigger signed before insert or update of %s on %s
         for each row execute function app.sign_record(%s)', kept.signatures, stored, kept.signed);
  end if;
  if 2 = (select count(*) from pg_attribute where attrelid = stored and attname in ('id', 'created_at')) then
    execute format(
      'create or replace trigger stamped before insert or update on %s
         for each row when (current_user = ''authenticated'') execute function app.stamp_record(%s)',
      stored, kept.moments);
  end if;

  if exists (select from app.hidden_columns where table_name = p_table) then
    perform app.show(p_table);
  end if;
  perform app.audit(p_table);
end $$;

-- Has the changes of a table logged, from the migration on that brings the audit log. Replaced in …_audit_log.sql.
create function app.audit(p_table text) returns void
language plpgsql set search_path = '' as $$
begin
end $$;

-- Signs what somebody does, also through a procedure: with the name of whoever signed in, whatever the page says.
create function app.sign_record() returns trigger
language plpgsql set search_path = '' as $$
declare
  before constant jsonb := to_jsonb(old);
  written constant jsonb := to_jsonb(new);
  signatures jsonb;
begin
  select jsonb_object_agg(name, case
    when name = 'created_by' and tg_op = 'UPDATE' then before ->> name
    else nullif(app.signer(written ->> name), '')
  end)
  into signatures
  from unnest(tg_argv) as name
  where name = 'created_by' or written ->> name is distinct from before ->> name and written ->> name <> '';
  return jsonb_populate_record(new, coalesce(signatures, '{}'));
end $$;

-- What no page chooses: the id of a row that is stored, when it was made, and the moment at which something happened to it.
create function app.stamp_record() returns trigger
language plpgsql set search_path = '' as $$
declare
  written jsonb;
  before jsonb;
begin
  if tg_op = 'INSERT' then
    new.created_at := now();
  elsif new.id <> old.id then
    perform app.refuse();
  else
    new.created_at := old.created_at;
  end if;
  if tg_nargs > 0 then
    written := to_jsonb(new);
    before := to_jsonb(old);
    new := jsonb_populate_record(new, (
      select coalesce(jsonb_object_agg(name, now()), '{}') from unnest(tg_argv) as name
      where written ->> name <> coalesce(before ->> name, '')));
  end if;
  return new;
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

-- Columns that only some of a table's readers see: who holds one of the rights, and the employee whom the row is about.
create table app.hidden_columns (
  table_name text not null,
  column_name text not null,
  seen_by text[] not null,
  person text, -- the column that names the employee
  in_branch text[] not null, -- rights that show what is in the caller's branches, by branch_id
  primary key (table_name, column_name)
);
grant select on app.hidden_columns to authenticated, service_role;

-- Pages read and write such a table through a view of its name, which leaves those columns empty for everybody else.
-- Call it last: policies and triggers belong to the table, which moves out of reach.
create function app.hide(
  p_table text, p_columns text[], seen_by text[], person text default null, in_branch text[] default '{}'
) returns void
language plpgsql set search_path = '' as $$
begin
  insert into app.hidden_columns select p_table, name, seen_by, person, in_branch from unnest(p_columns) as name;
  if to_regclass('app.' || p_table) is null then
    execute format('alter table public.%I set schema app', p_table);
  end if;
  perform app.show(p_table);
  perform app.audit(p_table);
end $$;

create function app.show(p_table text) returns void
language plpgsql set search_path = '' as $$
declare
  columns text;
begin
  select string_agg(case
    when seen_by is null then quote_ident(attname)
    else format('case when (select app.may(variadic %L)) %s %s then %I end as %4$I', seen_by,
      'or ' || quote_ident(person) || ' = (select app.employee_id())',
      case when in_branch <> '{}' then format(
        'or (select app.may(variadic %L)) and (select app.branch_scope()) is null
         or (select app.may(variadic %1$L)) and branch_id = any ((select app.branch_scope())::text[])', in_branch) end,
      attname)
  end, ', ' order by attnum)
  into columns
  from pg_attribute
  left join app.hidden_columns on table_name = p_table and column_name = attname
  where attrelid = to_regclass('app.' || p_table) and attnum > 0 and not attisdropped;

  execute format(
    'create or replace view public.%I with (security_invoker = true) as select %s from app.%1$I', p_table, columns);
  execute format('revoke all on public.%I from anon, authenticated', p_table);
  execute format('grant select, insert, update, delete on public.%I to authenticated, service_role', p_table);
  execute format(
    'create or replace trigger save_shown instead of insert or update or delete on public.%I
       for each row execute function app.save_shown()', p_table);
end $$;

-- Writes what a page changed. Columns that it can't see, it can't have changed.
create function app.save_shown() returns trigger
language plpgsql set search_path = '' as $$
declare
  kind constant text := tg_table_name;
  changes jsonb;
  columns text;
begin
  if tg_op = 'DELETE' then
    execute format('delete from app.%I where id = $1', kind) using old.id;
    return old;
  end if;

  -- A column left out of a new row arrives here as null, and takes its default.
  select coalesce(jsonb_object_agg(key, value), '{}') into changes
  from jsonb_each(to_jsonb(new))
  left join app.hidden_columns on table_name = kind and column_name = key
  where value is distinct from case when tg_op = 'INSERT' then 'null' else to_jsonb(old) -> key end
    and (seen_by is null or app.may(variadic seen_by || in_branch) or to_jsonb(new) ->> person = app.employee_id());
  if tg_op = 'UPDATE' and changes = '{}' then
    changes := jsonb_build_object('id', old.id); -- so that the table refuses whom it would refuse
  end if;

  select string_agg(quote_ident(key), ', ') into columns from jsonb_object_keys(changes) as key;
  if tg_op = 'INSERT' then
    execute format(
      'insert into app.%I (%s) select %2$s from jsonb_populate_record(null::app.%1$I, $1) returning id',
      kind, columns) into new.id using changes;
  else
    execute format(
      'update app.%I set (%s) = (select %2$s from jsonb_populate_record(null::app.%1$I, $1)) where id = $2',
      kind, columns) using changes, old.id;
  end if;
  execute format('select * from public.%I where id = $1', kind) into new using new.id;
  return new;
end $$;

-- Saves what a form changed of a record. `p_before` says what these fields held when the form began: where somebody else
-- stored another value since, nothing is saved, and `met` says what stands there now. Both are null when the record is gone.
create function public.save_changes(
  p_table text, p_id text, p_changes jsonb, p_before jsonb, p_without text[] default '{}'
) returns jsonb
language plpgsql set search_path = '' as $$
declare
  columns constant text := (select string_agg(quote_ident(key), ', ') from jsonb_object_keys(p_changes) as key);
  stored jsonb;
  saved jsonb;
  met jsonb;
begin
  execute format('select to_jsonb(stored) from public.%I as stored where id = %L for update', p_table, p_id) into stored;
  select jsonb_object_agg(key, stored -> key) into met
  from jsonb_each(p_before)
  where stored -> key <> value and stored -> key <> p_changes -> key;
  if stored is not null and met is null then
    execute format(
      'update public.%I as stored set (%s) = (select %2$s from jsonb_populate_record(null::public.%1$I, $1))
       where id = %3$L returning to_jsonb(stored) - $2', p_table, columns, p_id)
      into saved using p_changes, p_without;
  end if;
  return jsonb_build_object('saved', saved, 'met', met);
end $$;

-- The operators -------------------------------------------------------------------------------------------------------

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
  perform app.cover_columns(p_table);
  execute format(
    'create trigger operators before insert or update or delete on public.%I
       for each statement execute function app.check_operator()',
    p_table);
end $$;

-- Refuses a procedure to everybody but the operators.
create function app.demand_operator() returns void
language plpgsql stable set search_path = '' as $$
begin
  if not public.is_platform_owner() then
    raise exception 'not_authorized' using errcode = 'insufficient_privilege';
  end if;
end $$;

create function app.check_operator() returns trigger
language plpgsql set search_path = '' as $$
begin
  if current_user = 'authenticated' then
    perform app.demand_operator();
  end if;
  return null;
end $$;
