-- The operator's own tax invoices and credit notes, and what he did in his books.

create table public.owner_audit_log (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  actor text default auth.jwt() ->> 'email',
  action text not null check (action in (
    'invoice_issue', 'credit_note_issue', 'invoice_paid', 'invoice_void', 'expense_add', 'expense_delete', 'recurring_add',
    'recurring_generate', 'bank_import', 'bank_match', 'bank_unmatch', 'bank_create_entry', 'bank_statement_delete',
    'period_draft', 'period_close', 'partner_add', 'partner_share', 'partner_withdrawal', 'partner_contribution',
    'partner_adjustment', 'journal_export')),
  target text, -- number, name or id of what it was done to
  detail jsonb
);
select app.platform_table('owner_audit_log');
revoke insert, update, delete on public.owner_audit_log from authenticated;
grant insert (action, target, detail) on public.owner_audit_log to authenticated;

create function app.owner_audit(p_action text, p_target text, p_detail jsonb default null) returns void
language sql set search_path = '' as $$
  insert into public.owner_audit_log (action, target, detail) values (p_action, p_target, p_detail)
$$;

create table public.platform_invoices (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  number text not null unique,
  kind text not null check (kind in ('invoice', 'credit_note')),
  status text not null check (status in ('issued', 'paid', 'void')), -- credit notes stay issued
  issue_date date not null,
  tenant_company_id text references public.tenant_companies (id) on delete set null,
  customer_email text,
  customer_name text,
  customer_vat text check (customer_vat ~ '^(3\d{13}3)?$'),
  customer_cr text,
  customer_address text,
  plan text,
  description text not null,
  period_start date,
  period_end date, -- the last day paid for
  vat_percent numeric not null,
  net numeric not null, -- above 0 on credit notes too
  vat numeric not null,
  total numeric not null,
  seller jsonb, -- as it stood that day
  created_by text,
  payment_method text,
  payment_ref text,
  paid_at date,
  revenue_id text, -- the payment that it records
  original_id text references public.platform_invoices (id), -- credit notes: the invoice
  note text, -- credit notes: the reason
  counted_on date -- credit notes: the day on which profit and cash feel them; empty until the invoice is paid
);
select app.platform_table('platform_invoices');
revoke insert, update, delete on public.platform_invoices from authenticated;
create unique index one_invoice_per_payment on public.platform_invoices (revenue_id) include (status, total)
  where kind = 'invoice' and status <> 'void';
create index on public.platform_invoices (issue_date) include (kind, status, net, vat, total);
create index on public.platform_invoices (created_at, number);
create index on public.platform_invoices (kind, status, created_at, number);
create index on public.platform_invoices (original_id) where original_id is not null;
create index on public.platform_invoices (tenant_company_id);
create index on public.platform_invoices (customer_name, customer_email); -- sought in app.platform_invoices_found
create index on public.platform_invoices (counted_on) include (net, total) where counted_on is not null;

-- Invoices and credit notes are each numbered without a gap: the next waits until this one is stored.
create table app.platform_numbers (
  kind text primary key,
  last bigint not null
);
alter table app.platform_numbers enable row level security;

create function app.number_platform_invoice() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  next bigint;
begin
  insert into app.platform_numbers as numbers (kind, last) values (new.kind, 1)
  on conflict (kind) do update set last = numbers.last + 1
  returning last into next;
  new.number := case new.kind when 'invoice' then 'INV-' else 'CN-' end || lpad(next::text, 7, '0');
  return new;
end $$;
create trigger numbered before insert on public.platform_invoices
  for each row execute function app.number_platform_invoice();

-- A payment stays as long as an invoice records it; a credit note takes it back.
create function app.keep_invoiced_payment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.platform_invoices where revenue_id = old.id and kind = 'invoice' and status <> 'void')
  then
    raise exception 'invoiced_payment_stays';
  end if;
  return old;
end $$;
create trigger invoiced_stays before delete on public.platform_revenue
  for each row execute function app.keep_invoiced_payment();

-- A payment counts with its invoice's net. Writing it down also holds the payment, so that nobody deletes it meanwhile.
create function app.mark_invoiced_payment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.platform_revenue set invoice_net = new.net where id = new.revenue_id;
  if not found then
    raise exception 'payment_is_gone';
  end if;
  return new;
end $$;
create trigger marks_payment before insert or update of revenue_id on public.platform_invoices
  for each row when (new.revenue_id is not null) execute function app.mark_invoiced_payment();

-- VAT -----------------------------------------------------------------------------------------------------------------

create function app.operator_vat_percent() returns numeric
language sql stable set search_path = '' as $$
  select coalesce((select vat_percent from public.platform_settings where id = 'main'), 15)
$$;

-- The percent of a day: none before the operator was registered ('2026-02-01'; empty: he always was).
create function app.vat_percent_on(p_date date, p_percent numeric, p_vat_effective text) returns numeric
language sql stable
begin atomic -- without a search_path, so that sums over many rows don't call it for each
  select p_percent * (p_date::text >= coalesce(p_vat_effective, ''))::integer;
end;

-- What a payment earns: its invoice's net, or what VAT leaves of it.
create function app.payment_net(
  p_amount numeric, p_invoice_net numeric, p_date date, p_percent numeric, p_vat_effective text
) returns numeric
language sql stable
begin atomic
  select coalesce(p_invoice_net, round(p_amount / (1 + app.vat_percent_on(p_date, p_percent, p_vat_effective) / 100), 2));
end;

-- Issuing -------------------------------------------------------------------------------------------------------------

-- The operator's details: what he stored, over those that his page shows. Whoever isn't registered for VAT has no number.
create function app.publisher_details(p_shown jsonb) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(p_shown, '{}') || coalesce((
    select jsonb_object_agg(key, trim(value))
    from public.platform_settings cross join jsonb_each_text(publisher_info)
    where id = 'main' and (trim(value) <> '' or key = 'vat_number')), '{}')
$$;

-- Why nothing can be issued on a day in the name of a seller; null if it can. An invoice is never changed afterwards, and the
-- numbers of a new installation are made up.
create function app.seller_problem(p_seller jsonb, p_date date, p_percent numeric) returns text
language sql immutable set search_path = '' as $$
  select case
    when p_seller ->> 'cr_number' = '7000000000' or p_seller ->> 'vat_number' = '300000000000003' then 'seller_is_made_up'
    when not app.is_day(nullif(p_seller ->> 'vat_effective', '')) then 'seller_without_vat_day'
    when p_percent > 0 and p_date::text >= coalesce(p_seller ->> 'vat_effective', '')
      and coalesce(p_seller ->> 'vat_number', '') !~ '^3\d{13}3$' then 'seller_without_vat_number'
  end
$$;

-- The same of today, before he issues anything; empty if he can.
create function public.platform_seller_problem(p_publisher jsonb) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return coalesce(
    app.seller_problem(app.publisher_details(p_publisher), app.riyadh_day(now()), app.operator_vat_percent()), '');
end $$;

-- Works out and stores an invoice. The customer's company is known by its address; what the invoice doesn't say of him,
-- the company does.
create function app.issue_platform_invoice(
  p_invoice public.platform_invoices, p_amount numeric, p_includes_vat boolean, p_publisher jsonb
) returns public.platform_invoices
language plpgsql set search_path = '' as $$
declare
  invoice public.platform_invoices := p_invoice;
  seller constant jsonb := app.publisher_details(p_publisher);
  problem constant text := app.seller_problem(seller, invoice.issue_date, app.operator_vat_percent());
  company public.tenant_companies;
begin
  if round(p_amount, 2) > 0 is not true then
    raise exception 'nothing_to_invoice';
  elsif problem is not null then
    raise exception '%', problem;
  end if;
  select * into company from public.tenant_companies
  where lower(email) = lower(trim(invoice.customer_email)) order by created_at limit 1;

  invoice.id := coalesce(invoice.id, gen_random_uuid()::text);
  invoice.created_at := now();
  invoice.kind := 'invoice';
  invoice.tenant_company_id := company.id;
  invoice.customer_email := coalesce(company.email, nullif(lower(trim(invoice.customer_email)), ''));
  invoice.customer_name := coalesce(
    nullif(trim(invoice.customer_name), ''), company.company_name, company.full_name, invoice.customer_email);
  invoice.customer_vat := coalesce(invoice.customer_vat, substring(company.zatca_vat_number from '^3\d{13}3$'));
  invoice.customer_cr := coalesce(invoice.customer_cr, company.zatca_cr_number);
  invoice.customer_address := coalesce(invoice.customer_address, company.zatca_registered_address);
  invoice.plan := nullif(trim(invoice.plan), '');
  invoice.description := coalesce(
    nullif(trim(invoice.description), ''), 'NAVO ERP — ' || invoice.plan, 'NAVO ERP subscription');
  invoice.period_start := coalesce(invoice.period_start, invoice.issue_date);
  invoice.period_end := invoice.period_start
    + case invoice.plan when 'monthly' then interval '1 month' when 'yearly' then interval '1 year' end - interval '1 day';

  invoice.vat_percent := app.vat_percent_on(invoice.issue_date, app.operator_vat_percent(), seller ->> 'vat_effective');
  if p_includes_vat then
    invoice.total := round(p_amount, 2);
    invoice.net := round(invoice.total / (1 + invoice.vat_percent / 100), 2);
  else
    invoice.net := round(p_amount, 2);
    invoice.total := invoice.net + round(invoice.net * invoice.vat_percent / 100, 2);
  end if;
  invoice.vat := invoice.total - invoice.net;
  invoice.seller := seller - '{entity_ar, cr_issued, vat_effective}'::text[]
    - case when invoice.issue_date::text < seller ->> 'vat_effective' then 'vat_number' else '' end;
  invoice.created_by := auth.jwt() ->> 'email';

  insert into public.platform_invoices select invoice.* returning * into invoice;
  perform app.owner_audit(
    'invoice_issue', invoice.number, jsonb_build_object('total', invoice.total, 'customer', invoice.customer_email));
  return invoice;
end $$;
create index on public.tenant_companies (lower(email));

-- Issues the invoices of payments that have none, the oldest first: of the one that is named, or of the next 200. Tells how
-- many; one that is named and has its invoice counts too, since whoever got no answer asks again.
create function public.platform_invoice_payments(p_payment text, p_publisher jsonb) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  payment public.platform_revenue;
  invoice public.platform_invoices;
  issued integer := 0;
begin
  perform app.demand_operator();
  -- One console after the other, so that none finds payments that another is invoicing.
  perform pg_advisory_xact_lock('public.platform_invoices'::regclass::integer, 0);
  for payment in
    select * from public.platform_revenue
    where invoice_net is null and amount > 0 and (p_payment is null or id = p_payment)
    order by date, created_at, id limit 200 for update
  loop
    invoice := null;
    invoice.status := 'paid';
    invoice.issue_date := payment.date;
    invoice.customer_email := payment.tenant_email;
    invoice.plan := payment.plan;
    invoice.payment_method := payment.method;
    invoice.payment_ref := payment.reference;
    invoice.paid_at := payment.date;
    invoice.revenue_id := payment.id;
    perform app.issue_platform_invoice(invoice, payment.amount, true, p_publisher);
    issued := issued + 1;
  end loop;
  if issued = 0 and p_payment is not null then
    if not exists (select from public.platform_revenue where id = p_payment and invoice_net is not null) then
      raise exception 'no_payment_to_invoice';
    end if;
    return 1;
  end if;
  return issued;
end $$;

-- Issues an invoice that is still to be paid. Whoever sends it again after a lost answer gets the stored one.
create function public.platform_issue_invoice(
  p_invoice jsonb, p_amount numeric, p_includes_vat boolean, p_publisher jsonb
) returns text
language plpgsql security definer set search_path = '' as $$
declare
  invoice public.platform_invoices;
  given constant text[] := '{id, issue_date, customer_email, customer_name, customer_vat, plan, description}';
  stored text;
begin
  perform app.demand_operator();
  perform app.lock_id(p_invoice ->> 'id');
  select number into stored from public.platform_invoices where id = p_invoice ->> 'id';
  if stored is not null then
    return stored;
  end if;
  invoice := jsonb_populate_record(null::public.platform_invoices, (
    select jsonb_object_agg(key, value) from jsonb_each(p_invoice) where key = any (given)));
  invoice.status := 'issued';
  perform app.check_day_has_come(invoice.issue_date);
  return (app.issue_platform_invoice(invoice, p_amount, p_includes_vat, p_publisher)).number;
end $$;

-- What follows an invoice ---------------------------------------------------------------------------------------------

-- Takes an invoice for a step that only one can do at a time.
create function app.take_platform_invoice(p_invoice text) returns public.platform_invoices
language plpgsql set search_path = '' as $$
declare
  invoice public.platform_invoices;
begin
  select * into invoice from public.platform_invoices where id = p_invoice and kind = 'invoice' for update;
  if invoice.id is null then
    raise exception 'invoice_not_found';
  elsif invoice.status = 'void' then
    raise exception 'invoice_is_void';
  end if;
  return invoice;
end $$;

-- What the credit notes of an invoice come to.
create function app.credited(p_invoice text, out total numeric, out net numeric)
language sql stable set search_path = '' as $$
  select coalesce(sum(total), 0), coalesce(sum(net), 0)
  from public.platform_invoices where original_id = p_invoice and kind = 'credit_note'
$$;

-- Takes back an amount of an invoice, VAT included. The note that takes the rest takes the rest of its VAT too.
create function public.platform_credit_invoice(
  p_id text, p_invoice text, p_date date, p_amount numeric, p_reason text
) returns text
language plpgsql security definer set search_path = '' as $$
declare
  note public.platform_invoices;
  invoice public.platform_invoices;
  credited record;
begin
  perform app.demand_operator();
  perform app.lock_id(p_id);
  select * into note from public.platform_invoices where id = p_id;
  if note.id is not null then
    return note.number;
  end if;
  invoice := app.take_platform_invoice(p_invoice);
  perform app.check_day_has_come(p_date, invoice.issue_date);
  if p_date < invoice.issue_date then
    raise exception 'note_before_invoice: %', invoice.issue_date;
  end if;
  select * into credited from app.credited(p_invoice);
  if round(p_amount, 2) > 0 is not true then
    raise exception 'nothing_to_credit';
  elsif round(p_amount, 2) > invoice.total - credited.total then
    raise exception 'credit_above_rest';
  end if;

  note := invoice;
  note.id := p_id;
  note.created_at := now();
  note.kind := 'credit_note';
  note.status := 'issued';
  note.issue_date := p_date;
  note.total := round(p_amount, 2);
  note.net := case when note.total = invoice.total - credited.total then invoice.net - credited.net
    else round(note.total / (1 + invoice.vat_percent / 100), 2) end;
  note.vat := note.total - note.net;
  note.note := nullif(trim(p_reason), '');
  note.description := coalesce(note.note, 'Credit note for ' || invoice.number);
  note.original_id := invoice.id;
  note.created_by := auth.jwt() ->> 'email';
  note.payment_method := null;
  note.payment_ref := null;
  note.paid_at := null;
  note.revenue_id := null;
  note.counted_on := case invoice.status when 'paid' then greatest(p_date, invoice.paid_at) end;
  update public.platform_revenue as payment set credited = payment.credited + note.total where id = invoice.revenue_id;
  insert into public.platform_invoices select note.* returning * into note;
  perform app.owner_audit(
    'credit_note_issue', note.number, jsonb_build_object('total', note.total, 'customer', note.customer_email));
  return note.number;
end $$;

-- Notes that an invoice was paid: the payment joins the others with the whole total, and what was credited before is taken
-- off from that day on. The same sent again is done already.
create function public.platform_record_invoice_payment(p_invoice text, p_date date, p_method text, p_ref text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  invoice public.platform_invoices;
  payment text;
  reference constant text := nullif(trim(p_ref), '');
  credited numeric;
begin
  perform app.demand_operator();
  invoice := app.take_platform_invoice(p_invoice);
  credited := (app.credited(p_invoice)).total;
  if invoice.status = 'paid' and (invoice.paid_at, invoice.payment_method) = (p_date, p_method)
    and invoice.payment_ref is not distinct from reference
  then
    return;
  elsif invoice.status = 'paid' then
    raise exception 'invoice_is_paid';
  elsif credited >= invoice.total then
    raise exception 'invoice_is_credited';
  elsif p_method in ('bank_transfer', 'cash', 'other') is not true then
    raise exception 'bad_method' using errcode = 'check_violation';
  end if;
  insert into public.platform_revenue (date, tenant_email, plan, amount, method, reference, credited)
  values (p_date, invoice.customer_email, invoice.plan, invoice.total, p_method, reference, credited)
  returning id into payment;
  update public.platform_invoices set counted_on = greatest(issue_date, p_date)
  where original_id = p_invoice and kind = 'credit_note';
  update public.platform_invoices
  set status = 'paid', paid_at = p_date, payment_method = p_method, payment_ref = reference, revenue_id = payment
  where id = p_invoice;
  perform app.owner_audit('invoice_paid', invoice.number, jsonb_build_object('amount', invoice.total, 'method', p_method));
end $$;

-- Voids an invoice that nothing followed. What was paid or credited is taken back by a credit note, and so is one whose VAT
-- was declared: that of its quarter is no longer asked about, and no later return would give it back. One that is void
-- already stays so.
create function public.platform_void_invoice(p_invoice text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  invoice public.platform_invoices;
begin
  perform app.demand_operator();
  if (select status from public.platform_invoices where id = p_invoice for update) = 'void' then
    return;
  end if;
  invoice := app.take_platform_invoice(p_invoice);
  if invoice.status = 'paid' then
    raise exception 'paid_invoice_stays';
  elsif (app.credited(p_invoice)).total > 0 then
    raise exception 'credited_invoice_stays';
  elsif invoice.vat <> 0 and date_trunc('quarter', invoice.issue_date) < date_trunc('quarter', app.riyadh_day(now())) then
    raise exception 'declared_invoice_stays';
  end if;
  update public.platform_invoices set status = 'void' where id = p_invoice;
  perform app.owner_audit('invoice_void', invoice.number);
end $$;
