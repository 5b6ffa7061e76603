-- Which documents and which money concern a customer. Statements and balances ask here, so that all decide alike.

-- A document that names the customer by its id, or by its own or its company's name, however these are spaced and cased.
-- Null is for no. Written so that the indexes of documents find them.
create function app.concerns_customer(customer public.customers, p_id text, p_name text) returns boolean
language sql immutable
return p_id = customer.id
  or app.supplier_key(p_name) <> ''
    and app.supplier_key(p_name) in (app.supplier_key(customer.name), app.supplier_key(customer.company_name));

-- Whether an invoice stands in the statement of its customer.
create function app.in_statements(p_status text) returns boolean
language sql immutable
return coalesce(lower(p_status) not in ('cancelled', 'canceled', 'void', 'draft'), true);

-- Who paid what a row of the cash book collected, or got it back with a receipt voucher that was voided; '' for all other
-- money.
create function app.payer_of(movement public.cashbox) returns text
language sql immutable
return
  case
    when starts_with(movement.description, app.cashbook_prefixes() ->> 'collection')
    then substr(movement.description, length(app.cashbook_prefixes() ->> 'collection') + 1)
    -- Not by its reference, which the bank's statement can correct.
    when starts_with(movement.description, app.cashbook_prefixes() ->> 'voided_voucher' || 'RV')
    then coalesce(substring(movement.description from '^[^:]*: (.*)$'), '')
    else ''
  end;
