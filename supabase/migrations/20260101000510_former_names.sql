-- Documents and payments know whom they concern by name, and keep the name of their day.

create function app.supplier_key(p_name text) returns text
language sql immutable
return app.name_key(p_name);

-- What customers and suppliers used to be called. Their documents and payments stay theirs: whoever takes a former name has
-- only what is written from then on. No moment of a name is that of two.
create table app.former_names (
  tenant_id uuid not null,
  directory text not null check (directory in ('customers', 'suppliers')),
  party_id text not null,
  name text not null,
  changed_at timestamptz not null default now(),
  borne tstzmultirange not null, -- what was written under the name then is this party's; without end until another takes it
  known_as text not null -- the party's name of today
);
select app.cover_columns('former_names');
create index on app.former_names (tenant_id, directory, name);
create index on app.former_names (tenant_id, directory, app.supplier_key(name));
create index on app.former_names (party_id);
create index on public.customers (tenant_id, app.supplier_key(name));
create index on public.suppliers (tenant_id, app.supplier_key(name));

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

-- A name as it is spelled on documents, which statements find however it is spaced and cased.
create function app.spellings(p_name text, p_directory text, p_tenant uuid) returns setof text
language plpgsql stable set search_path = '' as $$
begin
  if p_directory = 'customers' then
    return query
      select p_name
      union
      select customer_name from public.invoices
      where tenant_id = p_tenant and app.supplier_key(customer_name) = app.supplier_key(p_name)
      union
      select payer from app.collections
      where tenant_id = p_tenant and app.supplier_key(payer) = app.supplier_key(p_name);
  else
    return query
      select p_name
      union
      select supplier_name from app.supplier_bills
      where tenant_id = p_tenant and app.supplier_key(supplier_name) = app.supplier_key(p_name)
      union
      select supplier_name from app.supplier_credits
      where tenant_id = p_tenant and app.supplier_key(supplier_name) = app.supplier_key(p_name);
  end if;
end $$;

create function app.keep_former_name() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := tg_table_name; -- the collation of a name would keep indexes from being used
  names constant bigint := hashtextextended(concat_ws(' ', new.tenant_id, 'names', kind), 0);
  since timestamptz; -- when the party took the name that it gives up
  shared_since timestamptz; -- when another took it who has it still
  undone boolean; -- whether the party goes back to an earlier name
  borne tstzrange;
begin
  -- Who gives up a name and who takes it at the same moment come one after the other. Newcomers don't wait for others.
  if tg_op = 'INSERT' then
    perform pg_advisory_xact_lock_shared(names);
  else
    perform pg_advisory_xact_lock(names);
  end if;

  -- What is written under the new name from now on isn't that of those who bore it before.
  update app.former_names as former set borne = former.borne * tstzmultirange(tstzrange(null, now()))
  where tenant_id = new.tenant_id and directory = kind and app.supplier_key(name) = app.supplier_key(new.name)
    and party_id <> new.id and upper_inf(former.borne);
  if tg_op = 'INSERT' then
    -- What was written before in another spelling is this party's, too.
    insert into app.former_names (tenant_id, directory, party_id, name, borne, known_as)
    select new.tenant_id, kind, new.id, spelling, '{(,)}'::tstzmultirange - coalesce((
        select range_agg(former.borne) from app.former_names as former
        where tenant_id = new.tenant_id and directory = kind and name = spelling), '{}'), new.name
    from app.spellings(new.name, kind, new.tenant_id) as spelling
    where spelling <> new.name and not exists (
      select from app.parties
      where tenant_id = new.tenant_id and directory = kind and app.supplier_key(name) = app.supplier_key(new.name)
        and id <> new.id);
    return null;
  end if;

  select named_since into since
  from app.parties where tenant_id = new.tenant_id and directory = kind and id = new.id;
  select min(named_since) into shared_since
  from app.parties
  where tenant_id = new.tenant_id and directory = kind and app.supplier_key(name) = app.supplier_key(old.name)
    and id <> new.id;
  select bool_or(name = new.name) and not bool_or(name = old.name) into undone
  from app.former_names where tenant_id = new.tenant_id and directory = kind and party_id = new.id;

  -- All that was ever written under the old name is this party's, and what will be, but for what others have of it.
  borne := case
    -- Of those who had the name together, the first one has what was written before the others came.
    when shared_since <= since then 'empty'
    -- Another name given by mistake can be that of somebody who is in no directory, and has it again.
    when undone then tstzrange(since, least(shared_since, now()))
    else tstzrange(null, shared_since)
  end;
  update app.former_names set known_as = new.name
  where tenant_id = new.tenant_id and directory = kind and party_id = new.id;
  insert into app.former_names (tenant_id, directory, party_id, name, borne, known_as)
  select new.tenant_id, kind, new.id, spelling, tstzmultirange(borne) - coalesce((
      select range_agg(former.borne) from app.former_names as former
      where tenant_id = new.tenant_id and directory = kind and name = spelling), '{}'), new.name
  from app.spellings(old.name, kind, new.tenant_id) as spelling;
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
select name as written, borne, known_as
from app.former_names where tenant_id = (select app.tenant_id()) and directory = 'customers';
create view app.renamed_suppliers as
select name as written, borne, known_as
from app.former_names where tenant_id = (select app.tenant_id()) and directory = 'suppliers';
grant select on app.renamed_customers, app.renamed_suppliers to authenticated, service_role;

-- How the documents of somebody whom no directory knows spell the name: all as the first one.
create function app.first_spelling(p_name text, p_directory text) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  key constant text := nullif(app.supplier_key(p_name), '');
begin
  if p_directory = 'customers' then
    return coalesce((
      select customer_name from public.invoices where tenant_id = company and app.supplier_key(customer_name) = key limit 1
    ), (
      select payer from app.collections where tenant_id = company and app.supplier_key(payer) = key limit 1));
  elsif p_directory = 'suppliers' then
    return coalesce((
      select supplier_name from public.purchases where tenant_id = company and app.supplier_key(supplier_name) = key limit 1
    ), (
      select supplier_name from public.supplier_payments
      where tenant_id = company and app.supplier_key(supplier_name) = key limit 1));
  end if;
  return null;
end $$;

-- A name as the directory spells it today, or spelled it once, however it is spaced and cased. A name that is nobody's own
-- can be that of a customer's company.
create function app.as_registered(p_name text, p_directory text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((
    select name from app.parties
    where tenant_id = app.tenant_id() and directory = p_directory and app.supplier_key(name) = app.supplier_key(p_name)
    order by name <> p_name, created_at, id limit 1
  ), (
    select name from app.former_names
    where tenant_id = app.tenant_id() and directory = p_directory and app.supplier_key(name) = app.supplier_key(p_name)
      and upper_inf(borne)
    order by name <> p_name, changed_at desc, name limit 1
  ), (
    select company_name from public.customers
    where p_directory = 'customers' and tenant_id = app.tenant_id()
      and app.supplier_key(company_name) = app.supplier_key(p_name) and trim(p_name) <> ''
    order by company_name <> p_name, created_at, id limit 1
  ), app.first_spelling(p_name, p_directory), p_name);
end $$;

-- Whom a name that is written now means.
create function app.known_as(p_name text, p_directory text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((
    select known_as from app.former_names
    where tenant_id = app.tenant_id() and directory = p_directory and upper_inf(borne)
      and name = app.as_registered(p_name, p_directory)
  ), app.as_registered(p_name, p_directory));
end $$;

-- By which names, and when, documents were written that belong to the customers of a name today.
create function app.names_of(p_customer text) returns table (written text, borne tstzmultirange)
language sql stable
begin atomic
  select p_customer, '{(,)}'::tstzmultirange - coalesce(range_agg(borne), '{}')
  from app.renamed_customers where written = p_customer
  union all
  select written, borne from app.renamed_customers where known_as = p_customer;
end;
