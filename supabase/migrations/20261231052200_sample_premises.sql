-- The branches' papers, bills and vehicles, and what the sample company is building, in the language of whoever loads it.

-- Papers and bills of each sample branch: some run out or are late, and last month's rent is paid.
create or replace function app.sample_premises(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  insurance public.branch_obligations;
begin
  -- The days are those of the first branch and of the second.
  insert into public.branch_documents
    (id, branch_id, doc_type, title, doc_number, authority, issue_date, expiry_date, annual_fee)
  select 'demo-' || gen_random_uuid(), id, kind, app.sample_text(title, title_en), turn || number,
    app.sample_text(authority, authority_en), today + days[turn] - 365, today + days[turn], fee
  from public.branches
  cross join (values
    ('cr', 'السجل التجاري', 'Commercial registration', '010445521', 'وزارة التجارة', 'Ministry of Commerce',
      '{210,96}'::integer[], 1200),
    ('municipal', 'رخصة النشاط', 'Business licence', '3900712', 'الأمانة', 'Municipality', '{18,240}', 900),
    ('civil_defense', 'شهادة السلامة', 'Safety certificate', '88120', 'الدفاع المدني', 'Civil Defence', '{150,-4}', 350)
  ) as paper (kind, title, title_en, number, authority, authority_en, days, fee)
  cross join lateral (select 2 - right(code, 1)::integer % 2 as turn) as at
  where tenant_id = app.tenant_id() and id like 'demo-%';

  insert into public.branch_obligations
    (id, branch_id, kind, title, vendor, amount, amount_varies, frequency, next_due, pay_method)
  select 'demo-' || gen_random_uuid(), id, kind, app.sample_text(title, title_en), app.sample_text(vendor, vendor_en),
    coalesce(amount, rents / 2), varies, frequency, today + days[turn], 'bank'
  from public.branches
  cross join (values
    ('rent', 'إيجار الفرع', 'Branch rent', 'شركة دار العقار', 'Dar Alaqar Co.', null, false, 'monthly',
      '{4,19}'::integer[]),
    ('electricity', 'فاتورة الكهرباء', 'Electricity bill', 'شركة الكهرباء', 'Electricity company', 620, true, 'monthly',
      '{-2,9}'),
    ('insurance', 'تأمين المحتويات', 'Contents insurance', 'شركة التأمين', 'Insurance company', 1800, false, 'yearly',
      '{-27,-12}')
  ) as bill (kind, title, title_en, vendor, vendor_en, amount, varies, frequency, days)
  cross join ( -- of both branches
    select max(amount) as rents from public.expenses
    where tenant_id = app.tenant_id() and id like 'demo-%' and category = app.sample_text('إيجار', 'Rent')
  ) as spent
  cross join lateral (select 2 - right(code, 1)::integer % 2 as turn) as at
  where tenant_id = app.tenant_id() and id like 'demo-%';
  for insurance in
    select * from public.branch_obligations where tenant_id = app.tenant_id() and id like 'demo-%' and kind = 'insurance'
  loop
    perform public.pay_obligation(
      'demo-' || gen_random_uuid(), insurance.id, insurance.next_due, insurance.amount, insurance.next_due,
      insurance.pay_method);
  end loop;
end $$;

-- A vehicle of each sample branch, with two weeks of trips. One needs oil, and the insurance of the other runs out.
create or replace function app.sample_fleet(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  vehicle record;
begin
  for vehicle in
    select 'demo-' || gen_random_uuid() as id, branch.id as branch_id, owned.*, driver.id as driver_id, driver.name as driver
    from public.branches as branch
    join (values
      ('DEMO-1', 'أ ب ح 4821', 'ABJ 4821', 'van', 'تويوتا', 'Toyota', 'هايس', 'Hiace', 52400, 190, 700, 160),
      ('DEMO-2', 'د ر س 1177', 'DRS 1177', 'pickup', 'إيسوزو', 'Isuzu', 'دي ماكس', 'D-Max', 88150, 12, 3200, 20)
    ) as owned (code, plate, plate_en, kind, make, make_en, model, model_en, odometer, insured, oil_in, permitted)
      using (code)
    -- Neither a cook nor a doctor drives it.
    join app.employees as driver on driver.tenant_id = branch.tenant_id and driver.id like 'demo-%' and employee_code =
      case when branch.code = 'DEMO-1' and p_activity not in ('restaurant', 'clinic') then 'DEMO-7' else 'DEMO-5' end
    where branch.tenant_id = app.tenant_id() and branch.id like 'demo-%'
  loop
    insert into public.vehicles (
      id, branch_id, plate_no, vehicle_type, make, model, year, odometer, driver_employee_id, registration_expiry,
      insurance_expiry)
    values (vehicle.id, vehicle.branch_id, app.sample_text(vehicle.plate, vehicle.plate_en), vehicle.kind,
      app.sample_text(vehicle.make, vehicle.make_en), app.sample_text(vehicle.model, vehicle.model_en), 2022,
      vehicle.odometer, vehicle.driver_id, today + 300, today + vehicle.insured);
    perform public.log_vehicle_service(jsonb_build_object(
      'id', 'demo-' || gen_random_uuid(), 'vehicle_id', vehicle.id, 'kind', 'oil', 'done_on', today - 40, 'cost', 240,
      'odometer', vehicle.odometer + vehicle.oil_in - 5000, 'next_due_km', vehicle.odometer + vehicle.oil_in,
      'vendor', app.sample_text('ورشة الريان', 'Alrayan Garage')), true);
    insert into public.vehicle_trips
      (id, vehicle_id, trip_date, driver_name, from_place, to_place, km_start, km_end, purpose)
    select 'demo-' || gen_random_uuid(), vehicle.id, today - ago, vehicle.driver, app.sample_text('المستودع', 'Storeroom'),
      app.sample_text(place, place_en), vehicle.odometer + upto - km, vehicle.odometer + upto,
      app.sample_text('توصيل طلبات', 'Deliveries')
    from (
      select *, sum(km) over (order by ago desc) as upto
      from (values
        ('DEMO-1', 14, 'حي النخيل', 'Alnakheel district', 26), ('DEMO-1', 11, 'المنطقة الصناعية', 'Industrial area', 58),
        ('DEMO-1', 8, 'حي الروضة', 'Alrawdah district', 34), ('DEMO-1', 4, 'الميناء الجاف', 'Dry port', 72),
        ('DEMO-1', 1, 'حي العليا', 'Olaya district', 19),
        ('DEMO-2', 13, 'الخبر', 'Khobar', 44), ('DEMO-2', 10, 'المدينة الصناعية الثانية', 'Second Industrial City', 63),
        ('DEMO-2', 7, 'حي الشاطئ', 'Alshati district', 22), ('DEMO-2', 3, 'ميناء الملك عبدالعزيز', 'King Abdulaziz Port', 35),
        ('DEMO-2', 2, 'القطيف', 'Qatif', 51)
      ) as trip (code, ago, place, place_en, km)
      where code = vehicle.code
    ) as driven;
    insert into public.vehicle_permits (id, branch_id, permit_type, vehicle_id, permit_no, valid_from, valid_to)
    values ('demo-' || gen_random_uuid(), vehicle.branch_id, 'transport_card', vehicle.id,
      'TC-' || right(vehicle.plate_en, 4), today + vehicle.permitted - 365, today + vehicle.permitted);
  end loop;
end $$;

-- A branch gets a new front: its plan, what could go wrong, and who works on it. Another branch is to open next year.
create or replace function app.sample_projects(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  project constant text := 'demo-' || gen_random_uuid();
  centre constant text := 'demo-' || gen_random_uuid();
  ids constant text[] := array(select 'demo-' || gen_random_uuid() from generate_series(1, 8));
  title constant text := app.sample_text('تجديد واجهة الفرع', 'New front for the branch');
begin
  insert into public.cost_centers (id, code, name, kind) values (centre, 'DEMO-P1', title, 'project');
  insert into public.projects (
    id, code, name, manager_name, notes, status, cost_center_id, budget_amount, start_date, end_date)
  values
    (project, 'DEMO-P1', title, app.sample_person(1),
      app.sample_text('لوحة وإنارة ودهان جديد، والفرع يبقى مفتوحًا.',
        'A new sign, lights and paint, while the branch stays open.'),
      'active', centre, 12000, today - 30, today + 25),
    ('demo-' || gen_random_uuid(), 'DEMO-P2', app.sample_text('افتتاح فرع جديد', 'Opening of a new branch'),
      null, null, 'planned', null, 180000, today + 40, today + 160);
  perform public.post_expense(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'date', today - ago, 'description', app.sample_text(spent, spent_en),
    'category', 'أخرى', 'amount', amount, 'vat_rate', 15, 'vat_amount', amount * 0.15,
    'vendor', app.sample_text(vendor, vendor_en), 'method', 'bank', 'cost_center_id', centre))
  from (values
    (13, 'مخططات الواجهة', 'Drawings of the front', 'مكتب الأفق الهندسي', 'Alofoq Engineering', 2800),
    (5, 'كشافات وتمديدات', 'Lights and wiring', 'مؤسسة نور الشرق', 'Noor Alsharq Est.', 1900)
  ) as bill (ago, spent, spent_en, vendor, vendor_en, amount);
  insert into public.project_tasks (
    id, project_id, created_at, title, status, stage, progress, priority, assignee, start_date, due_date, estimated_hours,
    depends_on)
  select
    ids[place], project, now() - interval '30 days' + place * interval '1 minute', app.sample_text(task, task_en),
    case stage when 'done' then 'done' else 'open' end, stage, progress, priority, app.sample_person(assignee),
    today + first, today + last, hours, case when awaited > 0 then jsonb_build_array(ids[awaited]) else '[]' end
  from (values
    (1, 'عروض أسعار المقاولين', 'Offers from contractors', 'done', 100, 'high', 1, -30, -24, 6, 0),
    (2, 'المخططات ورخصة البلدية', 'Drawings and municipal permit', 'done', 100, 'normal', 1, -23, -12, 12, 1),
    (3, 'الكهرباء والإنارة', 'Wiring and lights', 'doing', 60, 'high', 3, -11, -1, 30, 2),
    (4, 'اختيار الألوان', 'Choice of colours', 'review', 80, 'urgent', 4, -4, 2, 4, 0),
    (5, 'اللوحة الخارجية', 'Outdoor sign', 'doing', 20, 'normal', 3, -2, 9, 20, 2),
    (6, 'الدهان والزجاج', 'Paint and windows', 'todo', 0, 'normal', null, 10, 18, 40, 5),
    (7, 'إعلان للعملاء', 'Notice to customers', 'todo', 0, 'low', 4, 14, 20, 3, 0),
    (8, 'استلام الأعمال', 'Acceptance of the work', 'todo', 0, 'high', 1, 25, 25, 4, 6)
  ) as task (place, task, task_en, stage, progress, priority, assignee, first, last, hours, awaited)
  order by place;
  insert into public.project_time_entries (id, project_id, task_id, employee_name, work_date, hours, created_by)
  select 'demo-' || gen_random_uuid(), project, ids[task], app.sample_person(worker), today - ago, hours, 'المالك'
  from (values (1, 1, 26, 3.5), (2, 1, 15, 6), (3, 3, 8, 7.5), (3, 3, 7, 8), (5, 3, 1, 4))
    as worked (task, worker, ago, hours);
  insert into public.project_risks (id, project_id, title, probability, impact, mitigation, created_by)
  values
    ('demo-' || gen_random_uuid(), project, app.sample_text('تأخر تصنيع اللوحة', 'The sign is made too late'), 3, 4,
      app.sample_text('متابعة أسبوعية مع المصنع', 'Ask the maker each week'), 'المالك'),
    ('demo-' || gen_random_uuid(), project, app.sample_text('ارتفاع أسعار الزجاج', 'Glass gets dearer'), 2, 3, null,
      'المالك');
end $$;
