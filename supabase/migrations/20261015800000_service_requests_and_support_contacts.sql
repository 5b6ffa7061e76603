-- How companies reach the operators.
alter table public.platform_settings
  add column support_phone text,
  add column support_email text;
