-- What only an industry does has the size of its sample company: three contracts, a full day of patients and of guests.

-- The contracts of a sample contractor: of each one certificate was paid, one is approved, and one is being drafted.
create or replace function app.sample_contracts(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  contract record;
  centre text;
  turn integer;
begin
  if p_activity <> 'contracting' then
    return;
  end if;
  for contract in
    select 'demo-' || gen_random_uuid() as id, place, app.sample_text(title, title_en) as title, size,
      0.38 - place * 0.06 as part -- of the work, by each certificate
    from (values
      (1, 'تشطيب مجمع عيادات', 'Fit-out of a medical centre', 8), (2, 'تجديد فندق', 'Renovation of a hotel', 6),
      (3, 'تشطيب مبنى مكاتب', 'Fit-out of an office building', 4)
    ) as work (place, title, title_en, size)
  loop
    centre := 'demo-' || gen_random_uuid();
    insert into public.cost_centers (id, code, name, kind)
    values (centre, 'DEMO-C' || contract.place, contract.title, 'project');
    insert into public.projects (
      id, code, name, status, customer_name, cost_center_id, contract_value, budget_amount, start_date, end_date)
    values (
      contract.id, 'DEMO-' || contract.place, contract.title, 'active', (
        select name from public.customers
        where tenant_id = app.tenant_id() and id like 'demo-%' and code = 'DEMO-' || 1 + contract.place % 3),
      centre, 184255 * contract.size, 140000 * contract.size, today - 115, today + 285);
    perform public.post_expense(jsonb_build_object(
      'id', 'demo-' || gen_random_uuid(), 'date', today - 100,
      'description', app.sample_text('أعمال الهدم والمباني', 'Demolition and masonry'),
      'category', app.sample_text('مقاولو الباطن', 'Subcontractors'), 'amount', 1000 * contract.size,
      'vat_rate', 15, 'vat_amount', 150 * contract.size,
      'vendor', app.sample_text('مؤسسة ساعد البناء', 'Saed Construction Est.'), 'method', 'bank', 'cost_center_id', centre));
    -- The purchases of the company that were built in there.
    perform public.post_journal_entry(
      'demo-' || gen_random_uuid(), today - 1, app.sample_text('مواد المشروع: ', 'Materials of the project: ') || contract.title,
      'manual', null, jsonb_build_array(
        jsonb_build_object('account', '5200', 'debit', materials, 'cost_center_id', centre),
        jsonb_build_object('account', '5200', 'credit', materials)))
    from (select 112000 * contract.size * contract.part as materials) as used;
    insert into public.con_boq_items (id, project_id, code, description, unit, qty, unit_price)
    select 'demo-' || gen_random_uuid(), contract.id, code, app.sample_text(work, work_en), app.sample_text('م²', 'm²'),
      qty * contract.size, price
    from (values
      ('1.1', 'هدم وإزالة القواطع القائمة', 'Removal of the old partitions', 420, 35),
      ('1.2', 'مبانٍ بلك أسمنتي 20 سم', 'Walls of 20 cm concrete blocks', 610, 78),
      ('2.1', 'لياسة أسمنتية داخلية', 'Cement plaster indoors', 1250, 32),
      ('2.2', 'دهان بلاستيكي ثلاثة أوجه', 'Emulsion paint, three coats', 1250, 21.5),
      ('3.1', 'أرضيات بورسلان 60×60', 'Porcelain floor 60×60', 380, 145)
    ) as item (code, work, work_en, qty, price);
    for turn in 1..3 loop
      perform public.save_certificate(jsonb_build_object(
        'id', format('demo-%s-%s', turn, gen_random_uuid()), 'project_id', contract.id, 'cert_date', today - 105 + turn * 35,
        'retention_pct', 10, 'advance_recovery', 2000 * contract.size, 'lines', (
          select jsonb_agg(jsonb_build_object('boq_id', id, 'this_qty', round(qty * contract.part)))
          from public.con_boq_items where project_id = contract.id and code <= turn || '.2')));
    end loop;
    perform public.move_certificate(id, 'approved') from public.con_certificates where project_id = contract.id and no < 3;
    perform public.move_certificate(id, 'paid') from public.con_certificates where project_id = contract.id and no = 1;
    -- The work is as far as it was certified.
    insert into public.project_tasks (id, project_id, title, progress, weight)
    select 'demo-' || gen_random_uuid(), contract.id, description,
      round(100 * contract.part) * case left(code, 1) when '1' then 2 when '2' then 1 else 0 end, qty * unit_price
    from public.con_boq_items where project_id = contract.id;
  end loop;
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
    (9, 'جود العنزي', 'Joud Alanazi'), (10, 'تركي السلمي', 'Turki Alsulami'), (11, 'لطيفة البقمي', 'Latifa Albaqami'),
    (12, 'سارة العتيبي', 'Sarah Alotaibi'),
    (13, 'خالد الشهري', 'Khalid Alshehri'), (14, 'دلال العمري', 'Dalal Alomari'), (15, 'فيصل الحربي', 'Faisal Alharbi'),
    (16, 'رنا السهلي', 'Rana Alsahli'), (17, 'ياسر الرشيدي', 'Yasser Alrashidi'), (18, 'مها الخالدي', 'Maha Alkhaldi')
  ) as patient (place, name, name_en)
  on conflict do nothing;

  for visit in
    select 'demo-' || gen_random_uuid() as id, day, turn, patient.id as patient, doctor.id as doctor, service.id as service
    from generate_series(-4, 2) as day
    cross join generate_series(0, case day when 0 then 17 else 8 end) as turn
    -- Each doctor has two kinds of visits.
    join (values (1, 1, 2), (2, 3, 2), (3, 4, 1)) as field (place, one, other) on place = 1 + turn % 3
    join (select id, row_number() over (order by file_no) - 1 as place from public.clinic_patients
      where tenant_id = company and id like 'demo-%') as patient on patient.place = (turn + 18 + 2 * day) % 18
    join public.clinic_doctors as doctor
      on doctor.tenant_id = company and doctor.id like 'demo-%' and doctor.name = doctors[field.place]
    join public.clinic_services as service on service.tenant_id = company and service.id like 'demo-%'
      and service.name = services[case (turn / 3 + day + 4) % 2 when 0 then one else other end]
    where day = 0 or extract(dow from today + day) <> 5
    order by day, turn
  loop
    perform public.book_appointment(jsonb_build_object(
      'id', visit.id, 'patient_id', visit.patient, 'doctor_id', visit.doctor, 'service_id', visit.service,
      'appt_date', today + visit.day, 'start_time', to_char(
        opens + case visit.day when 0 then visit.turn / 2 else visit.turn end * interval '45 minutes', 'HH24:MI')));
    if visit.day < 0 and visit.turn = 5 then
      perform public.move_appointment(visit.id, 'no_show');
    elsif visit.day < 0 or visit.day = 0 and visit.turn < 10 then
      perform public.move_appointment(visit.id, 'arrived');
      if visit.day < 0 or visit.turn < 9 then
        perform public.move_appointment(visit.id, 'completed', case visit.turn % 2 when 0 then 'card' else 'cash' end);
      end if;
    end if;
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
    from generate_series(1, 60) as place
  loop
    bill := public.save_restaurant_order(jsonb_build_object(
      'id', guests.id, 'change', guests.id, 'kind', case when guests.place % 4 = 0 then 'takeaway' else 'dine_in' end,
      'table_code', 'DEMO-' || 1 + guests.place % 8, 'lines', guests.lines));
    if guests.place < 57 then
      perform public.pay_restaurant_order(
        bill.id, case when guests.place % 3 = 0 then 'cash' else 'card' end, pantry, bill.total);
    end if;
    update public.rest_orders set created_at = now() - (61 - guests.place) * interval '7 minutes' where id = bill.id;
  end loop;
end $$;
