-- "Start here" also says whether the sample company is there.
create or replace function app.first_steps() returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  is_named constant boolean := exists (
    select from public.settings
    where tenant_id = company and trim(company_name) <> '' and trim(tax_number) <> '');
  has_sold constant boolean := exists (select from public.invoices where tenant_id = company);
  has_opened boolean;
begin
  perform app.demand('admin');
  if has_sold and exists (
    select from public.settings where tenant_id = company and created_at < now() - interval '1 month')
  then
    return null;
  end if;
  has_opened := exists (select from app.openings(company));
  if is_named and has_sold and has_opened then
    return null;
  end if;
  return jsonb_build_object(
    'company', is_named, 'item', exists (select from public.inventory where tenant_id = company), 'invoice', has_sold,
    'books', has_opened, 'samples', exists (
      select from public.companies where id = company and sample_data = 'loaded'));
end $$;
