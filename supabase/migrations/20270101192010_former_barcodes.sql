-- Numbers of the shop's own that items once had. Labels with them are on the goods still, so that no other item gets them.

create index on public.audit_log (tenant_id, (old_values ->> 'barcode'), row_id)
  where table_name = 'inventory' and old_values ->> 'barcode' ~ '^2[0-9]{12}$';

create function public.former_barcodes() returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand('view:pos', 'view:inventory');
  return array(
    select distinct old_values ->> 'barcode' from public.audit_log
    where tenant_id = app.tenant_id() and table_name = 'inventory' and old_values ->> 'barcode' ~ '^2[0-9]{12}$');
end $$;

create or replace function public.give_barcode(p_item text, p_barcode text) returns public.inventory
language plpgsql security definer set search_path = '' as $$
declare
  item public.inventory;
begin
  perform app.demand('view:pos', 'view:inventory');
  if exists (
    select from public.audit_log
    where tenant_id = app.tenant_id() and table_name = 'inventory' and old_values ->> 'barcode' ~ '^2[0-9]{12}$'
      and old_values ->> 'barcode' = p_barcode and row_id <> p_item)
  then
    raise exception 'inventory_barcode_taken';
  end if;
  update public.inventory set barcode = p_barcode
  where id = p_item and tenant_id = app.tenant_id() and p_barcode ~ '^2[0-9]{12}$'
    and (barcode = p_barcode or coalesce(trim(barcode), '') !~ '^[ -~]{1,40}$') -- or asked again without an answer
  returning * into item;
  if item.id is null then
    raise exception 'has_barcode: للصنف باركود من قبل';
  end if;
  return item;
end $$;
