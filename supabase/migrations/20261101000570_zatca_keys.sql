-- With what companies sign their electronic invoices. The function zatca-onboarding-handler seals all of it before it gets
-- here, and nobody else reaches this table.
create table app.zatca_keys (
  company_id text primary key references public.tenant_companies (id) on delete cascade,
  request_id uuid not null, -- a new one with each key
  environment text not null check (environment in ('sandbox', 'simulation', 'production')),
  private_key_encrypted text not null,
  csid_encrypted text -- once the authority certified the key
);
alter table app.zatca_keys enable row level security;

-- Keeps the newest key of a company with its request, and forgets what was before. Gives the code of a refusal: whoever saw
-- the company before it was active doesn't end that by accident.
create function public.zatca_store_request(
  p_company text, p_request uuid, p_private_key text, p_csr text, p_vat_number text, p_address text, p_category text,
  p_invoice_type text, p_environment text, p_seen_status text
) returns text
language plpgsql security definer set search_path = '' as $$
declare
  company public.tenant_companies;
begin
  select * into company from public.tenant_companies where id = p_company for update;
  if company.id is null then
    return 'tenant_not_found';
  elsif company.zatca_status = 'csid_active' and p_seen_status is distinct from 'csid_active' then
    return 'active_by_now';
  end if;
  update public.tenant_companies set
    zatca_csr_base64 = p_csr, zatca_vat_number = p_vat_number, zatca_registered_address = p_address,
    zatca_business_category = p_category, zatca_invoice_type = p_invoice_type, zatca_environment = p_environment,
    zatca_status = 'in_progress'
  where id = p_company;
  insert into app.zatca_keys (company_id, request_id, environment, private_key_encrypted)
  values (p_company, p_request, p_environment, p_private_key)
  on conflict (company_id) do update set
    request_id = excluded.request_id, environment = excluded.environment,
    private_key_encrypted = excluded.private_key_encrypted, csid_encrypted = null;
  return null;
end $$;

-- The request that waits for the authority; without one its fields are empty. Null: there is no such company.
create function public.zatca_request_of(p_company text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('request', request_id, 'environment', environment, 'csr', zatca_csr_base64)
  from public.tenant_companies left join app.zatca_keys on company_id = id
  where id = p_company
$$;

-- Keeps what the authority gave for a key. False: the company has a newer one by now.
create function public.zatca_store_credential(p_company text, p_request uuid, p_credential text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  certified app.zatca_keys;
begin
  perform from public.tenant_companies where id = p_company for update;
  update app.zatca_keys set csid_encrypted = p_credential
  where company_id = p_company and request_id = p_request
  returning * into certified;
  update public.tenant_companies set zatca_status = 'csid_active', zatca_environment = certified.environment
  where id = certified.company_id;
  return found;
end $$;

revoke execute on function public.zatca_store_request, public.zatca_request_of, public.zatca_store_credential
  from authenticated;
