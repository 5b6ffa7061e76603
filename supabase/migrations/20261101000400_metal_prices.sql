-- What a gram of gold and silver costs. A new price comes into force by three people, or within a limit by the market.

-- Working prices out ---------------------------------------------------------------------------------------------------
-- Pages do the same (metalPrices.ts), in the same steps and the same binary fractions.

-- Gold by its karats, silver by its parts in a thousand; the purest first.
create function app.metal_purities(p_metal text) returns integer[]
language sql immutable set search_path = '' as $$
  select case p_metal when 'gold' then '{24,22,21,18}' when 'silver' then '{999,925,900,800}' end::integer[]
$$;

-- A gram of each purity, from an ounce in dollars; null without a price to start from.
create function app.metal_prices_from_spot(p_metal text, p_ounce float8, p_peg float8, p_premium_pct float8) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  pure constant float8 := p_ounce * p_peg / 31.1035 * (1 + coalesce(p_premium_pct, 0) / 100);
begin
  return (
    select jsonb_object_agg(purity, trim_scale(
      floor(pure * (purity::float8 / case p_metal when 'gold' then 24 else 1000 end) * 10000 + 0.5)::numeric / 10000))
    from unnest(app.metal_purities(p_metal)) as purity
    where p_ounce > 0 and p_peg > 0);
end $$;

-- Why a set of prices can't follow another one; null where it can.
create function app.price_fault(p_metal text, p_next jsonb, p_before jsonb, p_limit_pct float8) returns text
language plpgsql immutable set search_path = '' as $$
declare
  purity text;
  price float8;
  above float8;
  before float8;
  jumps boolean := false;
begin
  if app.metal_purities(p_metal) is null or jsonb_typeof(p_next) is distinct from 'object' then
    return 'bad_request';
  end if;
  foreach purity in array app.metal_purities(p_metal)::text[] loop
    if (p_next ->> purity ~ '^\d{1,9}(\.\d*)?$') is not true or round((p_next ->> purity)::numeric, 4) = 0 then
      return 'missing_karat';
    end if;
  end loop;
  foreach purity in array app.metal_purities(p_metal)::text[] loop
    price := (p_next ->> purity)::float8;
    before := (p_before ->> purity)::float8;
    if price >= above then
      return 'not_ordered';
    end if;
    above := price;
    -- 15 % of 285.40 come out a hair above 15.
    jumps := jumps or coalesce(abs(price - before) / before * 100 > p_limit_pct + 1e-9, false);
  end loop;
  return case when jumps then 'jump_too_large' end;
end $$;

-- The prices in force ----------------------------------------------------------------------------------------------------

create function app.metal_prices_of(p_company uuid, p_metal text) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return (
    select coalesce(jsonb_object_agg(purity, trim_scale(price_per_gram)), '{}') from public.ecom_metal_current
    where tenant_id = p_company and metal = p_metal);
end $$;

create function app.set_metal_prices(p_company uuid, p_metal text, p_prices jsonb, p_source text, p_ounce numeric)
returns void
language plpgsql set search_path = '' as $$
begin
  insert into public.ecom_metal_current (tenant_id, metal, purity, price_per_gram, price_date, source)
  select p_company, p_metal, purity, (p_prices ->> purity::text)::numeric, app.riyadh_day(), p_source
  from unnest(app.metal_purities(p_metal)) as purity
  on conflict (tenant_id, metal, purity) do update set
    price_per_gram = excluded.price_per_gram, price_date = excluded.price_date, source = excluded.source;
  insert into public.ecom_metal_prices (tenant_id, metal, purity, price_per_gram, source, spot_usd_oz)
  select p_company, p_metal, purity, (p_prices ->> purity::text)::numeric, p_source, p_ounce
  from unnest(app.metal_purities(p_metal)) as purity;
end $$;

-- Asking for other ones -------------------------------------------------------------------------------------------------

-- Stores a request with how far it moves the prices. It names its company, metal, prices, source and reason.
create function app.request_prices(asked public.ecom_price_requests) returns void
language plpgsql set search_path = '' as $$
declare
  lowest numeric;
  highest numeric;
begin
  asked.prev_prices := app.metal_prices_of(asked.tenant_id, asked.metal);
  select coalesce(jsonb_object_agg(key, change), '{}'), min(change), max(change) into asked.change_pct, lowest, highest
  from jsonb_each_text(asked.prev_prices)
  cross join lateral (
    select trim_scale(round(((asked.prices ->> key)::numeric - value::numeric) / value::numeric * 100, 2)) as change
  ) as moved;
  insert into public.ecom_price_requests (
    tenant_id, metal, prices, prev_prices, change_pct, direction, max_change_pct, source, spot_usd_oz, evidence, jump_ack,
    requested_by)
  values (
    asked.tenant_id, asked.metal, asked.prices, asked.prev_prices, asked.change_pct,
    case when lowest is null then 'new' when lowest >= 0 and highest > 0 then 'up'
      when highest <= 0 and lowest < 0 then 'down' else 'mixed' end,
    greatest(abs(lowest), abs(highest)), asked.source, asked.spot_usd_oz, asked.evidence, asked.jump_ack,
    asked.requested_by);
end $$;

-- Whoever acts, as prices count people, and what he may do by rights of his own. On a login that several people share it is
-- whoever gave his PIN last, or the owner where nobody did since he signed in: pages could name somebody else, or nobody.
create function app.price_person(out id text, out for_accounts boolean, out for_stores boolean)
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant app.person := app.acting();
begin
  if app.employee_id() is null and me.id is distinct from (
    select employee_id from app.gate_passes where session_id = auth.jwt() ->> 'session_id' order by passed_at desc limit 1)
  then
    raise exception 'gate_again: افتح الشاشة من البوابة من جديد' using errcode = 'insufficient_privilege';
  end if;
  id := coalesce(me.id, 'owner');
  for_accounts := 'finance' = any (me.approves);
  for_stores := me.approves <> '{}' and case when me.id is null or app.employee_id() is not null then app.may('view:ecom')
    else 'view:ecom' = any (app.granted((select permissions from app.employees as employee where employee.id = me.id))) end;
end $$;

create function public.ecom_set_metal_prices(
  p_metal text, p_prices jsonb, p_source text, p_spot numeric default null, p_premium numeric default 0,
  p_note text default null, p_force boolean default false
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant record := app.price_person();
  company constant uuid := app.tenant_id();
  asked public.ecom_price_requests;
  settings public.ecom_metal_settings;
  fault text;
begin
  select * into settings from public.ecom_metal_settings where tenant_id = company;
  asked.prices := case p_source
    -- What follows from an ounce isn't the page's to say.
    when 'spot' then app.metal_prices_from_spot(p_metal, p_spot, coalesce(settings.sar_peg, 3.75), p_premium)
    when 'manual' then p_prices end;
  fault := case when not me.for_stores then 'forbidden' when asked.prices is null then 'bad_request'
    else app.price_fault(
      p_metal, asked.prices, app.metal_prices_of(company, p_metal), coalesce(settings.max_jump_pct, 15)) end;
  asked.jump_ack := coalesce(fault = 'jump_too_large' and p_force, false);
  if asked.jump_ack then
    fault := null;
  end if;
  if fault is null and length(trim(coalesce(p_note, ''))) < 5 then
    fault := 'evidence_required';
  end if;
  if fault is not null then
    return jsonb_build_object('ok', false, 'error', fault);
  end if;

  select jsonb_object_agg(purity, trim_scale(round((asked.prices ->> purity::text)::numeric, 4))) into asked.prices
  from unnest(app.metal_purities(p_metal)) as purity;
  asked.tenant_id := company;
  asked.metal := p_metal;
  asked.source := p_source;
  asked.spot_usd_oz := case p_source when 'spot' then p_spot end;
  asked.evidence := left(trim(p_note), 2000);
  asked.requested_by := me.id;
  perform app.request_prices(asked);
  return '{"ok": true}';
end $$;

-- Deciding ---------------------------------------------------------------------------------------------------------------

-- Why a request can't be decided on any more; null where it can.
create function app.request_fault(request public.ecom_price_requests) returns text
language sql stable set search_path = '' as $$
  select case when request.id is null then 'bad_request' when request.status = 'expired' then 'expired'
    when request.status <> 'pending' then 'not_pending' when request.created_at < now() - interval '3 days' then 'expired' end
$$;

-- Approves for one of the two sides. With the second one the prices come into force.
create function public.ecom_approve_price(p_id text, p_side text, p_note text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant record := app.price_person();
  for_accounts constant boolean := p_side = 'accounts';
  note constant text := nullif(left(trim(p_note), 2000), '');
  request public.ecom_price_requests;
  fault text;
  complete boolean;
begin
  select * into request from public.ecom_price_requests where id = p_id and tenant_id = app.tenant_id() for update;
  if request.status in ('pending', 'approved')
    and (case p_side when 'accounts' then request.accounts_by when 'ecom' then request.ecom_by end) = me.id
  then
    -- Asked again by a page that got no answer.
    return jsonb_build_object('ok', true, 'applied', request.status = 'approved');
  end if;
  fault := case
    when (p_side in ('accounts', 'ecom')) is not true then 'bad_request'
    when not case when for_accounts then me.for_accounts else me.for_stores end then 'forbidden'
    when app.request_fault(request) is not null then app.request_fault(request)
    when request.requested_by = me.id then 'self_approval'
    when case when for_accounts then request.accounts_by else request.ecom_by end is not null then 'already_approved'
    when me.id in (request.accounts_by, request.ecom_by) then 'same_person'
  end;
  if fault = 'expired' then
    update public.ecom_price_requests set status = 'expired' where id = request.id and status = 'pending';
  end if;
  if fault is not null then
    return jsonb_build_object('ok', false, 'error', fault);
  end if;

  complete := case when for_accounts then request.ecom_by else request.accounts_by end is not null;
  update public.ecom_price_requests set
    status = case when complete then 'approved' else status end,
    accounts_by = case when for_accounts then me.id else accounts_by end,
    accounts_at = case when for_accounts then now() else accounts_at end,
    accounts_note = case when for_accounts then note else accounts_note end,
    ecom_by = case when for_accounts then ecom_by else me.id end,
    ecom_at = case when for_accounts then ecom_at else now() end,
    ecom_note = case when for_accounts then ecom_note else note end
  where id = request.id;
  if complete then
    perform app.set_metal_prices(
      request.tenant_id, request.metal, request.prices, request.source, request.spot_usd_oz);
  end if;
  return jsonb_build_object('ok', true, 'applied', complete);
end $$;

create function public.ecom_reject_price(p_id text, p_reason text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant record := app.price_person();
  request public.ecom_price_requests;
  fault text;
begin
  select * into request from public.ecom_price_requests where id = p_id and tenant_id = app.tenant_id() for update;
  fault := case when not (me.for_accounts or me.for_stores) then 'forbidden'
    when (request.status, request.reject_reason) = ('rejected', left(trim(p_reason), 2000)) then null
    when app.request_fault(request) is not null then app.request_fault(request)
    when coalesce(trim(p_reason), '') = '' then 'reason_required' end;
  if fault is not null then
    return jsonb_build_object('ok', false, 'error', fault);
  end if;
  update public.ecom_price_requests set
    status = 'rejected', reject_reason = left(trim(p_reason), 2000), rejected_at = coalesce(rejected_at, now())
  where id = request.id;
  return '{"ok": true}';
end $$;

-- What the settings say moves prices without anybody asked, so they are for accounting, also at a shared screen.
create function app.check_metal_settings() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not (app.price_person()).for_accounts then
    perform app.refuse();
  end if;
  return new;
end $$;
create trigger by_accounting before insert or update on public.ecom_metal_settings
  for each row when (current_user = 'authenticated') execute function app.check_metal_settings();
