-- Landlords: their properties, the units in them, who rents them, and what he owes when. Who rents is told to those alone who
-- manage it. Rent that is collected here isn't in the books, and an instalment is no tax invoice.

create table public.re_properties (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null check (trim(name) <> ''),
  city text,
  address text,
  kind text not null default 'residential' check (kind in ('residential', 'commercial', 'mixed')),
  notes text,
  unique (tenant_id, id)
);
select app.sector_table('re_properties', 'realestate');
create unique index on public.re_properties (tenant_id, lower(trim(name)));

create table public.re_units (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  property_id text not null,
  unit_no text not null check (trim(unit_no) <> ''),
  kind text not null default 'apartment' check (kind in ('apartment', 'villa', 'shop', 'office', 'warehouse', 'land')),
  area_m2 numeric check (area_m2 >= 0),
  list_rent numeric not null default 0 check (list_rent >= 0), -- a month
  active boolean not null default true,
  unique (tenant_id, id),
  -- The names of these references, and of the index below, are the codes by which pages know what stands in the way.
  constraint property_has_units
    foreign key (tenant_id, property_id) references public.re_properties (tenant_id, id) deferrable
);
select app.sector_table('re_units', 'realestate');
create unique index unit_no_taken on public.re_units (tenant_id, property_id, lower(trim(unit_no)));

-- Those who rent.
create table public.re_tenants (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  name text not null check (trim(name) <> ''),
  phone text,
  id_no text, -- national ID or commercial registration
  notes text,
  unique (tenant_id, id)
);
select app.sector_table('re_tenants', 'realestate', readers => '{view:realestate}');
create index on public.re_tenants (tenant_id, name, id);

create table public.re_leases (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  unit_id text not null,
  renter_id text not null,
  -- As they were when it was made.
  unit_label text,
  renter_name text,
  start_date date not null,
  months integer not null check (months between 1 and 120),
  end_date date not null, -- its last day
  monthly_rent numeric not null check (monthly_rent > 0),
  frequency text not null check (frequency in ('monthly', 'quarterly', 'semiannual', 'annual')),
  deposit numeric(17, 2) not null default 0 check (deposit >= 0),
  vat_applies boolean not null default false,
  status text not null default 'active' check (status in ('active', 'ended', 'cancelled')),
  notes text,
  unique (tenant_id, id),
  constraint unit_has_leases
    foreign key (tenant_id, unit_id) references public.re_units (tenant_id, id) deferrable,
  constraint renter_has_leases
    foreign key (tenant_id, renter_id) references public.re_tenants (tenant_id, id) deferrable
);
select app.tenant_table('re_leases', writers => '{procedures}', readers => '{view:realestate}');
select app.own_ids('re_leases');
create index on public.re_leases (tenant_id, start_date desc, id);
create index on public.re_leases (tenant_id, unit_id, status);
create index on public.re_leases (tenant_id, renter_id);

create table public.re_installments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  lease_id text not null,
  unit_label text,
  renter_name text,
  seq integer not null, -- 1, 2, … in due order
  due_date date not null,
  amount numeric(17, 2) not null check (amount > 0), -- before VAT
  vat numeric(17, 2) not null,
  total numeric(17, 2) not null,
  paid_amount numeric(17, 2) not null default 0 check (paid_amount between 0 and total),
  payment_method text check (payment_method in ('cash', 'card', 'transfer', 'cheque')), -- of the latest payment
  paid_at timestamptz, -- the moment of the latest payment
  unique (tenant_id, id),
  unique (tenant_id, lease_id, seq),
  foreign key (tenant_id, lease_id) references public.re_leases (tenant_id, id) on delete cascade
);
select app.tenant_table('re_installments', writers => '{procedures}', readers => '{view:realestate}');
create index on public.re_installments (tenant_id, due_date, id);
create index on public.re_installments (tenant_id, due_date, id) where paid_amount < total;
create index on public.re_installments (tenant_id, paid_at);

-- What was collected, by the id that the page gave it, so that it counts once however often it is sent.
create table app.rent_receipts (
  tenant_id uuid not null,
  id text not null,
  installment_id text not null,
  amount numeric not null,
  method text not null,
  primary key (tenant_id, id),
  foreign key (tenant_id, installment_id) references public.re_installments (tenant_id, id) on delete cascade
);
select app.cover_columns('rent_receipts');
create index on app.rent_receipts (tenant_id, installment_id);

-- Lets a unit, together with the schedule of its rent. Its page shows the same schedule before (rentSchedule.ts). The
-- amounts come to what the whole term costs: the last one takes what rounding leaves.
create function public.create_lease(p_lease jsonb) returns public.re_leases
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  lease public.re_leases := jsonb_populate_record(null::public.re_leases, p_lease);
  stored public.re_leases;
  step constant integer := case lease.frequency
    when 'monthly' then 1 when 'quarterly' then 3 when 'semiannual' then 6 when 'annual' then 12 end;
  count constant integer := lease.months / step;
  rent constant numeric := round(lease.monthly_rent * step, 2);
  last_rent constant numeric := round(lease.monthly_rent * lease.months, 2) - rent * (count - 1);
begin
  perform app.demand_editor('realestate');
  lease.tenant_id := company;
  lease.created_at := now();
  lease.end_date := (lease.start_date + make_interval(months => lease.months))::date - 1;
  lease.deposit := round(coalesce(lease.deposit, 0), 2);
  lease.vat_applies := coalesce(lease.vat_applies, false);
  lease.status := 'active';
  lease.notes := nullif(trim(lease.notes), '');
  stored := app.already_stored(lease, 'unit_label', 'renter_name', 'status');
  if stored.id is not null then
    return stored;
  elsif (lease.months % step = 0) is not true then
    raise exception 'lease_uneven: المدة لا تقبل القسمة على دورية السداد';
  end if;

  select name into lease.renter_name from public.re_tenants where id = lease.renter_id and tenant_id = company;
  if not found then
    raise exception 'renter_gone: لم يعد المستأجر في السجل';
  end if;
  -- One lease of a unit after the other, so that the next one sees this.
  select property.name || ' · ' || unit_no into lease.unit_label
  from public.re_units as unit
  join public.re_properties as property on property.id = property_id and property.tenant_id = company
  where unit.id = lease.unit_id and unit.tenant_id = company and active for no key update of unit;
  if not found then
    raise exception 'unit_gone: لم تعد الوحدة متاحة للتأجير';
  elsif exists (
    select from public.re_leases
    where tenant_id = company and unit_id = lease.unit_id and status = 'active'
      and start_date <= lease.end_date and end_date >= lease.start_date)
  then
    raise exception 'unit_leased: الوحدة مؤجرة في هذه الفترة';
  end if;

  insert into public.re_leases values (lease.*) returning * into stored;
  insert into public.re_installments (lease_id, unit_label, renter_name, seq, due_date, amount, vat, total)
  select lease.id, lease.unit_label, lease.renter_name, place,
    lease.start_date + make_interval(months => (place - 1) * step), amount, vat, amount + vat
  from generate_series(1, count) as place
  cross join lateral (select case when place < count then rent else last_rent end as amount) as part
  cross join lateral (select case when lease.vat_applies then app.vat_on(amount) else 0 end as vat) as tax;
  return stored;
end $$;

-- Ends a lease or calls it off; either is final. What is still owed stays owed.
create function public.move_lease(p_id text, p_status text) returns public.re_leases
language plpgsql security definer set search_path = '' as $$
declare
  lease public.re_leases;
begin
  perform app.demand_editor('realestate');
  select * into lease from public.re_leases where id = p_id and tenant_id = app.tenant_id() for no key update;
  if lease.status = p_status then
    return lease; -- Sent again by a page that got no answer, or by a colleague.
  elsif (lease.status = 'active' and p_status in ('ended', 'cancelled')) is not true then
    raise exception 'lease_moved: تغيّرت حالة العقد';
  end if;
  update public.re_leases set status = p_status where id = p_id returning * into lease;
  return lease;
end $$;

-- Deletes a lease of which nothing was collected, with its schedule.
create function public.delete_lease(p_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand_editor('realestate');
  -- Whoever collects rent holds the lease meanwhile.
  perform from public.re_leases where id = p_id and tenant_id = app.tenant_id() for update;
  if exists (
    select from public.re_installments where lease_id = p_id and tenant_id = app.tenant_id() and paid_amount > 0)
  then
    raise exception 'lease_collected: حُصّل إيجار من هذا العقد';
  end if;
  delete from public.re_leases where id = p_id and tenant_id = app.tenant_id();
end $$;

-- Books what a renter pays of an instalment, under an id that the page gives the payment. Two payments at the same moment
-- both count, and nobody pays more than he owes.
create function public.collect_rent(p_receipt text, p_installment text, p_amount numeric, p_method text)
returns public.re_installments
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  paid constant numeric := round(p_amount, 2);
  due public.re_installments;
  receipt app.rent_receipts;
begin
  perform app.demand_editor('realestate');
  perform app.lock_id(p_receipt);
  perform from public.re_leases
  where tenant_id = company and id = (
    select lease_id from public.re_installments where id = p_installment and tenant_id = company)
  for key share;
  select * into due from public.re_installments where id = p_installment and tenant_id = company for update;
  if due.id is null then
    raise exception 'rent_gone: حُذف عقد هذا القسط';
  end if;
  select * into receipt from app.rent_receipts where id = p_receipt and tenant_id = company;
  if receipt.id is not null then
    if (receipt.installment_id, receipt.amount, receipt.method) is distinct from (due.id, paid, p_method) then
      raise exception 'saved_before: حُفظ من قبل دون آخر تعديل';
    end if;
    return due;
  elsif due.paid_amount = due.total then
    raise exception 'rent_settled: القسط مسدد بالكامل';
  elsif (paid > 0) is not true then
    raise exception 'no_rent_amount: أدخل مبلغًا صحيحًا';
  elsif paid > due.total - due.paid_amount then
    raise exception 'rent_above_owed: المبلغ أكبر من المتبقي، وهو %', due.total - due.paid_amount;
  end if;
  update public.re_installments
  set paid_amount = due.paid_amount + paid, payment_method = p_method, paid_at = now()
  where id = due.id returning * into due;
  insert into app.rent_receipts values (company, p_receipt, due.id, paid, p_method);
  return due;
end $$;

-- Lists and figures ----------------------------------------------------------------------------------------------------

-- The units with the names of their properties, and whether somebody rents them today.
create view app.property_units with (security_invoker = true) as
select property.name as property_name, exists (
  select from public.re_leases as lease
  where lease.tenant_id = unit.tenant_id and unit_id = unit.id and lease.status = 'active'
    and app.riyadh_day() between start_date and end_date) as leased, unit.*
from public.re_units as unit
join public.re_properties as property on property.id = property_id and property.tenant_id = unit.tenant_id;

-- The instalments with what is left of each, and where it stands today.
create view app.due_rent with (security_invoker = true) as
select
  total - paid_amount as remaining,
  case
    when paid_amount >= total then 'paid'
    when due_date < today then case when paid_amount > 0 then 'partial_overdue' else 'overdue' end
    when paid_amount > 0 then 'partial'
    else 'upcoming'
  end as state,
  installment.*
from public.re_installments as installment
cross join lateral (select app.riyadh_day() as today) as known;

-- Leases with what is still open of their rent, which stays so when they end.
create view app.listed_leases with (security_invoker = true) as
select open_count, open_amount, lease.*
from public.re_leases as lease
cross join lateral (
  select count(*) as open_count, coalesce(sum(total - paid_amount), 0) as open_amount
  from public.re_installments as installment
  where installment.tenant_id = lease.tenant_id and lease_id = lease.id and paid_amount < total
) as rent;
grant select on app.property_units, app.due_rent, app.listed_leases to authenticated, service_role;

-- A page of the units, by their numbers; a form that looks for one to let asks for those in use.
create function public.units_page(
  p_q text default null, -- part of the number or of the property's name
  p_active boolean default null, p_leased boolean default null, p_limit integer default 50, p_offset integer default 0,
  p_sort text default null, p_dir text default 'asc', p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return app.list_page(
    'app.property_units',
    format('(%L::boolean is null or active = %1$L) and (%L::boolean is null or leased = %2$L) and ', p_active, p_leased)
      || app.holds_typed(p_q, 'property_name || '' · '' || unit_no'),
    app.sorted_by(p_sort, p_dir, 'unit_no', 'property_name', 'kind', 'area_m2', 'list_rent', 'leased') || 'unit_no',
    p_limit, p_offset, p_sums);
end $$;

create function public.renters_page(
  p_q text default null, -- part of the name, the phone number or the identity number
  p_limit integer default 50, p_offset integer default 0,
  p_sort text default null, p_dir text default 'asc', p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return app.list_page(
    'public.re_tenants', app.holds_typed(p_q, 'name', 'phone', 'id_no'),
    app.sorted_by(p_sort, p_dir, 'name', 'phone', 'id_no', 'created_at') || 'name', p_limit, p_offset, p_sums);
end $$;

-- A page of the leases, the latest start first; of all, or of those that run today.
create function public.leases_page(
  p_q text default null, -- part of the renter's name or of the unit
  p_current boolean default false, p_limit integer default 50, p_offset integer default 0,
  p_sort text default null, p_dir text default 'asc', p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  return app.list_page(
    'app.listed_leases',
    case when p_current then format('status = ''active'' and %L between start_date and end_date and ', today) else '' end
      || app.holds_typed(p_q, 'renter_name', 'unit_label'),
    app.sorted_by(p_sort, p_dir, 'unit_label', 'renter_name', 'start_date', 'end_date', 'monthly_rent', 'status')
      || 'start_date desc',
    p_limit, p_offset, p_sums);
end $$;

-- A page of the instalments, the earliest first: 'all_open', 'overdue', those of this 'month' that are open, 'paid', 'every',
-- or those of which something was 'collected' this month.
create function public.rent_page(
  p_filter text default 'all_open', p_q text default null, -- part of the renter's name or of the unit
  p_limit integer default 50, p_offset integer default 0,
  p_sort text default null, p_dir text default 'asc', p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  month constant date := date_trunc('month', today);
  next_month constant date := month + interval '1 month';
begin
  return app.list_page(
    'app.due_rent',
    case p_filter
      when 'every' then 'true'
      when 'paid' then 'paid_amount >= total'
      when 'overdue' then format('paid_amount < total and due_date < %L', today)
      when 'month' then format('paid_amount < total and due_date >= %L and due_date < %L', month, next_month)
      when 'collected' then format(
        'paid_at >= %L and paid_at < %L', app.day_start(month), app.day_start(next_month))
      else 'paid_amount < total'
    end || ' and ' || app.holds_typed(p_q, 'renter_name', 'unit_label'),
    app.sorted_by(p_sort, p_dir, 'due_date', 'renter_name', 'unit_label', 'total', 'paid_amount', 'remaining', 'state')
      || 'due_date',
    p_limit, p_offset, p_sums);
end $$;

-- What the landlord looks at in the morning: what stands empty, what this month brings, who is late, and which leases end
-- within sixty days.
create function public.realestate_figures() returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  month constant date := date_trunc('month', today);
  next_month constant date := month + interval '1 month';
  answer jsonb;
begin
  with current as materialized (
    select * from public.re_leases
    where tenant_id = company and status = 'active' and start_date <= today and end_date >= today
  ),
  units as (
    select count(*) as units, count(*) filter (where id in (select unit_id from current)) as occupied
    from public.re_units where tenant_id = company and active
  ),
  expiring as materialized (
    select id, unit_label, renter_name, end_date from current
    where end_date <= today + 60
      and exists (select from public.re_units where tenant_id = company and id = unit_id and active)
  ),
  owed as materialized (
    select id, renter_name, unit_label, due_date, total - paid_amount as remaining from public.re_installments
    where tenant_id = company and paid_amount < total and due_date < next_month
  )
  select jsonb_build_object(
    'empty', units = 0 and not exists (select from public.re_units where tenant_id = company)
      and not exists (select from public.re_leases where tenant_id = company),
    'units', units, 'occupied', occupied,
    'contractedMonthly', (select round(coalesce(sum(monthly_rent), 0), 2) from current),
    'dueMonthAmount', (select coalesce(sum(remaining), 0) from owed where due_date >= month),
    'overdueCount', (select count(*) from owed where due_date < today),
    'overdueAmount', (select coalesce(sum(remaining), 0) from owed where due_date < today),
    'collectedMonth', (
      select coalesce(sum(paid_amount), 0) from public.re_installments
      where tenant_id = company
        and paid_at >= app.day_start(month) and paid_at < app.day_start(next_month)),
    'expiringCount', (select count(*) from expiring),
    'expiring', (
      select coalesce(jsonb_agg(lease), '[]')
      from (select * from expiring order by end_date, id limit 50) as lease),
    'overdueList', (
      select coalesce(jsonb_agg(late), '[]')
      from (select * from owed where due_date < today order by due_date, id limit 8) as late))
  into answer from units;
  return answer;
end $$;

-- A sample landlord: two buildings, some of their units let, one renter late. Some of it can have been kept from earlier
-- samples.
create function app.sample_rentals(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  month constant date := date_trunc('month', app.riyadh_day());
  let record;
begin
  if p_activity <> 'realestate' then
    return;
  end if;
  insert into public.re_properties (id, name, city, kind)
  select 'demo-' || gen_random_uuid(), name, city, kind
  from (values ('عمارة الياسمين', 'الرياض', 'residential'), ('مركز الميناء', 'الدمام', 'commercial'))
    as property (name, city, kind)
  on conflict do nothing;
  insert into public.re_units (id, property_id, unit_no, kind, area_m2, list_rent)
  select 'demo-' || gen_random_uuid(), property.id, unit_no, unit.kind, area, rent
  from (values
    ('residential', '101', 'apartment', 110, 2500), ('residential', '102', 'apartment', 95, 2200),
    ('residential', '201', 'apartment', 110, 2600), ('commercial', 'G1', 'shop', 60, 5200),
    ('commercial', 'G2', 'shop', 45, 4100), ('commercial', '11', 'office', 80, 3500)
  ) as unit (building, unit_no, kind, area, rent)
  join public.re_properties as property
    on tenant_id = app.tenant_id() and property.id like 'demo-%' and property.kind = building
  on conflict do nothing;
  insert into public.re_tenants (id, name)
  select 'demo-' || gen_random_uuid(), name
  from unnest('{عبدالعزيز الحربي,نورة القحطاني,مؤسسة سواعد الإمداد,مكتب بيان للاستشارات}'::text[]) as name
  where not exists (
    select from public.re_tenants where tenant_id = app.tenant_id() and id like 'demo-%' and re_tenants.name = name.name);
  for let in
    select 'demo-' || gen_random_uuid() as id, unit.id as unit, unit.kind, list_rent, renter.id as renter, began, frequency
    from (values
      ('101', 'عبدالعزيز الحربي', 4, 'monthly'), ('102', 'نورة القحطاني', 11, 'monthly'),
      ('G1', 'مؤسسة سواعد الإمداد', 2, 'quarterly'), ('11', 'مكتب بيان للاستشارات', 5, 'semiannual')
    ) as lease (unit_no, renter_name, began, frequency)
    join public.re_units as unit on unit.tenant_id = app.tenant_id() and unit.id like 'demo-%' and unit.unit_no = lease.unit_no
    join public.re_tenants as renter
      on renter.tenant_id = app.tenant_id() and renter.id like 'demo-%' and renter.name = lease.renter_name
  loop
    perform public.create_lease(jsonb_build_object(
      'id', let.id, 'unit_id', let.unit, 'renter_id', let.renter, 'months', 12, 'frequency', let.frequency,
      'start_date', (month - make_interval(months => let.began))::date, 'monthly_rent', let.list_rent,
      'vat_applies', let.kind <> 'apartment'));
    perform public.collect_rent('demo-' || gen_random_uuid(), id, total, 'transfer')
    from public.re_installments where lease_id = let.id and due_date < month - case let.began when 4 then 31 else 0 end;
    update public.re_installments set paid_at = least(now(), due_date + interval '40 days')
    where lease_id = let.id and paid_amount > 0;
  end loop;
end $$;
