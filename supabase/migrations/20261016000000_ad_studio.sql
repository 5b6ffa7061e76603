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
  updated_at timestamptz, -- sent by every save
  constraint ads_link_check check (link_kind <> 'url' or link_value ~ '^https://')
);
select app.platform_table('ads');

-- Numbers the ads of a placement anew, in the order of their ids.
create function public.arrange_ads(p_ids text[]) returns void
language sql set search_path = '' as $$
  update public.ads set sort = array_position(p_ids, id) - 1 where id = any (p_ids)
$$;

-- What visitors get of a placement: the ads that are shown today, in their order.
create function public.public_ads(p_placement text)
returns table (id text, link_kind text, link_value text, design jsonb)
language sql stable security definer set search_path = '' as $$
  select ads.id, ads.link_kind, ads.link_value, ads.design
  from public.ads
  where ads.placement = p_placement
    and ads.active
    and app.riyadh_day()
      between coalesce(ads.starts_on, '-infinity') and coalesce(ads.ends_on, 'infinity')
  order by ads.sort, ads.created_at
$$;
grant execute on function public.public_ads to anon;

-- The pictures of ads: everybody sees them, the operators add them, nobody replaces one.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('ad-media', 'ad-media', true, 4 * 1024 * 1024, '{image/png,image/jpeg,image/webp,image/gif}');
create policy ad_media_by_operators on storage.objects for insert to authenticated
  with check (bucket_id = 'ad-media' and (select public.is_platform_owner()));
