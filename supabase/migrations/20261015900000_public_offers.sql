-- The offer that visitors see.
alter table public.platform_settings
  add column offer_active boolean not null default false,
  add column offer_title_ar text,
  add column offer_title_en text,
  add column offer_body_ar text,
  add column offer_body_en text,
  add column offer_until date; -- last day shown
select app.cover_columns('platform_settings');
