-- Who shares the operator's profit, and what each got and took.

create table public.platform_partners (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  name text not null check (trim(name) <> ''),
  share_percent numeric not null check (share_percent between 0 and 100 and share_percent = round(share_percent, 2)),
  note text,
  sort integer not null default 0,
  active boolean not null default true
);
select app.platform_table('platform_partners');
revoke insert, update, delete on public.platform_partners from authenticated;
grant insert (id, name, share_percent, sort), update (share_percent, active) on public.platform_partners to authenticated;

create table public.platform_profit_periods (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  label text not null check (trim(label) <> ''),
  period_from date not null,
  period_to date not null,
  revenue_net numeric not null,
  expenses_net numeric not null,
  profit numeric not null,
  reserve_percent numeric not null default 0 check (reserve_percent between 0 and 100),
  reserve_amount numeric not null,
  distributable numeric not null,
  split jsonb not null, -- what each partner gets, as it was worked out with the draft
  status text not null default 'draft' check (status in ('draft', 'closed')),
  -- No day's profit is shared twice. A period that ends before it begins holds no day.
  constraint closed_periods_overlap exclude using gist (
    daterange(period_from, greatest(period_from, period_to + 1)) with &&) where (status = 'closed')
);
select app.platform_table('platform_profit_periods');
revoke insert, update on public.platform_profit_periods from authenticated;

create function app.keep_closed_period() returns trigger
language plpgsql set search_path = '' as $$
begin
  if old.status = 'closed' then
    raise exception 'closed_period_stays';
  end if;
  return old;
end $$;
create trigger closed_stays before delete on public.platform_profit_periods
  for each row execute function app.keep_closed_period();

-- Movements of the partners' accounts: above 0 what they are owed. They are never changed; another one corrects them.
create table public.platform_partner_ledger (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default clock_timestamp(), -- the order in which a day's movements came
  partner_id text not null references public.platform_partners (id),
  entry_date date not null,
  kind text not null check (kind in ('profit_share', 'withdrawal', 'contribution', 'adjustment')),
  amount numeric not null check (amount <> 0 and amount = round(amount, 2)),
  method text check (method in ('bank_transfer', 'card', 'cash', 'other')),
  reference text,
  note text,
  period_id text references public.platform_profit_periods (id), -- the closed period that a profit share comes from
  created_by text default auth.jwt() ->> 'email',
  check (kind <> 'withdrawal' or amount < 0),
  check (kind <> 'contribution' or amount > 0),
  constraint share_of_period check ((kind = 'profit_share') = (period_id is not null))
);
select app.platform_table('platform_partner_ledger');
revoke insert, update, delete on public.platform_partner_ledger from authenticated;
grant insert (id, partner_id, entry_date, kind, amount, method, reference, note) on public.platform_partner_ledger
  to authenticated;
create trigger paid_by_now before insert on public.platform_partner_ledger
  for each row execute function app.check_paid_day('entry_date');
create index on public.platform_partner_ledger (partner_id, entry_date, created_at);
create index on public.platform_partner_ledger (period_id);

-- The profit of a period, what is held back of it, and what each active partner gets. A loss isn't shared. What rounding
-- leaves goes to the largest share.
create function app.profit_period(p_from date, p_to date, p_reserve_percent numeric, p_vat_effective text)
returns public.platform_profit_periods
language plpgsql stable set search_path = '' as $$
declare
  period public.platform_profit_periods;
begin
  period.period_from := p_from;
  period.period_to := p_to;
  select coalesce(sum(revenue - credits), 0), coalesce(sum(expenses), 0) into period.revenue_net, period.expenses_net
  from jsonb_to_recordset(public.platform_month_sums(p_from, p_to, p_vat_effective))
    as month (revenue numeric, credits numeric, expenses numeric);
  period.profit := period.revenue_net - period.expenses_net;
  period.reserve_percent := coalesce(p_reserve_percent, 0);
  period.reserve_amount := round(greatest(period.profit, 0) * period.reserve_percent / 100, 2);
  period.distributable := greatest(period.profit, 0) - period.reserve_amount;

  with shares as (
    select *, round(period.distributable * share_percent / 100, 2) as amount
    from public.platform_partners where active and share_percent > 0
  ), ranked as (
    select *, row_number() over (order by share_percent desc, sort, created_at, id) = 1 as largest,
      abs(sum(share_percent) over () - 100) < 0.005 as complete, period.distributable - sum(amount) over () as rest
    from shares
  )
  select coalesce(jsonb_agg(
    jsonb_build_object('partner_id', id, 'name', name, 'share_percent', share_percent,
      'amount', amount + case when largest and complete then rest else 0 end)
    order by sort, created_at, id), '[]')
  into period.split from ranked;
  return period;
end $$;

-- What a period would come to, before anybody stores it.
create function public.platform_profit_preview(p_from date, p_to date, p_reserve_percent numeric, p_vat_effective text)
returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return to_jsonb(app.profit_period(p_from, p_to, p_reserve_percent, p_vat_effective));
end $$;

-- Stores a period with its figures as they stand today. Whoever sends it again after a lost answer stores it once.
create function public.platform_draft_profit_period(
  p_id text, p_label text, p_from date, p_to date, p_reserve_percent numeric, p_vat_effective text
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  period public.platform_profit_periods;
begin
  perform app.demand_operator();
  perform app.lock_id(p_id);
  if exists (select from public.platform_profit_periods where id = p_id) then
    return;
  end if;
  period := app.profit_period(p_from, p_to, p_reserve_percent, p_vat_effective);
  if (select abs(sum((share ->> 'share_percent')::numeric) - 100) < 0.005 from jsonb_array_elements(period.split) as share)
    is not true
  then
    raise exception 'shares_not_complete';
  end if;
  period.id := p_id;
  period.created_at := now();
  period.label := trim(p_label);
  period.status := 'draft';
  insert into public.platform_profit_periods select period.*;
  perform app.owner_audit('period_draft', period.label, jsonb_build_object('profit', period.profit));
end $$;

-- Closes a period for good, and books each partner's share to their account. What isn't right any more by then is drafted anew;
-- what is closed already stays as it is.
create function public.platform_close_profit_period(p_id text, p_vat_effective text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  period public.platform_profit_periods;
begin
  perform app.demand_operator();
  -- One closing after the other, so that the later one sees which days are taken.
  perform pg_advisory_xact_lock('public.platform_profit_periods'::regclass::integer, 0);
  select * into period from public.platform_profit_periods where id = p_id for update;
  if period.status = 'closed' then
    return;
  elsif period.id is null then
    raise exception 'period_is_gone';
  elsif period.period_to >= app.riyadh_day(now()) then
    raise exception 'period_not_over: %', period.period_to;
  elsif exists (
    select from jsonb_to_recordset(period.split) as share (partner_id text, share_percent numeric)
    full join (select id, share_percent from public.platform_partners where active and share_percent > 0) as partner
      on partner.id = partner_id
    where partner.share_percent is distinct from share.share_percent)
  then
    raise exception 'shares_have_changed';
  elsif period.profit <> (
    app.profit_period(period.period_from, period.period_to, period.reserve_percent, p_vat_effective)).profit
  then
    raise exception 'profit_has_changed';
  end if;
  update public.platform_profit_periods set status = 'closed' where id = p_id;
  insert into public.platform_partner_ledger (partner_id, entry_date, kind, amount, reference, period_id)
  select partner_id, period.period_to, 'profit_share', amount, period.label, p_id
  from jsonb_to_recordset(period.split) as share (partner_id text, amount numeric) where amount <> 0;
  perform app.owner_audit('period_close', period.label, jsonb_build_object('distributable', period.distributable));
end $$;

-- Periods whose profit the books have changed since it was stored: what each comes to by now.
create function public.platform_changed_periods(p_vat_effective text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    with bounds as (
      select min(period_from) as first_day, max(period_to) as last_day from public.platform_profit_periods
    ), days as (
      select day, sum(revenue - credits - expenses) as profit
      from bounds cross join lateral app.book_days(first_day, last_day, p_vat_effective)
      where first_day is not null group by day
    ), periods as (
      select id, period.profit as stored, coalesce(sum(days.profit), 0) as profit
      from public.platform_profit_periods as period left join days on day between period_from and period_to group by id
    )
    select coalesce(jsonb_object_agg(id, profit), '{}') from periods where profit <> stored);
end $$;
