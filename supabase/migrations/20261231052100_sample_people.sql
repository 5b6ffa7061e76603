-- What the sample company's people ask for, are told and own, in the language of whoever loads it.

-- Requests in every state that a request can be in. Nobody decides on one of his own, and nobody asks on a weekend.
create or replace function app.sample_requests(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  sample record;
  request public.requests;
  decided timestamptz;
begin
  perform public.ensure_default_request_types();
  -- Those that the company didn't have go with its samples; it gets them again with the first look at its requests.
  update public.request_types set id = 'demo-' || id where tenant_id = company and created_at >= now();

  for sample in
    select one.*, employee.id as employee_id, employee.name, employee.department, (
      select jsonb_agg(stage || '{"sla_hours": 72}' order by at)
      from jsonb_array_elements(type.stages) with ordinality as step (stage, at)) as stages
    from (values
      -- Days ago, the requester (0 is the owner), and at last how many stages decided.
      (150, 2, 'stationery', 'ورق طباعة وأحبار للطابعات', 'Printer paper and ink', 'approved', 1, null::numeric, null, null),
      (128, 1, 'maintenance', 'مكيف المستودع لا يبرّد', 'The storeroom’s air conditioner doesn’t cool', 'approved', 2,
        null, 'المستودع', 'Storeroom'),
      (119, 5, 'vehicle', 'نقل أثاث بين الفرعين', 'Move furniture between the branches', 'approved', 1, null, null, null),
      (104, 4, 'pantry', 'مياه وقهوة لقاعة الاجتماعات', 'Water and coffee for the meeting room', 'approved', 1, null, null,
        null),
      (92, 5, 'cleaning', 'مواد تنظيف للفرع', 'Cleaning supplies for the branch', 'approved', 1, null, null, null),
      (87, 5, 'advance', 'سلفة لشراء أثاث', 'Advance to buy furniture', 'rejected', 2, 9000, null, null),
      (84, 2, 'leave', 'إجازة سنوية', 'Annual leave', 'approved', 2, null, null, null), -- over before the attendance begins
      (63, 1, 'stationery', 'ملصقات للأرفف', 'Labels for the shelves', 'approved', 1, null, null, null),
      (57, 4, 'maintenance', 'تسرّب في مغسلة المكتب', 'The office sink leaks', 'approved', 2, null, 'المكتب', 'Office'),
      (41, 4, 'cleaning', 'مواد تنظيف للمستودع', 'Cleaning supplies for the storeroom', 'approved', 1, null, null, null),
      (30, 2, 'stationery', 'ملفات أرشيف وحافظات', 'Archive folders', 'cancelled', 0, null, null, null),
      (22, 0, 'pantry', 'ضيافة اجتماع المدراء', 'Refreshments for the managers’ meeting', 'approved', 1, null, null, null),
      (12, 1, 'vehicle', 'توصيل طلبية إلى الدمام', 'Deliver an order to Dammam', 'approved', 1, null, null, null),
      (9, 1, 'advance', 'سلفة لتجديد عقد الإيجار', 'Advance to renew a lease', 'in_progress', 1, 3500, null, null),
      (3, 5, 'maintenance', 'صيانة دورية لسيارة التوصيل', 'Regular service of the delivery van', 'in_progress', 1, null,
        'سيارة التوصيل', 'Delivery van'),
      (2, 1, 'leave', 'إجازة لزيارة الأهل', 'Leave to visit my family', 'in_progress', 0, null, null, null),
      (1, 0, 'maintenance', 'إنارة المدخل لا تعمل', 'The lights at the entrance are out', 'in_progress', 0, null, 'المدخل',
        'Entrance'),
      (1, 2, 'pantry', 'ضيافة لزيارة عميل', 'Refreshments for a customer’s visit', 'in_progress', 0, null, null, null)
    ) as one (days, place, type_code, title, title_en, status, decisions, amount, asset, asset_en)
    join public.request_types as type on type.tenant_id = company and type.code = one.type_code
    left join public.employees as employee
      on employee.tenant_id = company and employee.id like 'demo-%' and employee.employee_code = 'DEMO-' || one.place
    order by days desc
  loop
    insert into public.requests (
      id, created_at, type_code, title, amount, requester_employee_id, requester_name, requester_department, status,
      payload, stages_snapshot, current_stage, submitted_at, decided_at, rejection_reason)
    select
      'demo-' || gen_random_uuid(), sent, sample.type_code, app.sample_text(sample.title, sample.title_en), sample.amount,
      sample.employee_id, coalesce(sample.name, 'المالك'), sample.department, sample.status,
      case sample.type_code
        when 'leave' then jsonb_build_object('date_from', sent::date + 14, 'date_to', sent::date + 20, 'days', 7)
        when 'maintenance' then jsonb_build_object(
          'maintenance_kind', case sample.place when 5 then 'preventive' else 'breakdown' end,
          'asset', app.sample_text(sample.asset, sample.asset_en))
        else '{}' end,
      sample.stages,
      sample.decisions - case when sample.status in ('approved', 'rejected') then 1 else 0 end, sent,
      case when sample.status in ('approved', 'rejected') then sent + sample.decisions * interval '20 hours' end,
      case sample.status when 'rejected' then
        app.sample_text('المبلغ أكبر من راتبين', 'That is more than two months’ pay') end
    from (select now() - sample.days * interval '1 day' as on_time) as planned
    cross join lateral (
      select on_time - greatest(0, extract(dow from on_time at time zone 'Asia/Riyadh') - 4) * interval '1 day' as sent
    ) as moment
    returning * into request;

    for stage in 0 .. sample.decisions loop
      exit when stage = jsonb_array_length(request.stages_snapshot)
        or stage = sample.decisions and sample.status <> 'in_progress';
      decided := case when stage < sample.decisions then request.submitted_at + (stage + 1) * interval '20 hours' end;
      insert into public.request_steps (
        id, request_id, stage_index, stage_key, department, status, acted_at, acted_by_name, remarks)
      select
        'demo-' || gen_random_uuid(), request.id, stage, key, department,
        case when decided is null then 'pending' when is_refusal then 'rejected' else 'approved' end, decided,
        case when decided is not null then decider end, case when is_refusal then request.rejection_reason end
      from jsonb_to_record(request.stages_snapshot -> stage) as decides (key text, department text)
      cross join lateral (
        select
          decided is not null and sample.status = 'rejected' and stage = sample.decisions - 1 as is_refusal,
          coalesce(app.sample_person(
            case department when 'hr' then 4 when 'finance' then 2 when 'warehouse' then 3 end), 'المالك') as decider
      ) as who;
      if decided is not null then
        insert into public.request_approvals (
          id, request_id, stage_index, approver_name, approver_department, decision, decided_at, remarks)
        select 'demo-' || gen_random_uuid(), request_id, stage_index, acted_by_name, department, status, acted_at, remarks
        from public.request_steps where request_id = request.id and tenant_id = company and stage_index = stage;
      end if;
    end loop;
    -- What was approved long ago was carried out.
    if sample.status = 'approved' and sample.days > 20 then
      insert into public.request_fulfillments (id, request_id, outcome, done_by, done_at)
      values ('demo-' || gen_random_uuid(), request.id, 'done', 'المالك', request.decided_at + interval '1 day');
    end if;
  end loop;
  -- Their numbers name the year in which they were sent.
  update public.requests set number = replace(
    number, to_char(app.riyadh_day(), '-YYYY-'), to_char(app.riyadh_day(submitted_at), '-YYYY-'))
  where tenant_id = company and id like 'demo-%';

  insert into public.request_notes (id, created_at, request_id, kind, body, party, created_by, created_by_dept)
  select 'demo-' || gen_random_uuid(), submitted_at + interval '5 hours', id, 'info_request',
    app.sample_text('من يتولى عملك في هذه الأيام؟', 'Who takes over your work in these days?'), 'requester',
    app.sample_person(4), 'hr'
  from public.requests where tenant_id = company and id like 'demo-%' and type_code = 'leave' and status = 'in_progress';
end $$;

-- A terminal at the gate. By a quarter past eight everybody has come today, and what the last one pressed waits to be seen.
create or replace function app.sample_terminals(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  now_here constant timestamp := now() at time zone 'Asia/Riyadh';
  today constant date := now_here::date;
  gate constant text := 'demo-' || gen_random_uuid();
begin
  insert into public.att_devices (id, name, brand)
  values (gate, app.sample_text('بوابة المكتب', 'Office gate'), 'zkteco');
  if now_here < today + time '08:15' or extract(dow from today) in (5, 6) then
    return;
  end if;
  insert into public.attendance (
    id, employee_id, employee_name, date, status, check_in, hours, worked_minutes, late_minutes, early_leave_minutes,
    overtime_minutes, source, device_id)
  select 'demo-' || gen_random_uuid(), id, name, today, 'present',
    today || 'T08:0' || right(employee_code, 1)::integer * 7 % 10 || ':00', 0, 0, 0, 0, 0, 'device', gate
  from public.employees where tenant_id = app.tenant_id() and id like 'demo-%' and employee_code <> 'DEMO-5';
  insert into public.att_punches (id, device_id, device_user_id, punched_at)
  values ('demo-' || gen_random_uuid(), gate, 'DEMO-5', (today + time '08:14') at time zone 'Asia/Riyadh');
end $$;

-- Two shifts and a cycle of them, the first in the sample branches alone: anywhere else it would make real people late. The
-- site is switched off, because an active one keeps people from checking in anywhere else.
create or replace function app.sample_shifts(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  morning constant text := 'demo-' || gen_random_uuid();
  night constant text := 'demo-' || gen_random_uuid();
begin
  insert into public.work_shifts (
    id, name, start_time, end_time, break_start, break_end, break_minutes, grace_minutes, work_days)
  values
    (morning, app.sample_text('الدوام الصباحي', 'Day shift'), '08:00', '17:00', '12:00', '13:00', 60, 10, '[0, 1, 2, 3, 4]'),
    (night, app.sample_text('وردية الليل', 'Night shift'), '22:00', '06:00', null, null, 30, 10, '[0, 1, 2, 3, 4, 5, 6]');
  insert into public.shift_rotations (id, name, steps)
  values ('demo-' || gen_random_uuid(), app.sample_text('دورة الحراسة', 'Guards’ cycle'), jsonb_build_array(
    jsonb_build_object('shift_id', morning, 'days', 2), jsonb_build_object('shift_id', night, 'days', 2),
    jsonb_build_object('shift_id', null, 'days', 2)));
  insert into public.shift_assignments (id, scope, scope_id, employee_name, shift_id, from_date)
  select 'demo-' || gen_random_uuid(), 'branch', id, name, morning, today - 60
  from public.branches where tenant_id = app.tenant_id() and id like 'demo-%';
  insert into public.work_sites (id, name, lat, lng, active)
  select 'demo-' || gen_random_uuid(), name, 24.6905, 46.6853, false
  from public.branches where tenant_id = app.tenant_id() and id like 'demo-%' and code = 'DEMO-1';
end $$;

-- The working lives of the sample company's people: one contract ends soon, one person leaves.
create or replace function app.sample_personnel(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
begin
  insert into public.employee_contracts (
    id, employee_id, employee_name, contract_type, start_date, end_date, probation_end, basic_salary, allowances, status,
    terminated_on)
  select 'demo-' || gen_random_uuid(), staff.id, name, kind, today + starts, today + ends, today + tried, salary,
    coalesce(housing_allowance, 0) + coalesce(transport_allowance, 0), status,
    case status when 'terminated' then today + ends end
  from (values
    (1, 'open', -1900, null, null, 'active'),
    (2, 'fixed', -330, 34, null, 'active'),
    (3, 'fixed', -800, -71, null, 'terminated'),
    (3, 'fixed', -70, 294, 9, 'active'),
    (4, 'fixed', -135, 229, null, 'active'),
    (5, 'fixed', -349, 15, null, 'active'),
    (6, 'open', -620, null, null, 'active'),
    (7, 'fixed', -205, 160, null, 'active'),
    (8, 'fixed', -125, 240, null, 'active')
  ) as contract (at, kind, starts, ends, tried, status)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.employee_assets (
    id, employee_id, employee_name, asset_name, category, serial_no, issued_date, condition_out, condition_in,
    returned_date, status)
  select 'demo-' || gen_random_uuid(), staff.id, name, app.sample_text(asset, asset_en), kind, serial, today - ago,
    app.sample_text('جديد', 'New'), case when back is not null then app.sample_text('سليمة', 'Good') end, today - back,
    case when back is null then 'issued' else 'returned' end
  from (values
    (1, 'سيارة الفرع', 'Branch car', 'vehicle', 'VH-2207', 400, null),
    (2, 'حاسب محمول 14 بوصة', '14-inch laptop', 'laptop', 'LT-10482', 320, null),
    (4, 'حاسب محمول 14 بوصة', '14-inch laptop', 'laptop', 'LT-10517', 130, null),
    (5, 'مفاتيح المستودع', 'Storeroom keys', 'card_keys', null, 300, 20),
    (5, 'جوال العمل', 'Work phone', 'phone', 'PH-3391', 300, null)
  ) as held (at, asset, asset_en, kind, serial, ago, back)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.employee_offboardings (
    id, employee_id, employee_name, reason, notice_date, last_day, deductions, hire_date, years_of_service, final_wage,
    eosb_amount, net_amount, clearance, status)
  select 'demo-' || gen_random_uuid(), id, name, 'contract_end', today - 30, last, 0, hire_date, round(years, 3), wage, award,
    award, (
      select jsonb_agg(jsonb_build_object('key', key, 'done', key in ('handover', 'finance')))
      from unnest('{custody,handover,accounts,finance,exit}'::text[]) as key), 'open'
  from app.employees as staff
  cross join lateral (
    select today + 15 as last, app.served_years(hire_date, today + 15) as years,
      salary + housing_allowance + transport_allowance + other_allowance as wage) as service
  cross join lateral (select app.end_of_service_award(wage, hire_date, last, 'contract_end') as award) as due
  where tenant_id = company and employee_code = 'DEMO-5';

  insert into public.performance_goals (
    id, employee_id, employee_name, title, period, unit, target_value, current_value, weight, status)
  select 'demo-' || gen_random_uuid(), staff.id, name, app.sample_text(goal, goal_en), to_char(today, 'YYYY-"Q"Q'),
    app.sample_text(unit, unit_en), target, reached, weight, status
  from (values
    (1, 'زيادة مبيعات الفرع', 'Raise the branch’s sales', 'ريال', 'SAR', 250000, 182000, 3, 'active'),
    (1, 'خفض أيام التحصيل', 'Collect debts sooner', 'يوم', 'days', 10, 4, 1, 'active'),
    (2, 'إقفال الشهر خلال خمسة أيام', 'Close each month within five days', 'شهر', 'months', 3, 3, 1, 'done'),
    (3, 'جرد المستودع دون فروق', 'Stock counts without differences', 'جرد', 'counts', 4, 3, 1, 'active')
  ) as goal (at, goal, goal_en, unit, unit_en, target, reached, weight, status)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.performance_reviews (
    id, employee_id, employee_name, period, quality, productivity, teamwork, attendance, initiative, strengths, improvements,
    reviewer)
  select 'demo-' || gen_random_uuid(), staff.id, name,
    to_char(today - 180, 'YYYY-"H"') || ceil(extract(month from today - 180) / 6), scores[1], scores[2], scores[3],
    scores[4], scores[5], app.sample_text(strong, strong_en), app.sample_text(weak, weak_en), app.sample_person(1)
  from (values
    (2, '{5,4,5,5,4}'::integer[], 'دقيقة في أرقامها', 'Exact figures', 'توثيق ما يُنجَز', 'Write down what was done'),
    (3, '{4,4,3,5,3}', 'يأتي في موعده دائمًا', 'Always on time', 'تسليم المناوبة بوضوح', 'Clear handovers'),
    (4, '{4,5,5,4,4}', 'سريعة في الرد على زملائها', 'Quick answers to colleagues', 'متابعة الطلبات القديمة',
      'Follow up on old requests')
  ) as review (at, scores, strong, strong_en, weak, weak_en)
  join app.employees as staff on staff.tenant_id = company and employee_code = 'DEMO-' || at;

  insert into public.training_courses (
    id, title, provider, start_date, end_date, hours, cost_per_person, location, attendees, status)
  select 'demo-' || gen_random_uuid(), app.sample_text(title, title_en), app.sample_text(provider, provider_en),
    today + starts, today + starts + 1, hours, cost, app.sample_text('قاعة الاجتماعات', 'Meeting room'), (
      select jsonb_agg(jsonb_build_object(
        'employee_id', id, 'name', name, 'passed', starts < 0 and employee_code <> 'DEMO-5'))
      from app.employees where tenant_id = company and employee_code in ('DEMO-3', 'DEMO-4', 'DEMO-5')),
    case when starts < 0 then 'completed' else 'planned' end
  from (values
    ('السلامة في المستودعات', 'Safety in warehouses', 'مركز الأمان للتدريب', 'Alaman Training Centre', -40, 12, 450),
    ('خدمة العملاء', 'Customer service', 'معهد المهارات', 'Skills Institute', 21, 8, 300)
  ) as course (title, title_en, provider, provider_en, starts, hours, cost);
end $$;

-- What waits for a decision in the sample company, and a warning that was given.
create or replace function app.sample_discipline(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  insert into public.hr_violations (
    id, employee_id, employee_name, code, title, category, occurred_on, discovered_on, occurrence_no, penalty_kind,
    penalty_value, daily_wage, suggested_amount, amount, tier, source, status)
  select 'demo-' || gen_random_uuid(), employee.id, employee.name, violation.code, app.sample_text(title, title_en),
    category, today - days, today - days, repetition, kind, share, wage, fine, fine, tier, 'manual', violation.status
  from (values
    (2, 'O01', 'التواجد دون مبرر في غير مكان العمل المخصص للعامل أثناء وقت الدوام',
      'Being outside the assigned workplace without reason during working hours',
      'work', 3, 1, 'pct', 10, 'fine', 'pending'),
    (3, 'O09', 'الإهمال في العهد التي بحوزته (سيارات، آلات، أجهزة، معدات…)',
      'Negligence with assets in his custody (vehicles, machines, devices, tools…)',
      'work', 6, 1, 'days', 2, 'heavy', 'pending'),
    (4, 'O11', 'النوم أثناء العمل', 'Sleeping during work', 'work', 20, 1, 'warning', 0, 'light', 'approved')
  ) as violation (place, code, title, title_en, category, days, repetition, kind, share, tier, status)
  join public.employees as employee on tenant_id = app.tenant_id() and employee_code = 'DEMO-' || place
  cross join lateral (
    select round((salary + coalesce(housing_allowance, 0) + coalesce(transport_allowance, 0)
      + coalesce(other_allowance, 0)) / 30, 2) as wage
  ) as day
  cross join lateral (
    select round(wage * case kind when 'pct' then share / 100.0 when 'days' then share else 0 end, 2) as fine
  ) as penalty
  where employee.id like 'demo-%';
end $$;

-- News of the sample company, and what its people asked their departments for.
create or replace function app.sample_hub(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  insert into public.hr_requests (
    id, created_at, department, type, employee_id, employee_name, requested_by_name, requested_by_role, items, amount,
    details, status, dept_remarks, dept_approved_by, dept_approved_at)
  select
    'demo-' || gen_random_uuid(), now() - days * interval '1 day', sample.department, type, employee.id,
    employee.name, employee.name, coalesce(employee.job_title, ''), jsonb_build_array(jsonb_strip_nulls(jsonb_build_object(
      'description', app.sample_text(goods, goods_en), 'qty', qty, 'est_price', price))), coalesce(qty * price, 0),
    app.sample_text(details, details_en), status,
    case when decider is not null then app.sample_text('متوفر في المستودع', 'There are some in the storeroom') end,
    app.sample_person(decider), case when decider is not null then now() - interval '20 hours' end
  from (values
    (2, 1, 'finance', 'purchase_request', 'كرسي مكتب', 'Office chair', 2, 450, 'كرسيان بدل المكسورين في الاستقبال',
      'In place of the two broken ones at the reception', 'pending_dept', null),
    (3, 4, 'warehouse', 'stationery', 'ورق طباعة A4', 'A4 paper', 10, null, 'للفرع', 'For the branch', 'dept_approved', 3)
  ) as sample (days, place, department, type, goods, goods_en, qty, price, details, details_en, status, decider)
  join app.employees as employee on employee.tenant_id = app.tenant_id()
    and employee.id like 'demo-%' and employee.employee_code = 'DEMO-' || sample.place;

  insert into public.announcements (id, created_at, kind, title, body, ends_on, created_by)
  select 'demo-' || gen_random_uuid(), now() - days * interval '1 day', kind, app.sample_text(title, title_en),
    app.sample_text(body, body_en), today + until, 'المالك'
  from (values
    (1, 'decree', 'تعديل أوقات الدوام', 'New working hours', 'يبدأ الدوام عند الثامنة صباحاً من الأحد القادم.',
      'From next Sunday on, work begins at eight in the morning.', 14),
    (3, 'calendar', 'الجرد السنوي', 'Yearly stock count', 'يُغلق المستودع مساء الخميس من الرابعة إلى الثامنة.',
      'The storeroom is closed on Thursday from four to eight in the evening.', 7)
  ) as news (days, kind, title, title_en, body, body_en, until);
  insert into public.hiring_requests (
    id, created_at, department, job_title, description, status, decided_at, published_at, closing_date, requested_by_name)
  select 'demo-' || gen_random_uuid(), now() - (ago + 2) * interval '1 day', app.sample_text(department, department_en),
    app.sample_text(job, job_en), app.sample_text(details, details_en), 'approved', now() - ago * interval '1 day',
    now() - ago * interval '1 day', today + 30, 'المالك'
  from (values
    (2, 'المبيعات', 'Sales', 'مندوب مبيعات', 'Sales representative', 'خبرة سنتين ورخصة قيادة سارية',
      'Two years of experience and a valid driving licence'),
    (9, 'المستودعات', 'Warehouse', 'مساعد أمين مستودع', 'Storekeeper’s assistant', 'دوام كامل، والتدريب علينا',
      'Full time; we train you')
  ) as vacancy (ago, department, department_en, job, job_en, details, details_en);
  insert into public.milestones (id, created_at, kind, occasion, title, person_name, event_date, created_by)
  select 'demo-' || gen_random_uuid(), now() - ago * interval '1 day', 'personal', occasion, app.sample_text(title, title_en),
    app.sample_person(place), today - ago, 'المالك'
  from (values
    (1, 2, 'marriage', 'زواج مبارك', 'Wedding'),
    (2, 12, 'certification', 'شهادة محاسب معتمد', 'Now a certified accountant')
  ) as occasion (place, ago, occasion, title, title_en);
  insert into public.meetings (id, title, starts_at, duration_min, provider, link, audience, created_by)
  select 'demo-' || gen_random_uuid(), app.sample_text(title, title_en),
    -- Nobody meets on a weekend.
    (day + case when weekday > 4 then 7 - weekday else 0 end + starts) at time zone 'Asia/Riyadh', minutes, 'jitsi',
    'https://meet.jit.si/NAVO-' || md5(gen_random_uuid()::text), 'all', 'المالك'
  from (values
    (1, time '10:00', 45, 'متابعة أهداف الشهر', 'Review of the month’s goals'),
    (4, time '13:30', 30, 'اجتماع المبيعات الأسبوعي', 'Weekly sales meeting')
  ) as meeting (days, starts, minutes, title, title_en)
  cross join lateral (select today + days as day, extract(dow from today + days)::integer as weekday) as planned;
end $$;
