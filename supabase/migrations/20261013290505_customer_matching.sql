-- Which documents and which money concern a customer. Statements and balances ask here, so that all decide alike.

-- A document that names the customer by its id, or by its own or its company's name, however these are spaced and cased.
-- Null is for no. Most have the very name, which is seen at once.
create function app.concerns_customer(customer public.customers, p_id text, p_name text) returns boolean
language sql immutable
return p_id = customer.id
  or p_name <> '' and p_name in (customer.name, customer.company_name)
  or app.supplier_key(p_name) <> ''
    and app.supplier_key(p_name) in (app.supplier_key(customer.name), app.supplier_key(customer.company_name));

-- All names by which a document can concern the customer, also former ones, as the indexes of documents have them.
create function app.keys_of(customer public.customers) returns text[]
language sql stable
return array(
  select app.supplier_key(name) from unnest(array[customer.name, customer.company_name]) as name where trim(name) <> ''
  union
  select app.supplier_key(written) from app.renamed_customers where known_as in (customer.name, customer.company_name));

-- Whether an invoice stands in the statement of its customer.
create function app.in_statements(p_status text) returns boolean
language sql immutable
return coalesce(lower(p_status) not in ('cancelled', 'canceled', 'void', 'draft'), true);
