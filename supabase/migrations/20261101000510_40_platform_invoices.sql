-- The operator's own tax invoices and credit notes.
create table public.platform_invoices (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  number text not null unique,
  kind text not null check (kind in ('invoice', 'credit_note')),
  status text not null check (status in ('issued', 'paid', 'void')),
  issue_date date not null,
  tenant_company_id text references public.tenant_companies (id) on delete set null,
  customer_email text,
  customer_name text,
  customer_vat text,
  customer_cr text,
  customer_address text,
  plan text,
  description text not null,
  period_start date,
  period_end date,
  vat_percent numeric not null,
  net numeric not null,
  vat numeric not null,
  total numeric not null,
  seller jsonb, -- as it stood that day
  created_by text,
  payment_method text,
  payment_ref text,
  paid_at date,
  revenue_id text, -- the payment that it records
  original_id text references public.platform_invoices (id), -- credit notes: the invoice
  note text -- credit notes: the reason
);
select app.platform_table('platform_invoices');
create unique index one_invoice_per_payment on public.platform_invoices (revenue_id)
  where kind = 'invoice' and status <> 'void';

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

-- Holds the payment while its invoice is stored, so that nobody deletes it meanwhile.
create function app.hold_invoiced_payment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.platform_revenue where id = new.revenue_id for key share;
  if not found then
    raise exception 'payment_is_gone';
  end if;
  return new;
end $$;
create trigger holds_payment before insert or update of revenue_id on public.platform_invoices
  for each row when (new.revenue_id is not null) execute function app.hold_invoiced_payment();
