-- Several requests for the price of a metal can wait together, and the market can move it meanwhile. Nobody decides any more on
-- one that is older than what is in force: approved last, it brought back the price of the day before.

drop function app.set_metal_prices(uuid, text, jsonb, text, numeric);
create function app.set_metal_prices(
  p_company uuid, p_metal text, p_prices jsonb, p_source text, p_ounce numeric, p_asked_at timestamptz default now()
) returns void
language plpgsql set search_path = '' as $$
begin
  update public.ecom_price_requests set status = 'expired'
  where tenant_id = p_company and metal = p_metal and status = 'pending' and created_at < p_asked_at;
  insert into public.ecom_metal_current (tenant_id, metal, purity, price_per_gram, price_date, source)
  select p_company, p_metal, purity, (p_prices ->> purity::text)::numeric, app.riyadh_day(), p_source
  from unnest(app.metal_purities(p_metal)) as purity
  on conflict (tenant_id, metal, purity) do update set
    price_per_gram = excluded.price_per_gram, price_date = excluded.price_date, source = excluded.source;
  insert into public.ecom_metal_prices (tenant_id, metal, purity, price_per_gram, source, spot_usd_oz)
  select p_company, p_metal, purity, (p_prices ->> purity::text)::numeric, p_source, p_ounce
  from unnest(app.metal_purities(p_metal)) as purity;
end $$;

-- Why a request can't be decided on any more; null where it can.
create or replace function app.request_fault(request public.ecom_price_requests) returns text
language sql stable set search_path = '' as $$
  select case when request.id is null then 'bad_request'
    when request.status in ('pending', 'expired') and request.created_at < now() - interval '3 days' then 'expired'
    when request.status <> 'pending' then 'not_pending' end
$$;

-- Approves for one of the two sides. With the second one the prices come into force.
create or replace function public.ecom_approve_price(p_id text, p_side text, p_note text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant record := app.price_person();
  for_accounts constant boolean := p_side = 'accounts';
  note constant text := nullif(left(trim(p_note), 2000), '');
  request public.ecom_price_requests;
  fault text;
  complete boolean;
begin
  -- Of two that are approved at the same moment the newer one holds. All lock in one order.
  perform from public.ecom_price_requests where tenant_id = app.tenant_id() and status = 'pending' order by id for update;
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
      request.tenant_id, request.metal, request.prices, request.source, request.spot_usd_oz, request.created_at);
  end if;
  return jsonb_build_object('ok', true, 'applied', complete);
end $$;
