-- Promotional ads of the operator.
create table public.ads (
  id text primary key default gen_random_uuid()::text,
  placement text not null check (placement in ('login', 'guide', 'offers')),
  title text not null, -- operator's own name for the ad
  active boolean not null default true,
  starts_on date,
  ends_on date,
  link_kind text check (link_kind in ('offers', 'plan', 'url', 'none')),
  link_value text, -- plan key or https address
  design jsonb not null, -- an AdDesign
  sort integer not null default 0, -- order within the placement
  created_at timestamptz not null default now(),
  updated_at timestamptz -- sent by every save
);
select app.platform_table('ads');
