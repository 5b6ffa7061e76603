-- Fixed assets lose value by the month. Each month of an asset is posted once: by whoever is first to press the button, or
-- in the night after it has ended or the asset was entered.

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
  -- Some are older than any document.
  if new.acquisition_date not between '1900-01-01' and '2000-01-01' then
    perform app.check_issue_date(new.acquisition_date);
  end if;
  new.vat_amount := round(new.vat_amount, 2);
  new.disposal_vat := 0;
  new.unsold := '[]';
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

-- Gives back the money that moved with an asset, or with its sales alone ("/sale" behind its id): on a day, or each as a
-- mistake. Where there is any, that takes the approval of finance.
create function app.return_asset_money(p_tenant uuid, p_of text, p_day date default null) returns void
language plpgsql set search_path = '' as $$
begin
  insert into public.cashbox (id, tenant_id, description, amount, method, date, terminal, document_kind, document_id)
  select back, tenant_id, 'إلغاء ' || description, -amount, method, coalesce(p_day, app.day_to_undo(tenant_id, date)), terminal,
    document_kind, document_id
  from public.cashbox as moved
  cross join lateral (select case id when document_id then id || '/void' else replace(id, '/sale', '/unsold') end as back) as it
  where tenant_id = p_tenant and document_id = app.paid_document(p_of) and starts_with(id, p_of)
    and not exists (select from public.cashbox where id = back and tenant_id = p_tenant);
  if found then
    perform app.demand('approve:finance');
  end if;
end $$;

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

-- The months up to a day in which an asset lost value that nobody has posted, and that the opening balances don't hold. One
-- that was entered by mistake loses none. Those of closed periods wait for whoever opens them.
create function app.open_months(asset public.fixed_assets, p_through date)
returns table (period text, amount numeric, closed boolean)
language sql stable set search_path = '' as $$
  select period, amount, coalesce(app.month_end(period) <= locked_through, false)
  from generate_series(
    date_trunc('month', asset.acquisition_date::timestamp),
    least(
      p_through, asset.disposed_at, asset.acquisition_date + make_interval(months => asset.useful_life_months - 1)),
    interval '1 month') as month
  cross join lateral (select to_char(month, 'YYYY-MM') as period) as named
  cross join lateral (select app.depreciation(asset, period) as amount) as lost
  left join public.period_locks as lock on lock.tenant_id = asset.tenant_id
  where amount > 0 and asset.status <> 'cancelled' and (app.month_end(period) <= asset.opened_on) is not true and not exists (
    select from public.depreciation_runs as run
    where run.tenant_id = asset.tenant_id and asset_id = asset.id and run.period = named.period)
$$;

-- Posts all open months of some assets up to a day, and gives what it posted. Each becomes an expense that moves no cash.
create function app.depreciate(p_company uuid, p_assets text[], p_through date, p_category text default null)
returns setof public.depreciation_runs
language plpgsql set search_path = '' as $$
declare
  -- As the company's own people call it, so that its reports find one category.
  category constant text := coalesce(p_category, (
    select expense.category from public.depreciation_runs as run
    join public.expenses as expense on expense.id = run.expense_id and expense.tenant_id = run.tenant_id
    where run.tenant_id = p_company order by run.created_at desc, run.id limit 1), 'إهلاك أصول ثابتة');
  asset public.fixed_assets;
  month record;
  run public.depreciation_runs;
begin
  for asset in
    select * from public.fixed_assets where tenant_id = p_company and id = any (p_assets) order by id for update
  loop
    for month in select * from app.open_months(asset, p_through) where not closed loop
      insert into public.depreciation_runs (id, tenant_id, asset_id, period, amount, expense_id)
      select new_id, p_company, asset.id, month.period, month.amount, new_id
      from cast(gen_random_uuid() as text) as new_id
      returning * into run;
      insert into public.expenses
        (id, tenant_id, description, amount, date, category, method, non_cash, cost_center_id)
      values (
        run.expense_id, p_company, format('%s — %s (%s)', category, asset.name, run.period), run.amount,
        app.month_end(run.period), category, 'non_cash', true, asset.cost_center_id);
      return next run;
    end loop;
  end loop;
end $$;

-- A month of depreciation stands in the journal, and its expense goes with the asset alone.
create function app.keep_depreciation() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  depreciated constant text := (
    select name from public.depreciation_runs as run
    join public.fixed_assets as asset on asset.id = asset_id and asset.tenant_id = run.tenant_id
    where run.tenant_id = old.tenant_id and expense_id = old.id);
begin
  if depreciated is not null then
    raise exception 'expense_of_asset: هذا المصروف إهلاك «%»', depreciated;
  end if;
  return old;
end $$;
create trigger of_asset before delete on public.expenses
  for each row when (current_user = 'authenticated') execute function app.keep_depreciation();

create function app.last_month_end() returns date
language sql stable
return date_trunc('month', app.riyadh_day())::date - 1;

-- Posts the company's assets up to the end of a month, and gives their ids. Those that somebody else has posted are missing
-- among them.
create function public.post_depreciation(p_assets text[], p_period text, p_category text) returns text[]
language plpgsql security definer set search_path = '' as $$
declare
  closed_through constant date := (select locked_through from public.period_locks where tenant_id = app.tenant_id());
begin
  perform app.demand('view:fixed_assets');
  if (p_period || '-01')::date > app.riyadh_day() then
    raise exception 'month_ahead: لم يبدأ شهر % بعد', p_period;
  elsif app.month_end(p_period) <= closed_through then
    raise exception 'period_locked: الفترة المحاسبية مقفلة حتى %', closed_through;
  end if;
  return array(
    select distinct asset_id
    from app.depreciate(app.tenant_id(), p_assets, app.month_end(p_period), p_category) order by asset_id);
end $$;

-- What assets lost before a month that isn't posted: what can be, and what lies in closed periods.
create function public.open_depreciation(p_before text) returns jsonb
language sql stable set search_path = '' set jit = off as $$
  select coalesce(jsonb_agg(open), '[]')
  from (
    select asset.id as asset_id, coalesce(sum(amount) filter (where not closed), 0) as amount,
      coalesce(sum(amount) filter (where closed), 0) as closed
    from public.fixed_assets as asset, app.open_months(asset, (p_before || '-01')::date - 1)
    group by asset.id
  ) as open
$$;

-- The assets that are posted for some months.
create function public.posted_depreciation(p_periods text[]) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('asset_id', asset_id, 'period', period)), '[]')
  from public.depreciation_runs where period = any (p_periods)
$$;

-- Takes an asset out of use today, sold or not. Nobody sells it a second time.
create function public.dispose_asset(
  p_id text, p_amount numeric default null, p_method text default null, p_vat numeric default 0,
  p_terminal text default null, p_edition text default null
) returns public.fixed_assets
language plpgsql security definer set search_path = '' as $$
declare
  asset public.fixed_assets;
begin
  perform app.demand('view:fixed_assets');
  select * into asset from public.fixed_assets where id = p_id and tenant_id = app.tenant_id() for update;
  if asset.status = 'active' and asset.edition = p_edition then
    raise exception 'changed_meanwhile: أُلغي هذا الاستبعاد'; -- a page that got no answer would sell it again
  elsif asset.status = 'active' then
    perform app.check_vat(p_amount, p_vat);
    -- What it lost so far is no loss of its sale.
    perform app.depreciate(asset.tenant_id, array[asset.id], app.last_month_end());
    update public.fixed_assets
    set status = 'disposed', disposed_at = app.riyadh_day(), edition = p_edition,
        disposal_amount = round(p_amount, 2), disposal_method = p_method, disposal_vat = round(coalesce(p_vat, 0), 2)
    where id = p_id returning * into asset;
    perform app.move_asset_money(
      asset, (
        select p_id || '/sale' || case when count(*) > 0 then count(*)::text else '' end from public.cashbox
        where tenant_id = asset.tenant_id and document_id = p_id and starts_with(id, p_id || '/sale')
      ), 'استبعاد أصل ثابت: ', asset.disposal_amount + asset.disposal_vat, p_method, asset.disposed_at,
      p_terminal);
  elsif asset.id is null or asset.status = 'cancelled'
    or (asset.disposal_amount, asset.disposal_method, asset.disposal_vat)
      is distinct from (round(p_amount, 2), p_method, round(coalesce(p_vat, 0), 2))
  then
    raise exception 'asset_gone: الأصل مستبعد من قبل أو محذوف';
  end if;
  return asset;
end $$;

-- Takes back the disposal of an asset that was a mistake, with the money of its sale. The asset loses value again from the
-- month on in which it had gone.
create function public.take_back_disposal(p_id text) returns public.fixed_assets
language plpgsql security definer set search_path = '' as $$
declare
  asset public.fixed_assets;
  sold record;
  day date;
begin
  perform app.demand('view:fixed_assets');
  select * into asset from public.fixed_assets where id = p_id and tenant_id = app.tenant_id() for update;
  if asset.id is null or asset.status = 'cancelled' then
    raise exception 'asset_gone: الأصل محذوف';
  elsif asset.status = 'disposed' then
    select * into sold from app.disposals(asset) where side = 1 order by day desc limit 1;
    day := app.day_to_undo(asset.tenant_id, asset.disposed_at, asset.disposal_vat);
    update public.fixed_assets
    set status = 'active', disposed_at = null, disposal_amount = null, disposal_method = null, disposal_vat = 0,
        unsold = case day when disposed_at then unsold else unsold || jsonb_build_object(
          'sold_on', sold.day, 'taken_back_on', day, 'price', sold.price, 'vat', sold.vat, 'depreciated', sold.depreciated) end
    where id = p_id returning * into asset;
    perform app.return_asset_money(asset.tenant_id, p_id || '/sale', day);
  end if;
  return asset;
end $$;

-- Takes an asset back that was entered by mistake, with all that was posted of it. Where any of that lies in a closed period,
-- the asset stays for the figures of that, and today makes up for it. Gives what is left of it.
create function public.cancel_asset(p_id text) returns setof public.fixed_assets
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  asset public.fixed_assets;
begin
  perform app.demand('view:fixed_assets');
  -- Whoever depreciates it or sells it at this moment comes first.
  select * into asset from public.fixed_assets where id = p_id and tenant_id = company for update;
  if asset.status <> 'cancelled' then
    with undone as (
      delete from public.depreciation_runs
      where tenant_id = company and asset_id = p_id
        and app.day_to_undo(company, app.month_end(period)) = app.month_end(period)
      returning expense_id
    )
    delete from public.expenses where tenant_id = company and id in (select expense_id from undone);
    if exists (select from public.depreciation_runs where tenant_id = company and asset_id = p_id)
      or exists (select from app.entry_of(asset) where app.day_to_undo(company, day) <> day)
    then
      perform public.take_back_disposal(p_id);
      perform app.take_back_expense(expense_id)
      from public.depreciation_runs where tenant_id = company and asset_id = p_id;
      update public.fixed_assets set status = 'cancelled', disposed_at = app.riyadh_day() where id = p_id;
      perform app.return_asset_money(company, p_id, app.riyadh_day());
    else
      delete from public.fixed_assets where id = p_id;
      perform app.return_asset_money(company, p_id);
    end if;
  end if;
  return query select * from public.fixed_assets where id = p_id and tenant_id = company;
end $$;

-- At night -----------------------------------------------------------------------------------------------------------

-- The assets of which a month has ended that isn't posted. What falls into a closed period waits for whoever opens it.
create function app.assets_behind() returns table (company uuid, assets text[])
language sql stable set search_path = '' as $$
  select tenant_id, array_agg(id)
  from public.fixed_assets as asset
  where exists (select from app.open_months(asset, app.last_month_end()) where not closed)
  group by tenant_id order by tenant_id
$$;

create function app.depreciate_ended_months(p_company uuid, p_assets text[]) returns void
language plpgsql set search_path = '' as $$
begin
  perform app.depreciate(p_company, p_assets, app.last_month_end());
exception when others then
  -- It is due again tomorrow. Other companies aren't to wait for it.
  raise warning 'depreciation of %: %', p_company, sqlerrm;
end $$;

-- Every day at half past three in the morning in Riyadh, so that a night without power is made up for.
select app.schedule_job('depreciation', '30 0 * * *', $job$
  do $$
  declare
    work record;
  begin
    for work in select * from app.assets_behind() loop
      perform app.depreciate_ended_months(work.company, work.assets);
      commit;
    end loop;
  end $$
$job$);
