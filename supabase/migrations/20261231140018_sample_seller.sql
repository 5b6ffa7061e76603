-- The sample company's invoices name a seller as long as the company itself has told none, so that their print can be looked at.

create function app.sample_seller() returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'company_name', app.sample_text('شركة تجريبية للعرض', 'Sample company, for show'),
    'address', app.sample_text('1020 طريق المثال، الرياض 12345', '1020 Example Road, Riyadh 12345'),
    'tax_number', '399999999900003', 'cr_number', '1010000000')
$$;

create or replace function app.name_seller() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.seller := coalesce(app.seller(new.tenant_id), case when new.id like 'demo-%' then app.sample_seller() end);
  return new;
end $$;

-- Those that were issued before the company had told its details get them once, and so do samples.
create or replace function app.name_missing_seller() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  told constant jsonb := app.seller(new.tenant_id);
  logs constant text := current_setting('app.samples', true);
begin
  if told is not null then
    perform set_config('app.samples', 'on', true); -- nobody changed those documents
    update public.invoices set seller = told where tenant_id = new.tenant_id and (seller is null or id like 'demo-%');
    update public.invoice_notes set seller = told where tenant_id = new.tenant_id and (seller is null or id like 'demo-%');
    perform set_config('app.samples', coalesce(logs, ''), true);
  end if;
  return null;
end $$;
