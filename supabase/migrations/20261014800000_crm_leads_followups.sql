-- Leads.
create table public.crm_leads (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null, -- contact
  company text,
  phone text,
  email text,
  city text,
  source text default 'other' check (source in (
    'referral', 'website', 'social', 'whatsapp', 'exhibition', 'cold_call', 'walk_in', 'tender', 'other'
  )),
  status text not null default 'new' check (status in ('new', 'contacted', 'qualified', 'proposal', 'won', 'lost')),
  est_value numeric not null default 0 check (est_value >= 0),
  assigned_to text,
  next_follow_up date,
  lost_reason text check (lost_reason in (
    'price', 'competitor', 'no_response', 'no_budget', 'timing', 'not_fit', 'other'
  )),
  notes text,
  created_by text,
  customer_id text, -- set by the conversion
  converted_at timestamptz,
  check ((status = 'won') = (customer_id is not null))
);
select app.tenant_table('crm_leads', writers => '{view:crm,view:marketing}');
select app.names_salesperson('crm_leads', 'assigned_to');

-- Only its conversion wins a lead. From then on it stays as it is; which campaign brought it can be found out later.
create trigger converted before insert or update of status on public.crm_leads for each row
  when (current_user = 'authenticated' and new.status = 'won') execute function app.check_closed('campaign_id');
create trigger closed before update or delete on public.crm_leads for each row
  when (current_user = 'authenticated' and old.status = 'won') execute function app.check_closed('campaign_id');

-- The newest customer with the lead's name, or with a phone that ends like its own.
create function app.find_existing_customer(p_lead public.crm_leads) returns public.customers
language plpgsql stable set search_path = '' as $$
declare
  called constant text := app.name_key(coalesce(nullif(trim(p_lead.company), ''), p_lead.name));
  -- Without the country code or the zero before it.
  ending constant text := right(regexp_replace(p_lead.phone, '[^0-9]', '', 'g'), 9);
  found public.customers;
begin
  select * into found from public.customers
  where tenant_id = p_lead.tenant_id
    and (app.name_key(name) = called
      or length(ending) >= 7 and translate(phone, translate(phone, '0123456789', ''), '') like '%' || ending)
  order by created_at desc, id limit 1;
  return found;
end $$;

-- Makes a customer of a lead and closes it as won, together and once, whoever presses twice. Gives the lead and its
-- customer. Where the company had that customer before, the lead stays open and bears no customer, until somebody says
-- that it is this one.
create function public.convert_lead(p_id text, p_customer text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  lead public.crm_leads;
  customer public.customers;
begin
  perform app.demand('view:crm');
  -- Two leads can be of one customer.
  perform pg_advisory_xact_lock('public.crm_leads'::regclass::integer, hashtext(app.tenant_id()::text));
  select * into lead from public.crm_leads where id = p_id and tenant_id = app.tenant_id() for update;

  if lead.status = 'won' then
    select * into customer from public.customers where id = lead.customer_id and tenant_id = lead.tenant_id;
  elsif lead.status <> 'lost' and trim(lead.name) <> '' then
    customer := app.find_existing_customer(lead);
    if customer.id is null then
      insert into public.customers (name, company_name, phone, email, account_type)
      values (
        coalesce(nullif(trim(lead.company), ''), trim(lead.name)), nullif(trim(lead.company), ''), lead.phone,
        lead.email, 'cash')
      returning * into customer;
    elsif customer.id is distinct from p_customer then
      return jsonb_build_object('lead', lead, 'customer', customer);
    end if;
    update public.crm_leads
    set status = 'won', customer_id = customer.id, converted_at = now(), next_follow_up = null
    where id = lead.id returning * into lead;
  end if;
  if customer.id is null then
    raise exception 'already_closed: أُقفل هذا السجل من قبل';
  end if;
  return jsonb_build_object('lead', lead, 'customer', customer);
end $$;

-- Follow-ups of leads and customers.
create table public.crm_tasks (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  title text not null,
  kind text not null default 'call' check (kind in ('call', 'visit', 'email', 'whatsapp', 'meeting', 'other')),
  due_date date not null,
  assigned_to text,
  lead_id text,
  customer_id text,
  customer_name text,
  notes text,
  status text not null default 'open' check (status in ('open', 'done', 'cancelled')),
  done_at timestamptz,
  created_by text
);
select app.tenant_table('crm_tasks', writers => '{view:crm}');
select app.names_salesperson('crm_tasks', 'assigned_to');
select app.concerns('crm_tasks', 'customer');

create trigger closed before update or delete on public.crm_tasks for each row
  when (current_user = 'authenticated' and old.status = 'done') execute function app.check_closed('done_at');

-- Where the customers answer whom somebody promised to follow up, by their ids.
create function public.follow_up_phones() returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  return (
    select coalesce(jsonb_object_agg(id, phone), '{}')
    from public.customers
    where tenant_id = company and phone <> '' and id = any (array(
      select distinct customer_id from public.crm_tasks where tenant_id = company and customer_id is not null)));
end $$;
