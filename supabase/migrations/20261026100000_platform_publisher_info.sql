-- Who publishes the service, for its pages and the operator's own invoices.
create function app.is_day(p_text text) returns boolean -- "2026-02-01"
language sql immutable set search_path = '' as $$
  select p_text ~ '^\d{4}-\d\d-\d\d$' and pg_input_is_valid(p_text, 'date')
$$;

alter table public.platform_settings
  add column publisher_info jsonb,
  -- Empty is all right. By the first of them it is known since when VAT is charged.
  add constraint publisher_days check (
    app.is_day(nullif(trim(publisher_info ->> 'vat_effective'), ''))
    and app.is_day(nullif(trim(publisher_info ->> 'cr_issued'), '')));

-- What companies and visitors see of the operators' settings. The rest is theirs, such as an offer that isn't published yet.
create function public.platform_contacts()
returns table (support_phone text, support_email text, publisher_info jsonb)
language sql stable security definer set search_path = '' as $$
  select support_phone, support_email, publisher_info from public.platform_settings
$$;
grant execute on function public.platform_contacts to anon;
