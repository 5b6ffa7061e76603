-- What a sample company does that only its industry does, in the language of whoever loads it.

-- The contract of a sample contractor: one certificate was paid, one is approved, and one is being drafted.
create or replace function app.sample_contracts(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  project constant text := 'demo-' || gen_random_uuid();
  centre constant text := 'demo-' || gen_random_uuid();
  today constant date := app.riyadh_day();
  title constant text := app.sample_text('تشطيب مجمع عيادات', 'Fit-out of a medical centre');
  turn integer;
begin
  if p_activity <> 'contracting' then
    return;
  end if;
  insert into public.cost_centers (id, code, name, kind) values (centre, 'DEMO-C1', title, 'project');
  insert into public.projects (
    id, code, name, status, customer_name, cost_center_id, contract_value, budget_amount, start_date, end_date)
  values (
    project, 'DEMO-1', title, 'active', (
      select name from public.customers where tenant_id = app.tenant_id() and id like 'demo-%' and code = 'DEMO-2'),
    centre, 184255, 140000, today - 55, today + 215);
  perform public.post_expense(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'date', today - 25,
    'description', app.sample_text('أعمال الهدم والمباني', 'Demolition and masonry'),
    'category', app.sample_text('مقاولو الباطن', 'Subcontractors'), 'amount', 20000, 'vat_rate', 15, 'vat_amount', 3000,
    'vendor', app.sample_text('مؤسسة ساعد البناء', 'Saed Construction Est.'), 'method', 'bank', 'cost_center_id', centre));
  insert into public.con_boq_items (id, project_id, code, description, unit, qty, unit_price)
  select 'demo-' || gen_random_uuid(), project, code, app.sample_text(work, work_en), app.sample_text('م²', 'm²'), qty, price
  from (values
    ('1.1', 'هدم وإزالة القواطع القائمة', 'Removal of the old partitions', 420, 35),
    ('1.2', 'مبانٍ بلك أسمنتي 20 سم', 'Walls of 20 cm concrete blocks', 610, 78),
    ('2.1', 'لياسة أسمنتية داخلية', 'Cement plaster indoors', 1250, 32),
    ('2.2', 'دهان بلاستيكي ثلاثة أوجه', 'Emulsion paint, three coats', 1250, 21.5),
    ('3.1', 'أرضيات بورسلان 60×60', 'Porcelain floor 60×60', 380, 145)
  ) as item (code, work, work_en, qty, price);
  for turn in 1..3 loop
    perform public.save_certificate(jsonb_build_object(
      'id', format('demo-%s-%s', turn, gen_random_uuid()), 'project_id', project, 'cert_date', today - 75 + turn * 25,
      'retention_pct', 10, 'advance_recovery', 2000, 'lines', (
        select jsonb_agg(jsonb_build_object('boq_id', id, 'this_qty', round(qty * 0.3)))
        from public.con_boq_items where project_id = project and code <= turn || '.2')));
  end loop;
  perform public.move_certificate(id, 'approved') from public.con_certificates where project_id = project and no < 3;
  perform public.move_certificate(id, 'paid') from public.con_certificates where project_id = project and no = 1;
  -- The work is as far as it was certified.
  insert into public.project_tasks (id, project_id, title, progress, weight)
  select 'demo-' || gen_random_uuid(), project, description,
    case left(code, 1) when '1' then 60 when '2' then 30 else 0 end, qty * unit_price
  from public.con_boq_items where project_id = project;
end $$;

-- A sample clinic with a week of appointments, today's among them. Without phone numbers: somebody would be called.
-- Some of its people can have been kept from earlier samples.
create or replace function app.sample_clinic(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  -- Half of today's patients have come by now.
  opens constant time := make_time(
    least(12, greatest(8, extract(hour from now() at time zone 'Asia/Riyadh')::integer - 3)), 0, 0);
  doctors constant text[] := array[app.sample_text('د. سامي الرشيد', 'Dr Sami Alrasheed'),
    app.sample_text('د. ليلى المنصور', 'Dr Layla Almansour'), app.sample_text('د. أروى الحازمي', 'Dr Arwa Alhazmi')];
  services constant text[] := array[app.sample_text('كشف عام', 'Consultation'), app.sample_text('متابعة', 'Follow-up'),
    app.sample_text('تنظيف أسنان', 'Teeth cleaning'), app.sample_text('جلسة ليزر', 'Laser session')];
  visit record;
begin
  if p_activity <> 'clinic' then
    return;
  end if;
  insert into public.clinic_doctors (id, name, specialty)
  select 'demo-' || gen_random_uuid(), doctors[place], app.sample_text(field, field_en)
  from (values (1, 'طب عام', 'General practice'), (2, 'أسنان', 'Dentistry'), (3, 'جلدية', 'Dermatology'))
    as doctor (place, field, field_en)
  on conflict do nothing;
  insert into public.clinic_services (id, name, price, duration_min, vat_exempt)
  select 'demo-' || gen_random_uuid(), services[place], price, minutes, exempt
  from (values (1, 150, 15, false), (2, 80, 15, true), (3, 200, 30, false), (4, 380, 45, false))
    as service (place, price, minutes, exempt)
  on conflict do nothing;
  insert into public.clinic_patients (id, file_no, name)
  select 'demo-' || gen_random_uuid(), 'DEMO-' || place, app.sample_text(name, name_en)
  from (values
    (1, 'نورة القحطاني', 'Noura Alqahtani'), (2, 'ماجد الزهراني', 'Majed Alzahrani'),
    (3, 'هند المطيري', 'Hind Almutairi'), (4, 'فهد العتيبي', 'Fahad Alotaibi'), (5, 'ريم الشهري', 'Reem Alshehri'),
    (6, 'سلمان الدوسري', 'Salman Aldosari'), (7, 'أمل الشهراني', 'Amal Alshahrani'), (8, 'بدر الشمراني', 'Badr Alshamrani'),
    (9, 'جود العنزي', 'Joud Alanazi'), (10, 'تركي السلمي', 'Turki Alsulami'), (11, 'لطيفة البقمي', 'Latifa Albaqami')
  ) as patient (place, name, name_en)
  on conflict do nothing;

  for visit in
    select 'demo-' || gen_random_uuid() as id, day, turn, patient.id as patient, doctor.id as doctor, service.id as service
    from generate_series(-4, 2) as day
    cross join generate_series(0, 8) as turn
    -- Each doctor has two kinds of visits.
    join (values (1, 1, 2), (2, 3, 2), (3, 4, 1)) as field (place, one, other) on place = 1 + turn % 3
    join (select id, row_number() over (order by file_no) - 1 as place from public.clinic_patients
      where tenant_id = company and id like 'demo-%') as patient on patient.place = (turn + 13 + 2 * day) % 11
    join public.clinic_doctors as doctor
      on doctor.tenant_id = company and doctor.id like 'demo-%' and doctor.name = doctors[field.place]
    join public.clinic_services as service on service.tenant_id = company and service.id like 'demo-%'
      and service.name = services[case (turn / 3 + day + 4) % 2 when 0 then one else other end]
    where day = 0 or extract(dow from today + day) <> 5
    order by day, turn
  loop
    perform public.book_appointment(jsonb_build_object(
      'id', visit.id, 'patient_id', visit.patient, 'doctor_id', visit.doctor, 'service_id', visit.service,
      'appt_date', today + visit.day, 'start_time', to_char(opens + visit.turn * interval '45 minutes', 'HH24:MI')));
    if visit.day < 0 and visit.turn = 5 then
      perform public.move_appointment(visit.id, 'no_show');
    elsif visit.day < 0 or visit.day = 0 and visit.turn < 5 then
      perform public.move_appointment(visit.id, 'arrived');
      if visit.day < 0 or visit.turn < 4 then
        perform public.move_appointment(visit.id, 'completed', case visit.turn % 2 when 0 then 'card' else 'cash' end);
      end if;
    end if;
  end loop;
end $$;

-- A sample landlord: two buildings, most of their units let, one renter late, one lease that ends soon. Some of it can have
-- been kept from earlier samples, also in the other language.
create or replace function app.sample_rentals(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  month constant date := date_trunc('month', app.riyadh_day());
  let record;
  unit_id text;
  renter text;
begin
  if p_activity <> 'realestate' then
    return;
  end if;
  insert into public.re_properties (id, name, city, kind)
  select 'demo-' || gen_random_uuid(), app.sample_text(name, name_en), app.sample_text(city, city_en), kind
  from (values
    ('عمارة الياسمين', 'Alyasmin Apartments', 'الرياض', 'Riyadh', 'residential'),
    ('مركز الميناء', 'Almina Centre', 'الدمام', 'Dammam', 'commercial')
  ) as property (name, name_en, city, city_en, kind)
  where not exists (
    select from public.re_properties where tenant_id = company and id like 'demo-%' and re_properties.kind = property.kind)
  on conflict do nothing;

  for let in
    select unit.*, property.id as property_id, 'demo-' || gen_random_uuid() as lease
    from (values
      -- At last how many months ago the lease began, how it is paid, and how many months are still owed.
      ('residential', '101', 'apartment', 110, 2900, 'عبدالعزيز الحربي', 'Abdulaziz Alharbi', 4, 'monthly', 2),
      ('residential', '102', 'apartment', 95, 2600, 'نورة القحطاني', 'Noura Alqahtani', 10, 'monthly', 0),
      ('residential', '201', 'apartment', 110, 3000, 'بدر الشمراني', 'Badr Alshamrani', 7, 'quarterly', 0),
      ('residential', '202', 'apartment', 95, 2650, null, null, null, null, null),
      ('residential', '301', 'apartment', 140, 3600, 'أمل الشهراني', 'Amal Alshahrani', 2, 'semiannual', 0),
      ('commercial', 'G1', 'shop', 60, 5200, 'مقهى ركن البن', 'Rukn Albun Café', 2, 'quarterly', 0),
      ('commercial', 'G2', 'shop', 45, 4100, 'صيدلية الشفاء', 'Alshifa Pharmacy', 9, 'quarterly', 0),
      ('commercial', 'G3', 'shop', 52, 4600, null, null, null, null, null),
      ('commercial', '11', 'office', 80, 3800, 'مكتب سنا للاستشارات', 'Sana Consulting', 5, 'semiannual', 0),
      ('commercial', '12', 'office', 65, 3100, 'مؤسسة درب الجزيرة', 'Darb Aljazirah Est.', 8, 'monthly', 1)
      union all -- what its customers were last invoiced
      select 'commercial', floor || lpad((row_number() over (partition by floor order by buyer, turn))::text, 2, '0'), kind,
        area, price, customer.name, customer.name, (turn % 9)::integer, 'monthly', 0
      from (
        select distinct on (buyer) buyer, place, qty from app.sample_sales(p_activity) where place < 3 and buyer > 0
        order by buyer, day desc
      ) as sale
      join (values (1, 'office', 4, 62), (2, 'shop', 2, 45)) as floors (place, kind, floor, area) using (place)
      join app.sample_items(p_activity) using (place)
      join public.customers as customer
        on customer.tenant_id = company and customer.id like 'demo-%' and customer.code = 'DEMO-' || buyer
      cross join lateral generate_series(1, sale.qty) as turn
    ) as unit (building, unit_no, kind, area, rent, renter, renter_en, began, frequency, owed)
    join public.re_properties as property
      on property.tenant_id = company and property.id like 'demo-%' and property.kind = building
  loop
    insert into public.re_units (id, property_id, unit_no, kind, area_m2, list_rent)
    values ('demo-' || gen_random_uuid(), let.property_id, let.unit_no, let.kind, let.area, let.rent)
    on conflict do nothing
    returning id into unit_id;
    continue when unit_id is null or let.began is null;

    select id into renter from public.re_tenants
    where tenant_id = company and id like 'demo-%' and name = app.sample_text(let.renter, let.renter_en);
    if renter is null then
      insert into public.re_tenants (id, name)
      values ('demo-' || gen_random_uuid(), app.sample_text(let.renter, let.renter_en)) returning id into renter;
    end if;
    perform public.create_lease(jsonb_build_object(
      'id', let.lease, 'unit_id', unit_id, 'renter_id', renter, 'months', 12, 'frequency', let.frequency,
      'start_date', (month - make_interval(months => let.began))::date, 'monthly_rent', let.rent,
      'vat_applies', let.kind <> 'apartment'));
    perform public.collect_rent('demo-' || gen_random_uuid(), id, total, 'transfer')
    from public.re_installments
    where lease_id = let.lease and due_date <= month - make_interval(months => let.owed);
    update public.re_installments set paid_at = least(now(), due_date + interval '3 days')
    where lease_id = let.lease and paid_amount > 0;
  end loop;
end $$;

-- A sample workshop: two products with their bills, and orders at every stage.
create or replace function app.sample_workshop(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  centre text;
  desk public.mfg_boms;
  chair public.mfg_boms;
  plan record;
  stock jsonb;
begin
  if p_activity <> 'manufacturing' then
    return;
  end if;
  insert into public.mfg_work_centers (id, code, name, hourly_rate)
  select 'demo-' || gen_random_uuid(), 'DEMO-' || place, app.sample_text(name, name_en), rate
  from (values (1, 'ورشة النجارة', 'Carpentry', 45), (2, 'قسم الدهان', 'Painting', 35)) as work (place, name, name_en, rate);
  select id into centre from public.mfg_work_centers where tenant_id = app.tenant_id() and code = 'DEMO-1';
  desk := public.save_bom(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'product_code', 'DEMO-1', 'output_qty', 4, 'labor_minutes', 300, 'overhead_pct', 12,
    'work_center_id', centre, 'lines', '[{"component_code": "DEMO-7", "qty": 8, "waste_pct": 12.5},
      {"component_code": "DEMO-8", "qty": 0.5}]'::jsonb), true);
  chair := public.save_bom(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'product_code', 'DEMO-2', 'output_qty', 10, 'labor_minutes', 420, 'overhead_pct', 12,
    'work_center_id', centre, 'lines', '[{"component_code": "DEMO-7", "qty": 5, "waste_pct": 20}]'::jsonb), true);
  perform public.copy_bom(desk.id, 'demo-' || gen_random_uuid());

  for plan in
    select 'demo-' || gen_random_uuid() as id, today, stage, bom, qty, hours, days
    from (select app.riyadh_day() as today) as date
    cross join (values
      ('done', chair.id, 140, 0.75, -16), ('done', desk.id, 50, 1.3, -11), ('done', chair.id, 120, 0.7, -6),
      ('done', desk.id, 48, 1.2, -1), ('started', chair.id, 130, null, -1), ('planned', desk.id, 52, null, 6)
    ) as order_of (stage, bom, qty, hours, days)
  loop
    stock := (select jsonb_object_agg(id, qty) from public.inventory where tenant_id = app.tenant_id() and id like 'demo-%');
    perform public.save_production_order(jsonb_build_object(
      'id', plan.id, 'bom_id', plan.bom, 'qty_planned', plan.qty, 'planned_start', plan.today + plan.days - 3,
      'due_date', plan.today + plan.days));
    if plan.stage <> 'planned' then
      perform public.start_production(plan.id);
    end if;
    if plan.stage = 'done' then
      perform public.finish_production(plan.id, plan.qty - plan.qty / 40, plan.qty / 40, plan.qty * plan.hours);
      -- What it took and made is gone from the stock, or counted in it, already.
      perform app.change_stock(jsonb_agg(jsonb_build_object('id', id, 'qty', (stock ->> id)::numeric - qty)))
      from public.inventory where tenant_id = app.tenant_id() and id like 'demo-%' and qty <> (stock ->> id)::numeric;
    end if;
    update public.mfg_orders
    set created_at = now() + (plan.days - 7) * interval '1 day', completed_at = completed_at + plan.days * interval '1 day'
    where id = plan.id;
  end loop;
end $$;

-- A sample restaurant: its menu and tables, what was paid today, and who is still eating.
create or replace function app.sample_kitchen(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  pantry constant text := (
    select warehouse from public.inventory where tenant_id = app.tenant_id() and id like 'demo-%' and qty > 0 limit 1);
  guests record;
  bill public.rest_orders;
begin
  if p_activity <> 'restaurant' then
    return;
  end if;
  insert into public.rest_tables (id, code, name, seats)
  select 'demo-' || gen_random_uuid(), 'DEMO-' || place, app.sample_text('طاولة ', 'Table ') || place, 2 + place % 3 * 2
  from generate_series(1, 8) as place;
  insert into public.rest_menu_items (id, name, category, price, recipe)
  select 'demo-' || gen_random_uuid(), name, category, price, (
    select coalesce(jsonb_agg(jsonb_build_object('code', code, 'qty', needed)), '[]')
    from (values
      (1, 'DEMO-9', 0.25), (1, 'DEMO-10', 0.06), (2, 'DEMO-7', 0.2), (2, 'DEMO-10', 0.04), (3, 'DEMO-10', 0.14),
      (4, 'DEMO-8', 0.018), (5, 'DEMO-5', 1), (6, 'DEMO-6', 1)
    ) as recipe (dish, code, needed)
    join public.inventory using (code)
    where dish = place and tenant_id = app.tenant_id() and id like 'demo-%')
  from app.sample_items(p_activity) where price > 0;

  for guests in
    select 'demo-' || gen_random_uuid() as id, place, (
      select jsonb_agg(jsonb_build_object('menu_id', id, 'qty', 1 + place * turn % 3))
      from (select id, row_number() over (order by price desc, name) as turn from public.rest_menu_items
        where tenant_id = app.tenant_id() and id like 'demo-%') as dish
      where (5 * place + 3 * turn) % 7 < 5 - turn / 2) as lines -- mostly what costs most
    from generate_series(1, 18) as place
  loop
    bill := public.save_restaurant_order(jsonb_build_object(
      'id', guests.id, 'change', guests.id, 'kind', case when guests.place % 4 = 0 then 'takeaway' else 'dine_in' end,
      'table_code', 'DEMO-' || 1 + guests.place % 8, 'lines', guests.lines));
    if guests.place < 15 then
      perform public.pay_restaurant_order(
        bill.id, case when guests.place % 3 = 0 then 'cash' else 'card' end, pantry, bill.total);
    end if;
    update public.rest_orders set created_at = now() - (19 - guests.place) * interval '9 minutes' where id = bill.id;
  end loop;
end $$;

-- What a sample forwarder moves for its customers, at each step of its way. One waits at customs longer than planned.
create function app.sample_freight(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  agent constant text := app.sample_person(6);
  freight record;
  stage text;
begin
  if p_activity <> 'logistics' then
    return;
  end if;
  for freight in
    select 'demo-' || gen_random_uuid() as id, sent.*, customer.name as customer
    from (values
      (2, 'DEMO-2', 'import', 'sea', 'جبل علي', 'Jebel Ali', 'الدمام', 'Dammam', -24, -15, 64000, 2900,
        '{in_transit,at_port,customs,cleared,delivered}'::text[]),
      (3, 'DEMO-1', 'import', 'sea', 'مومباي', 'Mumbai', 'جدة', 'Jeddah', -19, -3, 88000, 6100,
        '{in_transit,at_port,customs}'),
      (4, 'DEMO-3', 'import', 'air', 'فرانكفورت', 'Frankfurt', 'الرياض', 'Riyadh', -3, 0, 23800, 4300,
        '{in_transit,customs,cleared}'),
      (5, 'DEMO-2', 'export', 'land', 'الدمام', 'Dammam', 'الكويت', 'Kuwait', -1, 1, 41500, 2400, '{in_transit}'),
      (6, 'DEMO-2', 'import', 'sea', 'نينغبو', 'Ningbo', 'الدمام', 'Dammam', 4, 31, 120000, 8700, '{}')
    ) as sent (place, code, direction, mode, origin, origin_en, goal, goal_en, leaves, arrives, value, cost, stages)
    join public.customers as customer
      on customer.tenant_id = app.tenant_id() and customer.id like 'demo-%' and customer.code = sent.code
    order by place
  loop
    perform public.save_shipment(jsonb_build_object(
      'id', freight.id, 'number', 'DEMO-' || freight.place, 'direction', freight.direction, 'mode', freight.mode,
      'party_name', freight.customer, 'origin', app.sample_text(freight.origin, freight.origin_en),
      'destination', app.sample_text(freight.goal, freight.goal_en), 'etd', today + freight.leaves,
      'eta', today + freight.arrives, 'goods_value', freight.value, 'currency', 'SAR', 'exchange_rate', 1));
    perform public.save_shipment_cost(jsonb_build_object(
      'id', 'demo-' || gen_random_uuid(), 'shipment_id', freight.id, 'kind', 'freight', 'amount', freight.cost,
      'vendor', app.sample_text('خطوط الخليج', 'Alkhaleej Lines')));
    perform public.tick_shipment_document(freight.id, document, true)
    from unnest('{commercial_invoice,packing_list,bill_of_lading,certificate_of_origin,saber_certificate,customs_declaration}'
      ::text[]) with ordinality as paper (document, turn)
    where turn <= 2 * cardinality(freight.stages);
    foreach stage in array freight.stages loop
      perform public.advance_shipment(
        freight.id, stage, case stage when 'cleared' then 'DEMO-' || 4400 + freight.place end, agent);
    end loop;
  end loop;
end $$;
