-- Fixed assets lose value by the month. Each month of an asset is posted once: by whoever is first to press the button, or
-- in the night after it has ended.

-- An asset is bought before it is sold (dispose_asset).
create policy in_use on public.fixed_assets as restrictive for insert to authenticated
  with check (status = 'active' and num_nonnulls(disposed_at, disposal_amount, disposal_method) = 0);

-- Money that moves with an asset: its price when it is bought, and what it is sold for. ---------------------------------

-- VAT stands beside an amount, and is none of the asset's cost or price.
create function app.check_vat(p_amount numeric, p_vat numeric) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if (coalesce(p_vat, 0) between 0 and case when p_amount > 0 then app.vat_on(p_amount) + 0.01 else 0 end) is not true then
    raise exception 'vat_above_rate: الضريبة أكبر من % % من المبلغ', app.vat_rate(), '%' using errcode = 'check_violation';
  end if;
end $$;

create function app.check_asset() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.vat_amount := round(new.vat_amount, 2);
  new.disposal_vat := 0;
  if new.payment_method = 'before' or new.opened_on is not null and new.payment_method in ('cash', 'bank') then
    new.payment_method := 'before'; -- the opening balances hold what was left of the money
    new.vat_amount := 0;
  end if;
  perform app.check_vat(new.cost, new.vat_amount);
  return new;
end $$;
create trigger paid before insert on public.fixed_assets for each row execute function app.check_asset(); -- after "opened"

create function app.move_asset_money(
  asset public.fixed_assets, p_id text, p_words text, p_amount numeric, p_method text, p_day date, p_terminal text
) returns void
language sql set search_path = '' as $$
  insert into public.cashbox (id, tenant_id, description, amount, method, date, terminal, document_kind, document_id)
  select p_id, asset.tenant_id, p_words || asset.name, p_amount, p_method, p_day, nullif(trim(p_terminal), ''),
    'fixed_assets', asset.id
  where p_method in ('cash', 'bank') and p_amount <> 0
$$;

-- Gives back what was paid for an asset, and what it was sold for, on the same days.
create function app.return_asset_money(p_tenant uuid, p_asset text) returns void
language sql set search_path = '' as $$
  insert into public.cashbox (id, tenant_id, description, amount, method, date, terminal, document_kind, document_id)
  select p_asset || case id when p_asset then '/void' else '/unsold' end, tenant_id, 'إلغاء ' || description, -amount, method,
    date, terminal, document_kind, document_id
  from public.cashbox where tenant_id = p_tenant and id in (p_asset, p_asset || '/sale')
$$;

create function app.pay_for_asset() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.move_asset_money(
    new, new.id, 'أصل ثابت: ', -round(new.cost, 2) - new.vat_amount, new.payment_method, new.acquisition_date, new.terminal);
  return null;
end $$;
create trigger payment after insert on public.fixed_assets -- after "journal", in whose entry it takes its place
  for each row execute function app.pay_for_asset();

-- What an asset loses in a month, "YYYY-MM". The first months lose the same, and the last one of its life what is left.
-- Pages show it before it is posted (depreciation.ts).
create function app.depreciation(asset public.fixed_assets, p_period text) returns numeric
language plpgsql immutable set search_path = '' as $$
declare
  bought constant date := date_trunc('month', asset.acquisition_date);
  age constant integer := app.months_between(bought, (p_period || '-01')::date);
  last_age constant integer := asset.useful_life_months - 1;
  gone_age constant integer := case asset.status when 'disposed' then app.months_between(bought, asset.disposed_at) end;
  base constant numeric := greatest(round(asset.cost - coalesce(asset.salvage_value, 0), 2), 0);
  monthly constant numeric := round(base / asset.useful_life_months, 2);
  rest constant numeric := base - monthly * age;
begin
  if (age between 0 and last_age and age < coalesce(gone_age, age + 1)) is not true then
    return 0;
  end if;
  return greatest(case age when last_age then rest else least(monthly, rest) end, 0);
end $$;

create function app.months_between(p_from date, p_to date) returns integer
language sql immutable set search_path = '' as $$
  select ((extract(year from p_to) - extract(year from p_from)) * 12
    + extract(month from p_to) - extract(month from p_from))::integer
$$;

-- Posts a month of some assets, unless it is posted already or stands in the opening balances, and gives what it posted.
-- Each becomes an expense that moves no cash.
create function app.depreciate(p_company uuid, p_assets text[], p_period text, p_category text)
returns setof public.depreciation_runs
language plpgsql set search_path = '' as $$
declare
  asset public.fixed_assets;
  run public.depreciation_runs;
begin
  for asset in
    select * from public.fixed_assets where tenant_id = p_company and id = any (p_assets) order by id for update
  loop
    insert into public.depreciation_runs (id, tenant_id, asset_id, period, amount, expense_id)
    select new_id, p_company, asset.id, p_period, amount, new_id
    from app.depreciation(asset, p_period) as amount, cast(gen_random_uuid() as text) as new_id
    where amount > 0 and (app.month_end(p_period) <= asset.opened_on) is not true
    on conflict (tenant_id, asset_id, period) do nothing
    returning * into run;
    continue when not found;

    insert into public.expenses
      (id, tenant_id, description, amount, date, category, method, non_cash, cost_center_id)
    values (
      run.expense_id, p_company, format('%s — %s (%s)', p_category, asset.name, p_period), run.amount,
      app.month_end(p_period), p_category, 'non_cash', true, asset.cost_center_id);
    return next run;
  end loop;
end $$;

-- Posts a month of the company's assets, and gives their ids. Those that somebody else has posted are missing among them.
create function public.post_depreciation(p_assets text[], p_period text, p_category text) returns text[]
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('view:fixed_assets');
  if (p_period || '-01')::date > (now() at time zone 'Asia/Riyadh')::date then
    raise exception 'month_ahead: لم يبدأ شهر % بعد', p_period;
  end if;
  return array(select asset_id from app.depreciate(app.tenant_id(), p_assets, p_period, p_category));
end $$;

-- The assets that are posted for some months.
create function public.posted_depreciation(p_periods text[]) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('asset_id', asset_id, 'period', period)), '[]')
  from public.depreciation_runs where period = any (p_periods)
$$;

-- Takes an asset out of use today, sold or not. Nobody sells it a second time.
create function public.dispose_asset(
  p_id text, p_amount numeric default null, p_method text default null, p_vat numeric default 0,
  p_terminal text default null
) returns public.fixed_assets
language plpgsql security definer set search_path = '' as $$
declare
  asset public.fixed_assets;
begin
  perform app.demand('view:fixed_assets');
  select * into asset from public.fixed_assets where id = p_id and tenant_id = app.tenant_id() for update;
  if asset.status = 'active' then
    perform app.check_vat(p_amount, p_vat);
    update public.fixed_assets
    set status = 'disposed', disposed_at = (now() at time zone 'Asia/Riyadh')::date,
        disposal_amount = round(p_amount, 2), disposal_method = p_method, disposal_vat = round(coalesce(p_vat, 0), 2)
    where id = p_id returning * into asset;
    perform app.move_asset_money(
      asset, p_id || '/sale', 'استبعاد أصل ثابت: ', asset.disposal_amount + asset.disposal_vat, p_method, asset.disposed_at,
      p_terminal);
  elsif asset.id is null
    or (asset.disposal_amount, asset.disposal_method, asset.disposal_vat)
      is distinct from (round(p_amount, 2), p_method, round(coalesce(p_vat, 0), 2))
  then
    raise exception 'asset_gone: الأصل مستبعد من قبل أو محذوف';
  end if;
  return asset;
end $$;

-- Takes an asset back that was entered by mistake, with all that was posted of it.
create function public.cancel_asset(p_id text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:fixed_assets');
  -- Whoever depreciates it or sells it at this moment comes first.
  perform from public.fixed_assets where id = p_id and tenant_id = company for update;
  with undone as (
    delete from public.depreciation_runs where tenant_id = company and asset_id = p_id returning expense_id
  )
  delete from public.expenses where tenant_id = company and id in (select expense_id from undone);
  delete from public.fixed_assets where tenant_id = company and id = p_id;
  if not found then
    return;
  end if;
  perform app.return_asset_money(company, p_id);
end $$;

-- At night -----------------------------------------------------------------------------------------------------------

-- Months that have ended since the assets were entered, and aren't posted. Earlier ones may stand in the books already
-- with which the company began, and what falls into a closed period waits for whoever opens it.
create function app.ended_months() returns table (company uuid, period text, assets text[])
language sql stable set search_path = '' as $$
  select asset.tenant_id, to_char(month, 'YYYY-MM') as period, array_agg(asset.id)
  from public.fixed_assets as asset
  left join public.period_locks as lock on lock.tenant_id = asset.tenant_id
  cross join lateral generate_series(
    date_trunc('month', asset.created_at at time zone 'Asia/Riyadh'),
    date_trunc('month', now() at time zone 'Asia/Riyadh') - interval '1 month', interval '1 month') as month
  where not exists (
      select from public.depreciation_runs as run
      where run.tenant_id = asset.tenant_id and asset_id = asset.id and run.period = to_char(month, 'YYYY-MM'))
    and app.month_end(to_char(month, 'YYYY-MM')) > greatest(locked_through, opened_on, '-infinity')
    and app.depreciation(asset, to_char(month, 'YYYY-MM')) > 0
  group by asset.tenant_id, month
  order by asset.tenant_id, month
$$;

create function app.depreciate_ended_month(p_company uuid, p_assets text[], p_period text) returns void
language plpgsql set search_path = '' as $$
declare
  -- As the company's own people call it, so that its reports find one category.
  category constant text := (
    select expense.category from public.depreciation_runs as run
    join public.expenses as expense on expense.id = run.expense_id and expense.tenant_id = run.tenant_id
    where run.tenant_id = p_company order by run.created_at desc, run.id limit 1);
begin
  perform app.depreciate(p_company, p_assets, p_period, coalesce(category, 'إهلاك أصول ثابتة'));
exception when others then
  -- It is due again tomorrow. Other companies aren't to wait for it.
  raise warning 'depreciation of %, %: %', p_company, p_period, sqlerrm;
end $$;

-- Every day at half past three in the morning in Riyadh, so that a night without power is made up for.
select app.schedule_job('depreciation', '30 0 * * *', $job$
  do $$
  declare
    work record;
  begin
    for work in select * from app.ended_months() loop
      perform app.depreciate_ended_month(work.company, work.assets, work.period);
      commit;
    end loop;
  end $$
$job$);
