-- Documents and payments know whom they concern by name, and keep the name of their day.

-- Suppliers and customers are known by name, however it is spaced and cased. It is read in place by each query, not called
-- for each row, and doesn't touch the single blanks, which takes half the time.
create function app.supplier_key(p_name text) returns text
language sql immutable
return lower(regexp_replace(trim(p_name), '\s\s+|[\t-\r]', ' ', 'g'));

-- What customers used to be called. Their documents and payments stay theirs: whoever takes a former name has only what is
-- written from then on. No two spans of one name overlap.
create table app.former_names (
  tenant_id uuid not null,
  customer_id text not null,
  name text not null,
  changed_at timestamptz not null default now(),
  borne tstzrange not null, -- what bears the name since then is this customer's; no end while nobody else takes it
  known_as text not null -- the customer's name of today
);
select app.cover_columns('former_names');
create index on app.former_names (tenant_id, name);

-- Since when a customer has its name.
create function app.named_since(customer public.customers) returns timestamptz
language plpgsql stable set search_path = '' as $$
begin
  return greatest(customer.created_at, (
    select max(changed_at) from app.former_names where tenant_id = customer.tenant_id and customer_id = customer.id));
end $$;

create function app.keep_former_name() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  names constant bigint := hashtextextended(new.tenant_id || ' names customers', 0);
begin
  -- Who gives up a name and who takes it at the same moment come one after the other. New customers don't wait for others.
  if tg_op = 'INSERT' then
    perform pg_advisory_xact_lock_shared(names);
  else
    perform pg_advisory_xact_lock(names);
  end if;
  update app.former_names set borne = borne * tstzrange(null, now())
  where tenant_id = new.tenant_id and name = new.name and upper_inf(borne);
  if tg_op = 'INSERT' then
    return null;
  end if;

  update app.former_names set known_as = new.name where tenant_id = new.tenant_id and customer_id = new.id;
  insert into app.former_names (tenant_id, customer_id, name, borne, known_as)
  select new.tenant_id, new.id, spelling, case
      -- Of those who had the name together, the first one has what was written before the others came.
      when taken <= app.named_since(new) or another_has_it then 'empty'
      else tstzrange(free, null) * tstzrange(null, taken)
    end, new.name
  from (
    select old.name as spelling
    union -- statements find those as well
    select customer_name from public.invoices
    where tenant_id = new.tenant_id and app.supplier_key(customer_name) = app.supplier_key(old.name)
  ) as spellings
  cross join lateral (
    select min(app.named_since(customer)) as taken
    from public.customers as customer where tenant_id = new.tenant_id and name = spelling
  ) as others
  cross join lateral (
    select
      greatest(max(upper(borne)) filter (where name = spelling), max(changed_at) filter (where customer_id = new.id)) as free,
      coalesce(bool_or(name = spelling and upper_inf(borne)), false) as another_has_it
    from app.former_names where tenant_id = new.tenant_id
  ) as before;
  return null;
end $$;
create trigger new_name after insert on public.customers for each row execute function app.keep_former_name();
create trigger former_name after update of name on public.customers
  for each row when (old.name <> new.name) execute function app.keep_former_name();

-- The former names of the caller's customers.
create view app.renamed as
select customer_id, name as written, borne, known_as
from app.former_names where tenant_id = (select app.tenant_id()) and not isempty(borne);
grant select on app.renamed to authenticated, service_role;

-- Whom a name that is written now means.
create function app.known_as(p_name text) returns text
language sql stable
return coalesce((select known_as from app.renamed where written = p_name and upper_inf(borne)), p_name);

-- By which names, and when, documents were written that belong to the customers of a name today.
create function app.names_of(p_customer text) returns table (written text, borne tstzmultirange)
language sql stable
begin atomic
  select p_customer, tstzmultirange(tstzrange(null, null)) - coalesce(range_agg(borne), '{}')
  from app.renamed where written = p_customer
  union all
  select written, tstzmultirange(borne) from app.renamed where known_as = p_customer;
end;
