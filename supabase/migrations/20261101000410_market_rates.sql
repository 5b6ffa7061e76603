-- What gold, silver and currencies cost in the world, asked once for all companies by the edge function market-rates, and
-- the metal prices that follow it.

-- "XAU_USD" and "XAG_USD" are ounces in dollars, "USD_SAR" and the like what a dollar is worth.
create table public.ecom_market_latest (
  symbol text primary key check (symbol ~ '^(XA[UG]_USD|USD_[A-Z]{3})$'),
  value numeric not null check (value > 0 and value < 1e9),
  fetched_at timestamptz not null
);
create table public.ecom_market_status (
  provider text primary key,
  last_ok_at timestamptz,
  last_error text,
  last_error_at timestamptz
);
alter table public.ecom_market_latest enable row level security;
alter table public.ecom_market_status enable row level security;
create policy signed_in on public.ecom_market_latest for select to authenticated using (true);
create policy signed_in on public.ecom_market_status for select to authenticated using (true);
revoke all on public.ecom_market_latest, public.ecom_market_status from anon, authenticated;
grant select on public.ecom_market_latest, public.ecom_market_status to authenticated, service_role;
select app.cover_columns('ecom_market_latest'), app.cover_columns('ecom_market_status');

-- Asking the providers -------------------------------------------------------------------------------------------------

create table app.market_calls (
  kind text primary key check (kind in ('metals', 'currencies')),
  next_at timestamptz not null
);

-- Which providers may be asked now; whoever hears of one asks it, and nobody else for a while.
create function public.market_calls_due() returns text[]
language plpgsql security definer set search_path = '' as $$
declare
  due text[];
begin
  with called as (
    insert into app.market_calls as calls (kind, next_at)
    values
      ('metals', now() + interval '1 minute'),
      ('currencies', now() + interval '1 hour') -- whoever asks more often is shut out
    on conflict (kind) do update set next_at = excluded.next_at where calls.next_at <= now()
    returning kind
  )
  select coalesce(array_agg(kind), '{}') into due from called;
  return due;
end $$;

-- Keeps what a provider answered, or why it didn't; then it is asked again soon. Rates that it doesn't name stay, with their
-- time.
create function public.store_market_rates(
  p_provider text, p_rates jsonb, p_error text, p_kind text default null
) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if p_error is not null then
    update app.market_calls set next_at = least(next_at, now() + interval '2 minutes') where kind = p_kind;
  end if;
  insert into public.ecom_market_latest (symbol, value, fetched_at)
  select key, value::numeric, now() from jsonb_each_text(p_rates)
  on conflict (symbol) do update set value = excluded.value, fetched_at = excluded.fetched_at;
  insert into public.ecom_market_status as status (provider, last_ok_at, last_error, last_error_at)
  values (p_provider, case when p_error is null then now() end, p_error, case when p_error is not null then now() end)
  on conflict (provider) do update set
    last_ok_at = coalesce(excluded.last_ok_at, status.last_ok_at),
    last_error = coalesce(excluded.last_error, status.last_error),
    last_error_at = coalesce(excluded.last_error_at, status.last_error_at);
end $$;

-- Prices that follow the market ----------------------------------------------------------------------------------------

-- When each company's prices followed it last.
create table app.market_followers (
  company_id uuid primary key,
  followed_at timestamptz not null
);

-- Prices the metals of a company by the latest ounce. What moves too far waits for two people, once: a second request would
-- stop its orders again.
create function app.follow_market(settings public.ecom_metal_settings) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := settings.tenant_id;
  rate record;
  in_force jsonb;
  fault text;
  asked public.ecom_price_requests;
begin
  for rate in
    select case symbol when 'XAU_USD' then 'gold' else 'silver' end as metal, value as ounce from public.ecom_market_latest
    where symbol in ('XAU_USD', 'XAG_USD') and fetched_at > now() - interval '3 hours' order by symbol
  loop
    asked.prices := app.metal_prices_from_spot(rate.metal, rate.ounce, settings.sar_peg, settings.premium_pct);
    in_force := app.metal_prices_of(company, rate.metal);
    fault := app.price_fault(rate.metal, asked.prices, in_force, settings.max_jump_pct);
    if fault is null then
      if asked.prices = in_force then -- a weekend fills no history
        update public.ecom_metal_current set price_date = app.riyadh_day()
        where tenant_id = company and metal = rate.metal;
      else
        perform app.set_metal_prices(company, rate.metal, asked.prices, 'feed', rate.ounce);
      end if;
      -- The market took back what waits to be decided.
      update public.ecom_price_requests set status = 'expired'
      where tenant_id = company and metal = rate.metal and source = 'feed' and status = 'pending';
    elsif fault = 'jump_too_large' and not exists (
      select from public.ecom_price_requests
      where tenant_id = company and metal = rate.metal and source = 'feed' and (
        status = 'pending' and created_at >= now() - interval '3 days'
        or status = 'rejected'
          and app.riyadh_day(rejected_at) = app.riyadh_day()))
    then
      asked.tenant_id := company;
      asked.metal := rate.metal;
      asked.source := 'feed';
      asked.spot_usd_oz := rate.ounce;
      asked.jump_ack := true;
      perform app.request_prices(asked);
      insert into public.ecom_sync_log (tenant_id, action, outcome, detail)
      values (company, 'metal_feed', 'conflict', format('%s: %s USD/oz', rate.metal, trim_scale(rate.ounce)));
    end if;
  end loop;
end $$;

-- Lets prices follow the market: those of the caller's company, or for the function itself those of the next companies that
-- did so an hour ago. Gives how many these were.
create function public.ecom_follow_market() returns integer
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  settings public.ecom_metal_settings;
  followed integer := 0;
begin
  perform app.demand('view:ecom');
  update public.ecom_price_requests set status = 'expired'
  where status = 'pending' and created_at < now() - interval '3 days' and (company is null or tenant_id = company);
  for settings in
    select * from public.ecom_metal_settings as it
    where feed_enabled
      and case when company is null then not exists (
        select from app.market_followers where company_id = it.tenant_id and followed_at > now() - interval '55 minutes')
        else tenant_id = company end
    limit 200 for update skip locked
  loop
    begin
      if exists (
        select from public.ecom_stores where tenant_id = settings.tenant_id and kind = 'jewelry' and status <> 'archived')
      then
        perform app.follow_market(settings);
      end if;
    exception when others then
      raise warning 'metal prices of %: %', settings.tenant_id, sqlerrm; -- one company never holds up the others
    end;
    insert into app.market_followers values (settings.tenant_id, now())
    on conflict (company_id) do update set followed_at = excluded.followed_at;
    followed := followed + 1;
  end loop;
  return followed;
end $$;
create index on public.ecom_price_requests (created_at) where status = 'pending';

revoke execute on function public.market_calls_due, public.store_market_rates from authenticated;

-- By itself ------------------------------------------------------------------------------------------------------------

-- Where the functions of this service are called. The function tells it with each call.
create table app.service_address (
  only_one boolean primary key default true check (only_one),
  url text not null
);

create function public.functions_are_at(p_url text) returns void
language sql security definer set search_path = '' as $$
  insert into app.service_address as known (url) values (p_url)
  on conflict (only_one) do update set url = excluded.url where known.url <> excluded.url
$$;
revoke execute on function public.functions_are_at from authenticated;

-- Until then it is known by the sign-in of whoever opens a store, keeps a currency's rate or hands out a phone's code, so
-- that nobody has to ask for rates first.
create function app.remember_service() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  address constant text := substring(auth.jwt() ->> 'iss' from '^(https?://.+)/auth/v1$');
begin
  if address is not null then
    insert into app.service_address (url) values (address) on conflict do nothing;
  end if;
  return null;
end $$;
create trigger known_service after insert on public.ecom_stores
  for each row execute function app.remember_service();
create trigger known_service after insert on public.exchange_rates
  for each row execute function app.remember_service();
do $$
begin
  -- Phones have days closed by a function that the database calls.
  if to_regclass('app.device_codes') is not null then
    create trigger known_service after insert on app.device_codes
      for each row execute function app.remember_service();
  end if;
end $$;

create function app.ask_for_market_rates() returns void
language plpgsql set search_path = '' as $$
begin
  perform net.http_post(url => url || '/functions/v1/market-rates', timeout_milliseconds => 60000) from app.service_address;
end $$;

do $$
begin
  if exists (select from pg_available_extensions where name = 'pg_net') then
    create extension if not exists pg_net;
  end if;
end $$;
select app.schedule_job('market-rates', '0 * * * *', 'select app.ask_for_market_rates()');
