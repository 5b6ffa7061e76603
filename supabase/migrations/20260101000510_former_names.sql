-- Documents and payments know whom they concern by name, and keep the name of their day.

-- Suppliers and customers are known by name, however it is spaced and cased. It is read in place by each query, not called
-- for each row, and doesn't touch the single blanks, which takes half the time.
create function app.supplier_key(p_name text) returns text
language sql immutable
return lower(regexp_replace(trim(p_name), '\s\s+|[\t-\r]', ' ', 'g'));

-- What customers and suppliers used to be called. Their documents and payments stay theirs: whoever takes a former name has
-- only what is written from then on. No two spans of one name overlap.
create table app.former_names (
  tenant_id uuid not null,
  directory text not null check (directory in ('customers', 'suppliers')),
  party_id text not null,
  name text not null,
  changed_at timestamptz not null default now(),
  borne tstzrange not null, -- what bears the name since then is this party's; no end while nobody else takes it
  known_as text not null -- the party's name of today
);
select app.cover_columns('former_names');
create index on app.former_names (tenant_id, directory, name);

-- Everybody in the directories, and since when with that name.
create view app.parties as
select party.*, greatest(created_at, (
  select max(changed_at) from app.former_names as former
  where former.tenant_id = party.tenant_id and former.directory = party.directory and party_id = id)) as named_since
from (
  select 'customers' as directory, tenant_id, id, name, created_at from public.customers
  union all
  select 'suppliers', tenant_id, id, name, created_at from public.suppliers
) as party;

-- When the documents of a name were written, however that is spaced and cased.
create function app.documents_named(p_name text, p_directory text, p_tenant uuid) returns table (
  spelling text, written_at timestamptz
)
language plpgsql stable set search_path = '' as $$
begin
  if p_directory = 'customers' then
    return query
      select customer_name, created_at from public.invoices
      where tenant_id = p_tenant and app.supplier_key(customer_name) = app.supplier_key(p_name);
  else
    return query
      select supplier_name, created_at from public.purchases
      where tenant_id = p_tenant and app.supplier_key(supplier_name) = app.supplier_key(p_name)
      union all
      select supplier_name, named_at from app.supplier_credits
      where tenant_id = p_tenant and app.supplier_key(supplier_name) = app.supplier_key(p_name);
  end if;
end $$;

create function app.keep_former_name() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  names constant bigint := hashtextextended(concat_ws(' ', new.tenant_id, 'names', tg_table_name), 0);
  named_since timestamptz;
begin
  -- Who gives up a name and who takes it at the same moment come one after the other. Newcomers don't wait for others.
  if tg_op = 'INSERT' then
    perform pg_advisory_xact_lock_shared(names);
  else
    perform pg_advisory_xact_lock(names);
  end if;
  update app.former_names set borne = borne * tstzrange(null, now())
  where tenant_id = new.tenant_id and directory = tg_table_name and name = new.name and upper_inf(borne);
  if tg_op = 'INSERT' then
    return null;
  end if;

  named_since := (
    select party.named_since from app.parties as party
    where tenant_id = new.tenant_id and directory = tg_table_name and id = new.id);
  update app.former_names set known_as = new.name
  where tenant_id = new.tenant_id and directory = tg_table_name and party_id = new.id;
  insert into app.former_names (tenant_id, directory, party_id, name, borne, known_as)
  select new.tenant_id, tg_table_name, new.id, spelling, case
      -- Of those who had the name together, the first one has what was written before the others came.
      when taken <= named_since or another_has_it then 'empty'
      -- Who had it before without being in the directory has it again.
      else tstzrange(free, null) * tstzrange(null, taken) * tstzrange(null, case when stranger_since < free then now() end)
    end, new.name
  from (
    select spelling, min(written_at) filter (where not exists (
      select from app.former_names
      where tenant_id = new.tenant_id and directory = tg_table_name and name = spelling and written_at <@ borne
    )) as stranger_since
    from (
      select old.name as spelling, null as written_at
      union all -- statements find those as well
      select * from app.documents_named(old.name, tg_table_name, new.tenant_id)
    ) as documents
    group by spelling
  ) as spellings
  cross join lateral (
    select min(party.named_since) as taken
    from app.parties as party where tenant_id = new.tenant_id and directory = tg_table_name and name = spelling
  ) as others
  cross join lateral (
    select
      greatest(
        max(upper(borne)) filter (where name = spelling),
        max(changed_at) filter (where party_id = new.id and app.supplier_key(name) <> app.supplier_key(old.name))) as free,
      coalesce(bool_or(name = spelling and upper_inf(borne)), false) as another_has_it
    from app.former_names where tenant_id = new.tenant_id and directory = tg_table_name
  ) as before;
  return null;
end $$;
create trigger new_name after insert on public.customers for each row execute function app.keep_former_name();
create trigger former_name after update of name on public.customers
  for each row when (old.name <> new.name) execute function app.keep_former_name();
create trigger new_name after insert on public.suppliers for each row execute function app.keep_former_name();
create trigger former_name after update of name on public.suppliers
  for each row when (old.name <> new.name) execute function app.keep_former_name();

-- The former names of the caller's customers, and of its suppliers.
create view app.renamed_customers as
select party_id as customer_id, name as written, borne, known_as
from app.former_names where tenant_id = (select app.tenant_id()) and directory = 'customers' and not isempty(borne);
create view app.renamed_suppliers as
select name as written, borne, known_as
from app.former_names where tenant_id = (select app.tenant_id()) and directory = 'suppliers' and not isempty(borne);
grant select on app.renamed_customers, app.renamed_suppliers to authenticated, service_role;

-- Whom a name that is written now means.
create function app.known_as(p_name text, p_directory text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((
    select known_as from app.former_names
    where tenant_id = app.tenant_id() and directory = p_directory and name = p_name and upper_inf(borne)), p_name);
end $$;

-- By which names, and when, documents were written that belong to the customers of a name today.
create function app.names_of(p_customer text) returns table (written text, borne tstzmultirange)
language sql stable
begin atomic
  select p_customer, tstzmultirange(tstzrange(null, null)) - coalesce(range_agg(borne), '{}')
  from app.renamed_customers where written = p_customer
  union all
  select written, tstzmultirange(borne) from app.renamed_customers where known_as = p_customer;
end;
