-- Who publishes the service, for its legal pages.
alter table public.platform_settings
  add column publisher_info jsonb;
