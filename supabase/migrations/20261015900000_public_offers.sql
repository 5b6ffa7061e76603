-- The offer that visitors see.
alter table public.platform_settings
  add column offer_active boolean not null default false,
  add column offer_title_ar text,
  add column offer_title_en text,
  add column offer_body_ar text,
  add column offer_body_en text,
  add column offer_until date; -- last day shown
select app.cover_columns('platform_settings');

-- What visitors get of it while it is shown: one row, or none.
create function public.public_offer()
returns table (title_ar text, title_en text, body_ar text, body_en text, until date)
language sql stable security definer set search_path = '' as $$
  select offer_title_ar, offer_title_en, offer_body_ar, offer_body_en, offer_until
  from public.platform_settings
  where offer_active and coalesce(offer_until >= app.riyadh_day(), true)
$$;
grant execute on function public.public_offer to anon;
