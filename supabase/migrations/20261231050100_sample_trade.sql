-- What the sample company buys and sells: fourteen months, so that each of the last year has one to be compared with.

-- What a trade deals with, and how much of it an ordinary month sells, or uses up. Without a price it is used and not sold;
-- without a quantity it is a service. Prices come to even ones with their VAT.
drop function app.sample_items(text);
create function app.sample_items(p_activity text)
returns table (
  place integer, name text, category text, uom text, cost numeric, price numeric, sold numeric, used numeric, qty numeric)
language sql stable set search_path = '' as $$
  select place, app.sample_text(ar, en), app.sample_text(kind, kind_en), app.sample_text(uom, uom_en), cost, price, sold, used,
    qty
  from (values
    ('retail', 1, 'أرز بسمتي 5 كجم', 'Basmati rice 5 kg', 'grocery', 'piece', 27, 39, 1400, 0, 1250),
    ('retail', 2, 'زيت دوار الشمس 1.5 لتر', 'Sunflower oil 1.5 l', 'grocery', 'piece', 9.4, 13, 2400, 0, 2150),
    ('retail', 3, 'سكر أبيض 2 كجم', 'White sugar 2 kg', 'grocery', 'piece', 5.8, 8, 1900, 0, 760),
    ('retail', 4, 'شاي أسود 100 كيس', 'Black tea, 100 bags', 'grocery', 'box', 10.2, 14, 1500, 0, 1400),
    ('retail', 5, 'حليب طويل الأجل 1 لتر', 'Long-life milk 1 l', 'drinks', 'piece', 3.7, 5.2, 6000, 0, 5300),
    ('retail', 6, 'مياه شرب 40 عبوة', 'Drinking water, 40 bottles', 'drinks', 'carton', 8.4, 12, 3200, 0, 2700),
    ('retail', 7, 'مناديل ورقية 5 علب', 'Tissues, 5 boxes', 'household', 'piece', 8.8, 13, 1800, 0, 1700),
    ('retail', 8, 'أكياس تسوق كبيرة', 'Large shopping bags', 'consumables', 'carton', 38, null, 0, 30, 4),
    ('retail', 9, 'قهوة عربية 500 جم', 'Arabic coffee 500 g', 'drinks', 'piece', 23, 34, 900, 0, 850),
    ('retail', 10, 'تمر سكري 1 كجم', 'Sukkari dates 1 kg', 'grocery', 'box', 18, 26, 1100, 0, 1020),
    ('restaurant', 1, 'كبسة لحم', 'Lamb kabsa', 'dishes', 'piece', 14.1, 40, 1300, 0, 45),
    ('restaurant', 2, 'برجر دجاج مع بطاطس', 'Chicken burger with fries', 'dishes', 'piece', 4.9, 26, 1500, 0, 48),
    ('restaurant', 3, 'سلطة موسمية', 'Season salad', 'dishes', 'piece', 4.9, 16, 600, 0, 30),
    ('restaurant', 4, 'قهوة مختصة', 'Specialty coffee', 'drinks', 'piece', 1.3, 13, 2200, 0, 49),
    ('restaurant', 5, 'عصير برتقال معبأ', 'Bottled orange juice', 'drinks', 'piece', 4, 8, 900, 0, 820),
    ('restaurant', 6, 'كعكة تمر معبأة', 'Packed date cake', 'sweets', 'piece', 6, 13, 700, 0, 610),
    ('restaurant', 7, 'صدور دجاج مجمدة', 'Frozen chicken breast', 'ingredients', 'kg', 17.5, null, 0, 340, 210),
    ('restaurant', 8, 'بن محمص', 'Roasted coffee beans', 'ingredients', 'kg', 72, null, 0, 40, 8),
    ('restaurant', 9, 'لحم ضأن طازج', 'Fresh lamb', 'ingredients', 'kg', 48, null, 0, 330, 180),
    ('restaurant', 10, 'خضار مشكلة', 'Mixed vegetables', 'ingredients', 'carton', 35, null, 0, 240, 130),
    ('contracting', 1, 'أعمال حفر وردم (متر مكعب)', 'Excavation and backfill (m³)', 'works', 'meter', 24, 38, 1200, 0, null),
    ('contracting', 2, 'دهان جدران داخلية (متر مربع)', 'Interior wall painting (m²)', 'works', 'meter', 10, 18, 4200, 0, null),
    ('contracting', 3, 'تمديد نقطة كهرباء', 'Electrical point', 'works', 'piece', 46, 86, 380, 0, null),
    ('contracting', 4, 'إسمنت 50 كجم', 'Cement 50 kg', 'building', 'piece', 14.2, 18, 150, 1800, 1500),
    ('contracting', 5, 'بلك أسمنتي 20 سم', 'Concrete block 20 cm', 'building', 'piece', 2.2, 3, 1000, 13000, 11800),
    ('contracting', 6, 'حديد تسليح 12 مم', 'Steel bar 12 mm', 'building', 'piece', 31.5, 40, 60, 300, 290),
    ('contracting', 7, 'سلك كهرباء 2.5 مم (100 متر)', 'Electric wire 2.5 mm (100 m)', 'electrical', 'piece', 118, 150, 10, 60, 64),
    ('contracting', 8, 'خوذة سلامة', 'Safety helmet', 'safety', 'piece', 18, null, 0, 12, 2),
    ('contracting', 9, 'مباني بلك (متر مربع)', 'Block walls (m²)', 'works', 'meter', 50, 78, 900, 0, null),
    ('clinic', 1, 'كشف طبيب عام', 'General consultation', 'medical', 'piece', 60, 150, 390, 0, null),
    ('clinic', 2, 'كشف استشاري', 'Specialist consultation', 'medical', 'piece', 140, 300, 100, 0, null),
    ('clinic', 3, 'تنظيف أسنان', 'Teeth cleaning', 'medical', 'piece', 70, 200, 120, 0, null),
    ('clinic', 4, 'تحليل دم شامل', 'Complete blood count', 'laboratory', 'piece', 28, 100, 170, 0, null),
    ('clinic', 5, 'فيتامين د 50 كبسولة', 'Vitamin D, 50 capsules', 'pharmacy', 'box', 21, 34, 150, 0, 140),
    ('clinic', 6, 'محلول ملحي 500 مل', 'Saline solution 500 ml', 'pharmacy', 'piece', 3.8, 7, 240, 0, 210),
    ('clinic', 7, 'قفازات فحص 100 حبة', 'Examination gloves, 100', 'supplies', 'box', 13, null, 0, 150, 135),
    ('clinic', 8, 'شاش معقم', 'Sterile gauze', 'supplies', 'carton', 44, null, 0, 20, 2),
    ('realestate', 1, 'إيجار مكتب (شهر)', 'Office rent (month)', 'rents', 'piece', 0, 3000, 14, 0, null),
    ('realestate', 2, 'إيجار محل تجاري (شهر)', 'Shop rent (month)', 'rents', 'piece', 0, 4000, 13, 0, null),
    ('realestate', 4, 'قفل باب رقمي', 'Digital door lock', 'devices', 'piece', 240, 360, 2, 8, 4),
    ('realestate', 5, 'مكيف جداري 18 ألف وحدة', 'Wall air conditioner 18,000 BTU', 'devices', 'piece', 1450, 1900, 2, 2, 5),
    ('realestate', 6, 'زيارة نظافة', 'Cleaning visit', 'services', 'piece', 95, 180, 40, 0, null),
    ('realestate', 7, 'مصباح موفر للطاقة', 'Energy-saving lamp', 'maintenance', 'piece', 6.4, 10, 40, 90, 120),
    ('realestate', 8, 'فلتر مياه', 'Water filter', 'maintenance', 'piece', 58, null, 0, 6, 2),
    ('realestate', 9, 'بطاقة موقف (شهر)', 'Parking card (month)', 'devices', 'piece', 12, 30, 40, 0, 60),
    ('manufacturing', 1, 'طاولة مكتب 140 سم', 'Office desk 140 cm', 'furniture', 'piece', 300, 640, 86, 0, 74),
    ('manufacturing', 2, 'كرسي خشبي', 'Wooden chair', 'furniture', 'piece', 104, 200, 250, 0, 230),
    ('manufacturing', 3, 'خزانة ملابس بابين', 'Two-door wardrobe', 'furniture', 'piece', 620, 980, 44, 0, 25),
    ('manufacturing', 4, 'باب داخلي', 'Interior door', 'doors', 'piece', 310, 480, 76, 0, 70),
    ('manufacturing', 5, 'رف جداري', 'Wall shelf', 'furniture', 'piece', 42, 80, 160, 0, 150),
    ('manufacturing', 6, 'تركيب في الموقع', 'Installation on site', 'services', 'piece', 60, 120, 90, 0, null),
    ('manufacturing', 7, 'لوح خشب مضغوط 18 مم', 'Chipboard 18 mm', 'ingredients', 'piece', 88, null, 0, 840, 620),
    ('manufacturing', 8, 'دهان خشب 4 لتر', 'Wood paint 4 l', 'ingredients', 'box', 74, null, 0, 160, 12),
    ('manufacturing', 9, 'طقم مفصلات وبراغي', 'Hinges and screws, set', 'ingredients', 'piece', 18, null, 0, 700, 640),
    ('logistics', 1, 'شحن منصة داخل المملكة', 'Pallet transport in the Kingdom', 'transport', 'piece', 190, 320, 330, 0, null),
    ('logistics', 2, 'تخليص بيان جمركي', 'Customs clearance', 'clearance', 'piece', 210, 460, 88, 0, null),
    ('logistics', 3, 'تخزين منصة (شهر)', 'Pallet storage (month)', 'storage', 'piece', 22, 46, 600, 0, null),
    ('logistics', 4, 'توصيل طرد إلى العميل', 'Parcel delivery', 'transport', 'piece', 11, 20, 2400, 0, null),
    ('logistics', 5, 'كرتون شحن كبير', 'Large shipping box', 'packing', 'piece', 3.6, 6, 900, 0, 810),
    ('logistics', 6, 'لفة تغليف شفاف', 'Stretch film roll', 'packing', 'piece', 15, 24, 150, 0, 140),
    ('logistics', 7, 'منصة خشبية', 'Wooden pallet', 'equipment', 'piece', 32, null, 0, 90, 95),
    ('logistics', 8, 'حزام تثبيت', 'Lashing strap', 'equipment', 'piece', 27, null, 0, 14, 2)
  ) as item (activity, place, ar, en, category, unit, cost, price, sold, used, qty)
  join (values
    ('grocery', 'مواد غذائية', 'Groceries'), ('drinks', 'مشروبات', 'Drinks'), ('household', 'منظفات', 'Household'),
    ('consumables', 'مستهلكات', 'Consumables'), ('dishes', 'أطباق', 'Dishes'), ('sweets', 'حلويات', 'Sweets'),
    ('ingredients', 'مواد أولية', 'Materials'), ('works', 'أعمال', 'Works'), ('building', 'مواد بناء', 'Building materials'),
    ('electrical', 'كهرباء', 'Electrical'), ('safety', 'سلامة', 'Safety'), ('medical', 'خدمات طبية', 'Medical services'),
    ('laboratory', 'مختبر', 'Laboratory'), ('pharmacy', 'صيدلية', 'Pharmacy'),
    ('supplies', 'مستهلكات طبية', 'Medical supplies'), ('rents', 'إيجارات', 'Rents'), ('services', 'خدمات', 'Services'),
    ('devices', 'أجهزة', 'Devices'), ('maintenance', 'صيانة', 'Maintenance'), ('furniture', 'أثاث', 'Furniture'),
    ('doors', 'أبواب', 'Doors'), ('transport', 'نقل', 'Transport'), ('clearance', 'تخليص', 'Clearance'),
    ('storage', 'تخزين', 'Storage'), ('packing', 'تغليف', 'Packing'), ('equipment', 'معدات', 'Equipment')
  ) as category (category, kind, kind_en) using (category)
  join (values
    ('piece', 'حبة', 'Piece'), ('meter', 'متر', 'Meter'), ('carton', 'كرتون', 'Carton'), ('kg', 'كيلو', 'Kg'),
    ('box', 'علبة', 'Box')
  ) as unit (unit, uom, uom_en) using (unit)
  where activity = p_activity
$$;

-- How a trade sells: what part of it at the counter, where people pay at once, and whether that is open at weekends.
create function app.sample_counter(p_activity text, out counter numeric, out weekends boolean)
language sql immutable set search_path = '' as $$
  select coalesce(max(part), 0), coalesce(bool_or(at_weekends), false)
  from (values ('retail', 0.85, true), ('restaurant', 0.9, true), ('clinic', 0.7, false)) as trade (activity, part, at_weekends)
  where activity = p_activity
$$;

-- The first day of the sample company's books.
create function app.sample_began() returns date
language sql stable set search_path = '' as $$
  select (date_trunc('month', app.riyadh_day()) - interval '13 months')::date
$$;

-- How its business goes, day by day: beside an ordinary month (pace), for it grows and has its seasons, and what part of such a
-- month the day brings (share). With the day on which its half of the month began.
create function app.sample_days(p_activity text) returns table (day date, half date, pace numeric, share numeric)
language sql stable set search_path = '' as $$
  select day, date_trunc('month', day)::date + case when extract(day from day) > 15 then 15 else 0 end, pace,
    pace * weekdays[1 + extract(dow from day)::integer] / 30.4
  from (select app.sample_began() as began offset 0) as once
  cross join app.sample_counter(p_activity)
  cross join lateral generate_series(0, app.riyadh_day() - began) as age
  cross join lateral (select began + age as day, case -- from Sunday on
    when weekends then '{0.9,0.85,0.9,0.95,1.1,1.2,1.1}' else '{1.35,1.3,1.3,1.3,1.25,0,0.5}' end::numeric[] as weekdays) as that
  cross join lateral (
    select (0.98 + age / 2800.0) * ( -- from January on
      '{0.95,1.04,1.12,0.97,1.01,0.98,0.91,0.92,1.01,1.02,1.06,1.1}'::numeric[])[extract(month from day)] as pace) as season
$$;

-- All that it sells, line by line. Buyers from 1 to 3 are companies, which order each month and pay later, and those from 4 to 6
-- people who lately bought something small. 0 is whoever comes to the counter: of the last three weeks day by day, before that
-- by halves of a month. Nobody buys everything each time, but one half of the items or the other. What costs nothing is let: of
-- that there is one more now and then, whatever the season.
create function app.sample_sales(p_activity text)
returns table (day date, buyer integer, branch integer, place integer, qty numeric)
language sql stable set search_path = '' as $$
  with days as materialized (
    select *, app.riyadh_day() - day as ago from app.sample_days(p_activity) cross join app.sample_counter(p_activity)
  ),
  sales as (
    select max(day) as day, 0 as buyer, sum(share * counter) as share, null::numeric as let, turn
    from days
    cross join lateral (
      select case when ago < 21 then day else half end as since,
        case when ago < 21 then ago / 2 else extract(day from half)::integer / 15 end as turn
    ) as told
    where share * counter > 0 group by since, turn
    union all
    select day + case -- where weekends are free, on the next day of work, but for rents, and for that of this weekend
      when weekends or p_activity = 'realestate' or extract(dow from day) < 5 or ago < 7 - extract(dow from day) then 0
      else 7 - extract(dow from day)::integer end,
      buyer, pace * case when buyer < 4 then part * (1 - counter) else part end, part * (1.12 - ago / 2800.0), turn
    from days
    join (values
      (9, 1, 0.3, 1), (22, 2, 0.5, 2), (1, 3, 0.2, 1), (6, 4, 0.006, 1), (14, 5, 0.005, 2), (20, 6, 0.006, 1)
    ) as account (on_day, buyer, part, turn) on on_day = extract(day from day) and (buyer < 4 or ago < 35)
  )
  select day, buyer, case -- a company buys where it always does
    when buyer in (1, 3) then 1 when buyer = 2 then 2 else 1 + extract(doy from day)::integer % 2 end, place,
    greatest(1, round(sold * 2 * case cost when 0 then let else share * varied end))
  from sales cross join app.sample_items(p_activity)
  cross join lateral (select 0.9 + (day - date '2020-01-01' + place * 3 + buyer) % 5 * 0.05 as varied) as line
  where day <= app.riyadh_day() and (turn + place) % 2 = 0 and sold * share >= 0.2
$$;

-- Two branches with a warehouse each, and what they bring in and cost. Some can have been kept from earlier samples.
create or replace function app.sample_branches(p_activity text) returns void
language plpgsql set search_path = '' as $$
begin
  insert into public.cost_centers (id, code, name, kind)
  select 'demo-centre-' || place || app.tenant_id(), 'DEMO-' || place, app.sample_text(name, name_en), 'branch'
  from (values (1, 'فرع العليا', 'Olaya branch'), (2, 'فرع الخالدية', 'Khalidiyah branch')) as branch (place, name, name_en)
  on conflict do nothing;
  insert into public.branches (id, code, name, cost_center_id, city)
  select format('demo-%s-%s', right(code, 1), gen_random_uuid()), code, name, id, -- the first one comes first
    case code when 'DEMO-1' then app.sample_text('الرياض', 'Riyadh') else app.sample_text('الدمام', 'Dammam') end
  from public.cost_centers
  where tenant_id = app.tenant_id() and id like 'demo-centre-%'
  on conflict do nothing;
  insert into public.warehouses (id, code, name, branch_id)
  select 'demo-' || gen_random_uuid(), code, app.sample_text('مستودع ' || name, name || ' storeroom'), id
  from public.branches where tenant_id = app.tenant_id() and id like 'demo-%'
  on conflict do nothing;
end $$;

-- Its goods, and a bill each month, lately two, for what was sold or used since the last one: from each supplier in turn. What a
-- workshop makes comes from none. In the first days of a half of a month only a counter needs more; else the bill before
-- covers them.
create or replace function app.sample_purchases(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  places constant text[] := array(
    select name from public.warehouses where tenant_id = company and id like 'demo-%' order by code);
  made constant jsonb := case when p_activity in ('manufacturing', 'restaurant') then ( -- a kitchen makes its dishes
    select jsonb_object_agg(place, qty) filter (where p_activity = 'manufacturing' or place < 5)
    from (select place, sum(qty) as qty from app.sample_sales(p_activity) group by place) as sold) else '{}' end;
  latest record;
  bill record;
  seller public.suppliers;
  order_id text;
  order_no text;
begin
  insert into public.inventory (
    id, code, name, asset_category, uom, cost_price, sale_price, qty, warehouse, min_stock, barcode)
  -- Rows of one moment are listed by their ids, and what is sold comes first.
  select format('demo-%s-%s', 10 + place, gen_random_uuid()), 'DEMO-' || place, name, category, uom, cost,
    coalesce(price, round(cost * 1.25)), -- what it uses itself could be sold as well
    qty + coalesce((made ->> place::text)::numeric, 0), places[1],
    ceil((sold + used) * case when p_activity = 'restaurant' and made ? place::text then 0.01 else 0.35 end),
    -- Codes that begin with 2 are free for a shop's own use, which counts its labels from 1; the last digit checks the others.
    '2099999999' || lpad(place::text, 2, '0') || (44 - place / 10 - 3 * (place % 10)) % 10
  from app.sample_items(p_activity) where qty is not null;
  insert into public.supply_params (id, item_code, lead_time_days, safety_days)
  select 'demo-' || gen_random_uuid(), 'DEMO-' || place, 0, 0
  from jsonb_object_keys(made) as place where p_activity = 'restaurant';

  insert into public.suppliers (id, code, name, tax_number, national_address)
  select 'demo-' || gen_random_uuid(), 'DEMO-' || place, app.sample_text(name, name_en), tax_number,
    app.sample_text(address, address_en)
  from (values
    (1, 'شركة مورد الشمال للتوريدات', 'Mawrid Alshamal Supplies Co.', '310000000400003',
      '5102 طريق الملك عبدالله، الرياض 12451', '5102 King Abdullah Road, Riyadh 12451'),
    (2, 'مؤسسة سواعد الإمداد', 'Sawaed Alimdad Est.', '310000000500003',
      '2217 شارع الستين، جدة 23432', '2217 Sitteen Street, Jeddah 23432'),
    (3, 'مصنع قمم الخليج', 'Qimam Alkhaleej Factory', '310000000600003',
      '3408 المدينة الصناعية الثانية، الدمام 34326', '3408 Second Industrial City, Dammam 34326')
  ) as supplier (place, name, name_en, tax_number, address, address_en)
  where not exists ( -- one that was kept from earlier samples
    select from public.suppliers where tenant_id = company and id like 'demo-%' and code = 'DEMO-' || place);

  select half, max(day) as day into latest
  from app.sample_days(p_activity) cross join app.sample_counter(p_activity)
  where half < today - case when counter > 0 then 0 else 4 end group by half order by half desc limit 1;
  for bill in
    with days as materialized (
      select day, share, case
        when day > today - 100 then least(half, latest.half) else date_trunc('month', day)::date end as since
      from app.sample_days(p_activity)
    ),
    needs as (
      select since, place, round(sum(gone.qty)) as qty
      from (
        select day, place, qty from app.sample_sales(p_activity)
        union all
        select day, place, used * share from days cross join app.sample_items(p_activity)
      ) as gone join days using (day)
      where not made ? place::text
      group by since, place
    )
    select (row_number() over (order by since))::integer as number, row_number() over (order by since desc) as age, (
        select max(day) from days where days.since = needs.since and share > 0 and day <= latest.day) as date,
      jsonb_agg(jsonb_build_object(
        'id', place::text, 'item_code', 'DEMO-' || place, 'description', name, 'qty', needs.qty, 'unit_price', cost,
        'tax_rate', 15) order by place) as goods
    from needs join app.sample_items(p_activity) as item using (place)
    where item.qty is not null and needs.qty > 0
    group by since order by since
  loop
    select * into seller from public.suppliers
    where tenant_id = company and id like 'demo-%' and code = 'DEMO-' || 1 + bill.number % 3;
    order_no := null;
    if bill.age < 4 then -- it came by an order, one of them a day late
      order_id := 'demo-' || gen_random_uuid();
      perform public.save_purchase_order(jsonb_build_object(
        'id', order_id, 'date', bill.date - 8, 'expected_date', bill.date - (bill.age = 2)::integer, 'supplier_id', seller.id,
        'supplier_name', seller.name, 'freight_cost', 0, 'items', bill.goods));
      perform public.advance_purchase_order(order_id, status)
      from unnest('{draft,awaiting_approval,dispatched}'::text[]) as status;
      update public.purchase_orders set received_date = bill.date, received_at = bill.date + time '10:00'
      where id = order_id returning number into order_no;
    end if;
    perform public.post_purchase(jsonb_build_object(
      -- Rows of one moment are listed by their ids, and the latest bill comes first.
      'id', format('demo-%s-%s', 99 - bill.number, gen_random_uuid()), 'date', bill.date,
      'due_date', case when bill.number % 3 > 0 then bill.date + 30 end, 'supplier_name', seller.name,
      'supplier_id', seller.id, 'po_number', order_no, 'items', bill.goods,
      'payment_method', case when bill.number % 3 > 0 then 'credit' else 'bank' end, 'payment_ref', '', 'freight_cost', 0));
  end loop;
  -- What this month takes of last month's bill was still in stock when that ended, and is a cost of this one.
  perform app.write_entry(
    'demo-' || gen_random_uuid(), date, memo, 'manual', jsonb_build_array(
      jsonb_build_object('account', '1200', stock, value), jsonb_build_object('account', '5200', cost, value)))
  from (
    select round(sum(gone.qty * item.cost), 2) as value
    from (
      select day, place, qty from app.sample_sales(p_activity)
      union all
      select day, place, used * share from app.sample_days(p_activity) cross join app.sample_items(p_activity)
    ) as gone join app.sample_items(p_activity) as item using (place)
    where day > app.last_month_end() and latest.half <= app.last_month_end() and item.qty is not null and not made ? place::text
  ) as taken
  cross join (values
    (app.last_month_end(), 'debit', 'credit', app.sample_text('بضاعة آخر الشهر', 'Stock at the end of the month')),
    (today, 'credit', 'debit', app.sample_text('ما بيع من بضاعة الشهر الماضي', 'Sold of last month’s stock'))
  ) as entry (date, stock, cost, memo)
  where value > 0;

  -- What was used up is gone, and the second branch has what it sells.
  perform app.change_stock(jsonb_agg(jsonb_build_object('id', stock.id, 'qty', -used_up, 'warehouses', jsonb_build_object(
    places[1], -used_up - there, places[2], there))))
  from app.sample_items(p_activity) as item
  join public.inventory as stock on stock.tenant_id = company and stock.id like 'demo-%' and code = 'DEMO-' || place
  left join (
    select place, sum(qty) as gone, sum(qty) filter (where branch = 2) as gone_there
    from app.sample_sales(p_activity) group by place
  ) as sales using (place)
  cross join lateral (
    select stock.qty - item.qty - coalesce(gone, 0) as used_up, coalesce(gone_there, 0) + floor(item.qty * 0.4) as there
  ) as moved;

  -- What runs low is ordered already.
  order_id := 'demo-' || gen_random_uuid();
  perform public.save_purchase_order(jsonb_build_object(
    'id', order_id, 'date', today - 3, 'expected_date', today + 4, 'supplier_name', (
      select name from public.suppliers where tenant_id = company and id like 'demo-%' and code = 'DEMO-1'),
    'freight_cost', 0, 'items', (
      select jsonb_agg(jsonb_build_object(
        'id', place::text, 'item_code', 'DEMO-' || place, 'description', name, 'qty', greatest(10, round(used)),
        'unit_price', cost, 'tax_rate', 15))
      from app.sample_items(p_activity) where place = 8)));
  perform public.advance_purchase_order(order_id, 'draft');
  perform public.advance_purchase_order(order_id, 'awaiting_approval');
end $$;

-- Its customers, and what they bought.
create or replace function app.sample_trade(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  centres constant text[] := array(
    select id from public.cost_centers where tenant_id = company and id like 'demo-centre-%' order by code);
  sale record;
begin
  -- Without phone numbers: somebody would be called.
  insert into public.customers (id, code, name, tax_number, address, national_address)
  select 'demo-' || gen_random_uuid(), 'DEMO-' || place, app.sample_text(name, name_en), tax_number, shown, shown
  from (values
    (1, 'مؤسسة رواسي نجد للتجارة', 'Rawasi Najd Trading Est.', '310000000100003',
      '7421 طريق الملك فهد، العليا، الرياض 12214', '7421 King Fahd Road, Olaya, Riyadh 12214'),
    (2, 'شركة مرافئ الخليج المحدودة', 'Marafi Alkhaleej Co. Ltd.', '310000000200003',
      '3180 شارع الأمير محمد، الخالدية، الدمام 32221', '3180 Prince Mohammed Street, Khalidiyah, Dammam 32221'),
    (3, 'مكتب بيان للاستشارات', 'Bayan Consulting Office', '310000000300003',
      '2956 شارع فلسطين، الحمراء، جدة 23321', '2956 Palestine Street, Alhamra, Jeddah 23321'),
    (4, 'عبدالعزيز الحربي', 'Abdulaziz Alharbi', '', 'الرياض', 'Riyadh'),
    (5, 'نورة القحطاني', 'Noura Alqahtani', '', 'أبها', 'Abha'),
    (6, 'ماجد الزهراني', 'Majed Alzahrani', '', 'جدة', 'Jeddah')
  ) as customer (place, name, name_en, tax_number, address, address_en)
  cross join lateral (select app.sample_text(address, address_en) as shown) as home
  where not exists ( -- one that was kept from earlier samples
    select from public.customers where tenant_id = company and id like 'demo-%' and code = 'DEMO-' || place);

  for sale in
    select row_number() over (order by day, buyer) as number, day, buyer, branch, jsonb_agg(jsonb_build_object(
      'id', place::text, 'item_code', case when item.qty is null then '' else 'DEMO-' || place end, 'description', name,
      'qty', sold.qty, 'unit_price', price, 'discount_type', 'amount', 'discount_value', 0, 'tax_rate', 15) order by place)
      as lines
    from app.sample_sales(p_activity) as sold join app.sample_items(p_activity) as item using (place)
    group by day, buyer, branch order by day, buyer
  loop
    perform public.post_invoice(jsonb_build_object(
      -- Rows of one moment are listed by their ids, and the latest sale comes first.
      'id', format('demo-%s-%s', 999 - sale.number, gen_random_uuid()), 'number', full_number, 'date', sale.day,
      'due_date', case method when 'credit' then sale.day + 30 end,
      'customer_id', customer.id, 'customer_name', coalesce(customer.name, app.sample_text('مبيعات الكاشير', 'Till sales')),
      'customer_code', coalesce(customer.code, ''), 'customer_tax_number', coalesce(customer.tax_number, ''),
      'customer_address', coalesce(customer.address, ''), 'items', sale.lines, 'discount_type', 'amount', 'discount_value', 0,
      'payment_method', method, 'payment_ref', '', 'cost_center_id', centres[sale.branch]))
    from (select 'DEMO-' || lpad(sale.number::text, 4, '0') as full_number, case
      when sale.buyer between 1 and 3 then 'credit' when sale.number % 4 = 0 then 'cash' else 'bank' end as method) as given
    left join public.customers as customer
      on customer.tenant_id = company and customer.id like 'demo-%' and customer.code = 'DEMO-' || sale.buyer
    -- One that was kept from earlier samples keeps its number.
    where not exists (select from public.invoices where tenant_id = company and number = full_number);
  end loop;
  update public.invoices set issued_at = (date + time '16:30') at time zone 'Asia/Riyadh'
  where tenant_id = company and id like 'demo-%' and date < app.riyadh_day();
end $$;
