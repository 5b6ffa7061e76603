-- Who customers, suppliers and employees are, whatever they are called. Documents and money keep the id of whom they
-- concern; a name leads to an id by the one rule below. Pages know the same rule (names.ts).

-- A name as it is stored: one blank between words, of whichever kind it was, and nothing that nobody sees.
create function app.tidy_name(p_name text) returns text
language sql immutable
return trim(regexp_replace(
  regexp_replace(p_name, '[\u00ad\u061c\u180e\u200b-\u200f\u202a-\u202e\u2060-\u206f\ufeff]', '', 'g'),
  '[ \t-\r\u00a0\u1680\u2000-\u200a\u2028\u2029\u202f\u205f\u3000]+', ' ', 'g'));

-- A name as it is compared: letters that people write one for the other count as the same, whatever their case, and marks
-- don't count.
create function app.name_key(p_name text) returns text
language sql immutable
return lower(translate(
  app.tidy_name(regexp_replace(p_name, '[\u0621\u0640\u064b-\u065f\u0670]', '', 'g')),
  'أإآٱةىئؤ٠١٢٣٤٥٦٧٨٩۰۱۲۳۴۵۶۷۸۹', 'ااااهييو01234567890123456789'));

-- Whose account a document or money is in: that of an id, or of a name that no register knows. By this accounts are summed,
-- joined and found.
create function app.account_of(p_id text, p_name text) returns text
language sql immutable
return coalesce(p_id, ' ' || app.name_key(p_name));

-- Names that customers and suppliers gave up. They lead to whoever had them last, until somebody else takes them.
create table app.given_up_names (
  tenant_id uuid not null,
  kind text not null check (kind in ('customer', 'supplier')),
  party_id text not null,
  name text not null,
  left_at timestamptz not null default now(),
  gone boolean not null default false -- left the register under this name
);
select app.cover_columns('given_up_names');
create index on app.given_up_names (tenant_id, kind, app.name_key(name));
create index on app.given_up_names (party_id);

create view app.partners as
select 'customer' as kind, tenant_id, id, name, company_name, code, phone, created_at from public.customers
union all
select 'supplier', tenant_id, id, name, null, code, phone, created_at from public.suppliers;

create index on public.customers (tenant_id, app.name_key(name));
create index on public.customers (tenant_id, app.name_key(company_name));
create index on public.customers (tenant_id, code);
create index on public.suppliers (tenant_id, app.name_key(name));
create index on public.suppliers (tenant_id, code);

-- Whom a document means: by the id, else by the code, else the oldest who has the name, or had it last, or whose company
-- has it. Gives the name as the register spells it, and no id for whoever isn't in it.
create function app.find_party(
  p_tenant uuid, p_kind text, inout p_id text, inout p_name text, p_code text default null
) language plpgsql stable security definer set search_path = ''
-- Nothing is found by an id that is missing, so plans for that cost nothing, and Postgres would make one every time.
set plan_cache_mode = force_generic_plan as $$
declare
  key constant text := app.name_key(p_name);
  met record;
  by_id boolean;
begin
  if p_kind = 'employee' then
    select id, name into met from app.employees where id = p_id and tenant_id = p_tenant;
    if met is null and key <> '' then
      select id, name into met from app.employees
      where tenant_id = p_tenant and (app.name_key(name) = key or app.name_key(full_name) = key)
      order by name <> p_name, created_at, id limit 1;
    end if;
    p_id := met.id;
    p_name := coalesce(met.name, app.tidy_name(p_name));
    return;
  elsif (p_kind in ('customer', 'supplier')) is not true then
    p_name := app.tidy_name(p_name);
    return;
  end if;

  select * into met from app.partners where id = p_id and tenant_id = p_tenant and kind = p_kind;
  if met is null and exists (select from app.given_up_names where party_id = p_id and tenant_id = p_tenant) then
    return; -- who left the register still has what was theirs
  end if;
  by_id := met.id is not null;
  if met is null and trim(p_code) <> '' then
    select * into met from app.partners
    where tenant_id = p_tenant and kind = p_kind and code = p_code
    order by app.name_key(name) is distinct from key, created_at, id limit 1;
  end if;
  if met is null then
    select * into met from app.partners
    where tenant_id = p_tenant and kind = p_kind and app.name_key(name) = key
    order by name <> p_name, created_at, id limit 1;
  end if;
  if met is null then
    select party_id into p_id from app.given_up_names
    where tenant_id = p_tenant and kind = p_kind and app.name_key(name) = key order by left_at desc limit 1;
    select * into met from app.partners where id = p_id and tenant_id = p_tenant and kind = p_kind;
  end if;
  if met is null and p_id is null and key <> '' then
    select * into met from app.partners
    where tenant_id = p_tenant and kind = p_kind and app.name_key(company_name) = key
    order by company_name <> p_name, created_at, id limit 1;
  end if;
  p_id := coalesce(met.id, p_id);
  p_name := case
    when met.id is null then app.tidy_name(p_name)
    when key = app.name_key(met.company_name) and key <> app.name_key(met.name) then met.company_name
    when by_id and key <> app.name_key(met.name) and exists (
      select from app.given_up_names where party_id = met.id and tenant_id = p_tenant and app.name_key(name) = key)
    then app.tidy_name(p_name) -- copied from an earlier document
    else met.name
  end;
end $$;

-- The account that a page asks for: by an id, or by a name where it knows no more.
create function app.account_asked(p_kind text, p_party text) returns text
language sql stable set search_path = '' as $$
  select app.account_of(p_id, p_name) from app.find_party(app.tenant_id(), p_kind, p_party, p_party)
$$;

-- What somebody is called today, whom an earlier document names.
create function app.name_today(p_kind text, p_id text, p_name text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((
    select name from app.partners where id = p_id and kind = p_kind and tenant_id = app.tenant_id()), p_name);
end $$;

-- Documents ------------------------------------------------------------------------------------------------------------

-- While a document names somebody whom no register has, nobody of that name comes in, and the other way round: one of both
-- would miss the other. Few numbers stand for all names, since a transaction can hold only so many.
create function app.name_lock(p_tenant uuid, p_kind text, p_name text) returns bigint
language sql immutable
return hashtextextended(p_tenant::text || coalesce(p_kind, '') || (hashtext(app.name_key(p_name)) & 255)::text, 0);

-- Has the rows of a table keep the id of whom they concern, whatever page or procedure writes them. A row that names only
-- an id gets the name, one that names only somebody gets the id. By custom the columns are called after the kind.
create function app.concerns(
  p_table text, p_kind text, id_column text default null, name_column text default null, code_column text default null
) returns void
language plpgsql set search_path = '' as $$
declare
  stored constant regclass := coalesce(to_regclass('app.' || p_table), to_regclass('public.' || p_table));
  varies constant boolean := exists (
    select from pg_attribute where attrelid = stored and attname = p_kind); -- such a table names parties of several kinds
  called constant text := case when varies then 'party' else p_kind end;
  id constant text := coalesce(id_column, called || '_id');
  name constant text := coalesce(name_column, called || '_name');
begin
  insert into app.party_columns values (p_table, p_kind, id, name, code_column);
  execute format('create index on %s (tenant_id, app.account_of(%I, %I))', stored, id, name);
  execute format(
    $sql$
      create function app.%1$I() returns trigger
      language plpgsql security definer set search_path = '' as $body$
      begin
        if tg_op = 'UPDATE' and new.%2$I = old.%2$I and app.name_key(new.%3$I) <> app.name_key(old.%3$I) then
          new.%2$I := null; -- it means somebody else now
        end if;
        if tg_op = 'INSERT' and new.%2$I is null and new.id::text like '%%/%%' then
          -- What takes back a document, or goes with it, concerns the same, whoever has the name by now.
          select %2$I into new.%2$I from %6$s where id = app.paid_document(new.id) and tenant_id = new.tenant_id%7$s;
        end if;
        if new.%2$I is null then
          perform pg_advisory_xact_lock_shared(app.name_lock(new.tenant_id, %4$s, new.%3$I));
        end if;
        select * into new.%2$I, new.%3$I from app.find_party(new.tenant_id, %4$s, new.%2$I, new.%3$I, %5$s);
        return new;
      end $body$
    $sql$,
    concat_ws('_', 'know', p_table, id), id, name,
    case when varies then format('new.%I', p_kind) else quote_literal(p_kind) end,
    case when code_column is null then 'null' else format('new.%I', code_column) end,
    stored, case when varies then format(' and %1$I = new.%1$I', p_kind) end);
  -- First of all triggers, so that the others find the id.
  execute format(
    'create trigger %1$I before insert on %3$s for each row
       when (new.%4$I is not null or new.%5$I <> '''') execute function app.%2$I()',
    'account_' || id, concat_ws('_', 'know', p_table, id), stored, id, name);
  -- What the registers do to documents says all by itself.
  execute format(
    'create trigger %1$I before update of %4$I, %5$I on %3$s for each row
       when (pg_trigger_depth() = 0 and (new.%4$I, new.%5$I) is distinct from (old.%4$I, old.%5$I))
       execute function app.%2$I()',
    'account_' || id || '_changed', concat_ws('_', 'know', p_table, id), stored, id, name);
end $$;

-- Gives whoever came into a register, or took another name there, the documents and the money that named somebody of that
-- name whom no register had, or who had left it.
create function app.take_documents(p_kind text, p_ids text[]) returns void
language plpgsql set search_path = '' as $$
declare
  place app.party_columns;
  logs constant text := current_setting('app.samples', true);
begin
  perform set_config('app.samples', 'on', true); -- nobody changed those documents
  perform pg_advisory_xact_lock(number)
  from (
    select distinct app.name_lock(tenant_id, kind, written) as number
    from app.partners cross join unnest(array[name, company_name]) as written
    where id = any (p_ids) and kind = p_kind and written <> '' order by 1
  ) as locks;
  for place in select * from app.party_columns where party_kind in (p_kind, 'party_kind', 'party_type') loop
    execute format(
      $sql$
        update %s as document set %I = taken.id
        from (
          select distinct on (tenant_id, account) tenant_id, account, party.id
          from app.partners as party
          cross join lateral (
            select ' ' || app.name_key(written) from unnest(array[name, company_name]) as written where written <> ''
            union all
            select party_id from app.given_up_names as former
            where gone and former.tenant_id = party.tenant_id and former.kind = $1
              and app.name_key(former.name) = app.name_key(party.name)
          ) as known (account)
          where id = any ($2) and kind = $1
          order by tenant_id, account, created_at, id
        ) as taken
        where document.tenant_id = taken.tenant_id and app.account_of(document.%2$I, document.%I) = taken.account %s
      $sql$,
      coalesce(to_regclass('app.' || place.table_name), to_regclass('public.' || place.table_name)),
      place.id_column, place.name_column,
      case when place.party_kind <> p_kind then format('and document.%I = $1', place.party_kind) end)
    using p_kind, p_ids;
  end loop;
  perform set_config('app.samples', coalesce(logs, ''), true);

  -- Whoever came back isn't known by the former id any more, which a page can still hold.
  update app.given_up_names as former set party_id = heir.id, gone = false
  from (
    select distinct on (party_id) party_id, party.tenant_id, party.id
    from app.partners as party join app.given_up_names as departed
      on gone and departed.tenant_id = party.tenant_id and departed.kind = party.kind
        and app.name_key(departed.name) = app.name_key(party.name)
    where party.id = any (p_ids) and party.kind = p_kind
    order by party_id, party.created_at, party.id
  ) as heir
  where former.party_id = heir.party_id and former.tenant_id = heir.tenant_id;
end $$;

create function app.register_parties() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.take_documents(tg_argv[0], array(select id from arrived));
  return null;
end $$;

create function app.rename_party() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  party constant text := tg_argv[0];
  before constant text := app.name_key(old.name);
  after constant text := app.name_key(new.name);
  had_before boolean; -- what it is called now
  had_twice boolean; -- what it gives up
  since timestamptz; -- when it took that
  place app.party_columns;
begin
  if before <> after then
    select bool_or(app.name_key(name) = after), bool_or(app.name_key(name) = before), max(left_at)
    into had_before, had_twice, since
    from app.given_up_names where party_id = new.id and tenant_id = new.tenant_id;
    if had_before and not had_twice then
      -- Another name given by mistake can be that of somebody who is in no register, and gets back what was theirs.
      for place in select * from app.party_columns where party_kind in (party, 'party_kind', 'party_type') loop
        execute format(
          'update %s set %I = null
           where tenant_id = $1 and app.account_of(%2$I, %3$I) = $2 and app.name_key(%3$I) = $3 and created_at < $4 %s',
          coalesce(to_regclass('app.' || place.table_name), to_regclass('public.' || place.table_name)),
          place.id_column, place.name_column,
          case when place.party_kind <> party then format('and %I = $5', place.party_kind) end)
        using new.tenant_id, new.id, before, since, party;
      end loop;
    else
      insert into app.given_up_names (tenant_id, kind, party_id, name) values (new.tenant_id, party, new.id, old.name);
    end if;
    delete from app.given_up_names
    where party_id = new.id and tenant_id = new.tenant_id and app.name_key(name) = after;
  end if;
  perform app.take_documents(party, array[new.id]);
  return null;
end $$;

-- Whoever comes back is known again by the name under which they left. Samples don't come back.
create function app.leave_register() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.id like 'demo-%' then
    delete from app.given_up_names where party_id = old.id and tenant_id = old.tenant_id;
  else
    insert into app.given_up_names (tenant_id, kind, party_id, name, gone)
    values (old.tenant_id, tg_argv[0], old.id, old.name, true);
  end if;
  return null;
end $$;

select app.concerns('crm_deals', 'customer');

create function app.keep_tidy_name() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.name := app.tidy_name(new.name);
  return new;
end $$;

create trigger tidy_name before insert or update of name on public.customers
  for each row execute function app.keep_tidy_name();
create trigger tidy_name before insert or update of name on public.suppliers
  for each row execute function app.keep_tidy_name();
create trigger come after insert on public.customers referencing new table as arrived
  for each statement execute function app.register_parties('customer');
create trigger come after insert on public.suppliers referencing new table as arrived
  for each statement execute function app.register_parties('supplier');
create trigger renamed after update of name, company_name on public.customers for each row
  when ((old.name, old.company_name) is distinct from (new.name, new.company_name))
  execute function app.rename_party('customer');
create trigger renamed after update of name on public.suppliers for each row
  when (old.name <> new.name) execute function app.rename_party('supplier');
create trigger leave after delete on public.customers for each row execute function app.leave_register('customer');
create trigger leave after delete on public.suppliers for each row execute function app.leave_register('supplier');

-- Warehouses -----------------------------------------------------------------------------------------------------------
-- Items say by its name in which warehouse they lie, so that no two have the same.

create unique index warehouse_name_taken on public.warehouses (tenant_id, app.name_key(name));
create trigger tidy_name before insert or update of name on public.warehouses
  for each row execute function app.keep_tidy_name();

create function app.name_warehouse() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.warehouse := coalesce((
    select name from public.warehouses
    where tenant_id = new.tenant_id and app.name_key(name) = app.name_key(new.warehouse)), app.tidy_name(new.warehouse));
  return new;
end $$;
create trigger name_warehouse before insert or update of warehouse on public.inventory
  for each row when (new.warehouse <> '') execute function app.name_warehouse();
