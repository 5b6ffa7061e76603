-- Who publishes the service, for its legal pages.
alter table public.platform_settings
  add column publisher_info jsonb;

-- What companies see of the operators' settings. The rest is theirs, such as an offer that isn't published yet.
create function public.platform_contacts()
returns table (support_phone text, support_email text, publisher_info jsonb)
language sql stable security definer set search_path = '' as $$
  select support_phone, support_email, publisher_info from public.platform_settings
$$;
