-- The operator's offers, each a card with its own look.
create table public.offer_cards (
  id text primary key default gen_random_uuid()::text,
  plan_key text,
  badge text, -- "best", "popular" or its own text
  title_ar text not null default '',
  title_en text not null default '',
  price numeric constraint offer_cards_price_check check (price >= 0), -- in SAR, VAT included
  old_price numeric constraint offer_cards_old_price_check check (old_price >= 0),
  period_ar text not null default '',
  period_en text not null default '',
  features_ar text not null default '', -- one a line
  features_en text not null default '',
  cta_ar text not null default '', -- what the button says
  cta_en text not null default '',
  link_kind text not null default 'plan' check (link_kind in ('plan', 'url', 'none')),
  link_value text, -- plan key or https address
  width integer not null default 300 constraint offer_cards_width_check check (width between 200 and 480),
  height integer not null default 0 -- 0: as tall as its content
    constraint offer_cards_height_check check (height = 0 or height between 260 and 900),
  style jsonb not null constraint offer_cards_style_size check (pg_column_size(style) <= 60000), -- a CardStyle
  active boolean not null default true,
  sort integer not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(), -- sent by every save
  constraint offer_cards_link_check check (link_kind <> 'url' or link_value ~ '^https://')
);
select app.platform_table('offer_cards');
-- Whoever uses the service sees what is offered to him.
create policy everyone_reads on public.offer_cards for select to authenticated using (active);

-- Numbers the cards anew, in the order of their ids.
create function public.arrange_offer_cards(p_ids text[]) returns void
language sql set search_path = '' as $$
  update public.offer_cards set sort = array_position(p_ids, id) - 1 where id = any (p_ids)
$$;

-- More than nine are no choice any more.
create function app.limit_offer_cards() returns trigger
language plpgsql set search_path = '' as $$
begin
  -- Two that are added at the same moment count each other.
  perform pg_advisory_xact_lock('public.offer_cards'::regclass::integer);
  if (select count(*) from public.offer_cards) > 9 then
    raise exception 'max_cards: 9';
  end if;
  return null;
end $$;
create trigger enough after insert on public.offer_cards for each row execute function app.limit_offer_cards();
