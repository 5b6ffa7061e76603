-- What the sample company's people, premises and equipment cost it.

-- Who works there, and when they came and went in the last two months. Nobody signs in as one of them, and without phone
-- numbers nobody is called. Their accounts pass every check, and no bank has any of so many zeros.
create or replace function app.sample_employees(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  insert into public.employees (
    id, employee_code, name, job_title, department, salary, housing_allowance, transport_allowance, is_saudi, hire_date,
    iqama_expiry, kafala_end, national_id, iqama_number, iban, branch_id, cost_center_id, has_login, photo)
  select 'demo-' || place || '-' || gen_random_uuid(), 'DEMO-' || place, app.sample_text(person.name, name_en),
    app.sample_text(title, title_en), app.sample_text(unit, unit_en), salary, salary / 4, salary / 10, is_saudi,
    today - served, today + permit, today + contract,
    case when is_saudi then 1000000000 + place end, case when not is_saudi then 2000000000 + place end,
    'SA' || lpad((98 - mod((account || '281000')::numeric, 97))::text, 2, '0') || account, branch.id, branch.cost_center_id,
    false, 'data:image/svg+xml;base64,' || replace(encode(convert_to(format(
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400" width="300" height="400">'
      '<rect width="300" height="400" fill="hsl(%1$s 45%% 85%%)"/><g fill="hsl(%1$s 40%% 45%%)">'
      '<circle cx="150" cy="165" r="65"/><path d="M25 400c0-95 50-150 125-150s125 55 125 150z"/></g></svg>', place * 67),
      'UTF8'), 'base64'), chr(10), '')
  from (values
    (1, 'خالد الشمري', 'Khaled Alshammari', true, 1900, null, 400, 1),
    (2, 'منى العسيري', 'Mona Alasiri', true, 1100, null, 250, 1),
    (3, 'عمران حسين', 'Omran Hussain', false, 800, 25, 300, 2),
    (4, 'لمى السبيعي', 'Lama Alsubaie', true, 500, null, 45, 1),
    (5, 'يوسف إقبال', 'Yousef Iqbal', false, 350, 190, 190, 2),
    (6, 'سارة العمري', 'Sara Alomari', true, 620, null, 110, 1),
    (7, 'مصطفى عبدالله', 'Mustafa Abdullah', false, 940, 140, 160, 1),
    (8, 'بلال أحمد', 'Bilal Ahmed', false, 560, 230, 240, 2)
  ) as person (place, name, name_en, is_saudi, served, permit, contract, at)
  join (values
    (null, 1, 'مدير الفرع', 'Branch manager', 'الإدارة', 'Management', 12000),
    (null, 2, 'محاسبة', 'Accountant', 'المالية', 'Finance', 8000),
    (null, 3, 'أمين مستودع', 'Storekeeper', 'المستودعات', 'Warehouses', 4500),
    (null, 4, 'أخصائية موارد بشرية', 'HR specialist', 'الموارد البشرية', 'Human resources', 7000),
    (null, 5, 'سائق', 'Driver', 'النقل', 'Transport', 3200),
    ('retail', 6, 'كاشير', 'Cashier', 'المبيعات', 'Sales', 4000),
    ('retail', 7, 'مشرف صالة', 'Floor supervisor', 'المبيعات', 'Sales', 4200),
    ('retail', 8, 'بائع', 'Sales assistant', 'المبيعات', 'Sales', 3000),
    ('restaurant', 6, 'كاشير', 'Cashier', 'الصالة', 'Dining room', 4000),
    ('restaurant', 7, 'رئيس الطهاة', 'Head chef', 'المطبخ', 'Kitchen', 6500),
    ('restaurant', 8, 'نادل', 'Waiter', 'الصالة', 'Dining room', 2800),
    ('contracting', 6, 'مهندسة موقع', 'Site engineer', 'المشاريع', 'Projects', 9000),
    ('contracting', 7, 'مشرف عمال', 'Foreman', 'المشاريع', 'Projects', 5500),
    ('contracting', 8, 'كهربائي', 'Electrician', 'المشاريع', 'Projects', 3600),
    ('clinic', 6, 'موظفة استقبال', 'Receptionist', 'الاستقبال', 'Reception', 5000),
    ('clinic', 7, 'طبيب عام', 'General practitioner', 'العيادات', 'Clinics', 14000),
    ('clinic', 8, 'ممرض', 'Nurse', 'العيادات', 'Clinics', 4800),
    ('realestate', 6, 'مسؤولة تأجير', 'Leasing officer', 'التأجير', 'Leasing', 7000),
    ('realestate', 7, 'فني صيانة', 'Maintenance technician', 'الصيانة', 'Maintenance', 3800),
    ('realestate', 8, 'حارس', 'Guard', 'الصيانة', 'Maintenance', 2500),
    ('manufacturing', 6, 'مسؤولة مبيعات', 'Sales officer', 'المبيعات', 'Sales', 6000),
    ('manufacturing', 7, 'نجار', 'Carpenter', 'الإنتاج', 'Production', 4500),
    ('manufacturing', 8, 'دهّان', 'Painter', 'الإنتاج', 'Production', 3600),
    ('logistics', 6, 'منسقة شحن', 'Shipping coordinator', 'العمليات', 'Operations', 6500),
    ('logistics', 7, 'سائق شاحنة', 'Truck driver', 'النقل', 'Transport', 4200),
    ('logistics', 8, 'عامل مناولة', 'Loader', 'العمليات', 'Operations', 2600)
  ) as post (activity, post, title, title_en, unit, unit_en, salary)
    on post = place and coalesce(activity, p_activity) = p_activity
  cross join lateral (select '80' || lpad(place::text, 18, '0') as account) as bank
  left join public.branches as branch
    on branch.tenant_id = app.tenant_id() and branch.id like 'demo-%' and branch.code = 'DEMO-' || at;

  insert into public.attendance (
    id, employee_id, employee_name, date, status, check_in, check_out, hours, worked_minutes, late_minutes,
    early_leave_minutes, overtime_minutes, source)
  select 'demo-' || gen_random_uuid(), employee.id, name, day::date, case when away then 'absent' else 'present' end,
    case when not away then to_char(day + interval '8 hours' + came * interval '1 minute', 'YYYY-MM-DD"T"HH24:MI:SS') end,
    case when not away then to_char(day + interval '17 hours' + stayed * interval '1 minute', 'YYYY-MM-DD"T"HH24:MI:SS') end,
    round(worked / 60.0, 2), worked, case when came > 10 then came else 0 end, 0, stayed, 'manual'
  from public.employees as employee
  cross join generate_series(today - 60, today - 1, interval '1 day') as day
  cross join lateral (select right(employee_code, 1)::integer * 7 + (day::date - date '2020-01-01') as turn) as one
  cross join lateral (
    select turn % 29 = 0 and employee_code in ('DEMO-2', 'DEMO-5') as away,
      case when turn % 19 = 0 and employee_code in ('DEMO-6', 'DEMO-8') then 25 else turn % 11 end as came,
      case when turn % 9 = 0 and employee_code = 'DEMO-7' then 90 else 0 end as stayed
  ) as that_day
  cross join lateral (select case when away then 0 else 480 - came + stayed end as worked) as all_day -- but for the break
  where employee.tenant_id = app.tenant_id() and employee.id like 'demo-%'
    and extract(dow from day) not in (5, 6);
end $$;

-- What it spends month by month; the last bill isn't paid yet. Until its payroll begins, two months ago, wages are among it.
-- Beside people of the company's own it has no payroll, and its wages pay nobody who waits for his.
create or replace function app.sample_spending(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  beside_others constant boolean := exists (
    select from app.employees where tenant_id = company and id not like 'demo-%');
  expense record;
begin
  for expense in
    select day, app.sample_text(ar, en) as title, app.sample_text(kind, kind_en) as category,
      app.sample_text(vendor, vendor_en) as vendor, centre, case category when 'government' then 0 else 15 end as vat_rate,
      case when on_day = 0 then null when amount < 300 then 'cash' else 'bank' end as method, null as pays,
      round(amount * case
        when follows = 'sales' then pace when follows = 'summer' and extract(month from day) between 5 and 9 then 1.5 else 1
      end, 1) as amount
    from (values
      -- The day of the month, and each how many months.
      ('retail', 25, 1, 'إيجار المعرضين', 'Rent of both shops', 'rent', 9000, null, 1),
      ('restaurant', 25, 1, 'إيجار المطعمين', 'Rent of both restaurants', 'rent', 12000, null, 1),
      ('contracting', 25, 1, 'إيجار المكتب والمستودع', 'Rent of office and storeroom', 'rent', 5500, null, 1),
      ('clinic', 25, 1, 'إيجار العيادتين', 'Rent of both clinics', 'rent', 11000, null, 1),
      ('realestate', 1, 1, 'إيجار المكتب', 'Office rent', 'rent', 5000, null, 1),
      ('manufacturing', 1, 1, 'إيجار الورشة والمعرض', 'Rent of workshop and showroom', 'rent', 12000, null, 1),
      ('logistics', 1, 1, 'إيجار المستودعات', 'Rent of the warehouses', 'rent', 15000, null, 1),
      ('retail', 27, 1, 'توصيل الطلبات', 'Home deliveries', 'transport', 3200, 'sales', 1),
      ('restaurant', 27, 1, 'عمولات تطبيقات التوصيل', 'Commissions of delivery apps', 'marketing', 13000, 'sales', 1),
      ('contracting', 27, 1, 'أعمال مقاولي الباطن', 'Subcontracted works', 'subcontractors', 56000, 'sales', 2),
      ('clinic', 27, 1, 'أتعاب الأطباء الزائرين', 'Fees of visiting doctors', 'doctors', 29000, 'sales', 1),
      ('realestate', 27, 1, 'صيانة المباني ونظافتها', 'Upkeep of the buildings', 'maintenance', 19000, null, 2),
      ('manufacturing', 27, 1, 'صيانة المناشير والآلات', 'Service of saws and machines', 'maintenance', 4500, 'sales', 2),
      ('logistics', 27, 1, 'أجور الناقلين والوقود', 'Carriers and fuel', 'transport', 55000, 'sales', 1),
      ('logistics', 27, 1, 'أجور الناقلين والوقود', 'Carriers and fuel', 'transport', 61000, 'sales', 2),
      (null, 20, 1, 'فاتورة الكهرباء', 'Electricity bill', 'utilities', 1240, 'summer', 2),
      (null, 1, 1, 'اشتراك الإنترنت والهاتف', 'Internet and phones', 'communications', 345, null, 1),
      (null, 16, 2, 'إعلانات في وسائل التواصل', 'Social media ads', 'marketing', 1500, 'sales', 1),
      (null, 9, 3, 'صيانة التكييف', 'Air conditioning service', 'maintenance', 480, 'summer', 1),
      (null, 5, 3, 'ضيافة العملاء', 'Refreshments for customers', 'hospitality', 165, null, 2),
      (null, 6, 12, 'تجديد رخصة البلدية', 'Renewal of the municipal licence', 'government', 900, null, 2),
      (null, 0, 1, 'أدوات مكتبية', 'Office supplies', 'office', 212.4, null, 2) -- two days ago
    ) as spent (activity, on_day, every, ar, en, category, amount, follows, centre)
    join (values
      ('rent', 'إيجار', 'Rent', 'شركة دار العقار', 'Dar Alaqar Co.'),
      ('transport', 'مواصلات ونقل', 'Transportation', 'مؤسسة طرق الوسط', 'Turuq Alwasat Est.'),
      ('marketing', 'تسويق وإعلان', 'Marketing & advertising', 'وكالة مدار', 'Madar Agency'),
      ('subcontractors', 'مقاولو الباطن', 'Subcontractors', 'مؤسسة ساعد البناء', 'Saed Construction Est.'),
      ('doctors', 'أتعاب الأطباء', 'Doctors’ fees', 'مجمع الدقة الطبي', 'Aldiqqa Medical Centre'),
      ('maintenance', 'صيانة', 'Maintenance', 'مؤسسة نسيم الشمال', 'Naseem Alshamal Est.'),
      ('utilities', 'كهرباء وماء', 'Utilities (electricity/water)', 'شركة الكهرباء', 'Electricity company'),
      ('communications', 'اتصالات وإنترنت', 'Communications & internet', 'شركة الاتصالات', 'Telecom company'),
      ('hospitality', 'ضيافة', 'Hospitality', 'محمصة الديرة', 'Aldeerah Roastery'),
      ('government', 'رسوم حكومية', 'Government fees', 'البلدية', 'Municipality'),
      ('office', 'أدوات مكتبية', 'Office supplies', 'مكتبة الواحة', 'Alwaha Stationery')
    ) as category (category, kind, kind_en, vendor, vendor_en) using (category)
    join app.sample_days(p_activity) as days
      on case on_day when 0 then day = today - 2 else on_day = extract(day from day) end
        and extract(month from day)::integer % every = 0
    where coalesce(activity, p_activity) = p_activity
    union all
    select app.month_end(month), app.sample_text('رواتب ', 'Wages ') || month,
      app.sample_text('الرواتب والأجور', 'Salaries & Wages'), '', null, 0, 'bank',
      case when beside_others then 'others' else month end, sum(app.full_wage(person))
    from generate_series(
      app.sample_began(), date_trunc('month', today) - interval '1 month' * case when beside_others then 1 else 3 end,
      interval '1 month') as begun
    cross join lateral (select to_char(begun, 'YYYY-MM') as month) as named
    join app.employees as person on tenant_id = company and id like 'demo-%' and hire_date < begun
    group by month
    order by day
  loop
    perform public.post_expense(jsonb_build_object(
      'id', 'demo-' || gen_random_uuid(), 'description', expense.title, 'category', expense.category, 'date', expense.day,
      'amount', expense.amount, 'vat_rate', expense.vat_rate, 'vat_amount', round(expense.amount * expense.vat_rate / 100.0, 2),
      'vendor', expense.vendor, 'method', expense.method, 'paid', expense.method is not null,
      'due_date', case when expense.method is null then today + 28 end, 'pays', expense.pays, 'cost_center_id', (
        select id from public.cost_centers
        where tenant_id = company and id like 'demo-%' and code = 'DEMO-' || expense.centre)));
  end loop;
end $$;

-- The last two months' pay of the sample company's people, unless others work there already: a run pays all.
create or replace function app.sample_payroll(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  pay_month text;
begin
  if exists (select from app.employees where tenant_id = company and id not like 'demo-%') then
    return;
  end if;
  foreach pay_month in array array[
    to_char(app.riyadh_day() - interval '2 months', 'YYYY-MM'), to_char(app.riyadh_day() - interval '1 month', 'YYYY-MM')]
  loop
    perform public.approve_payroll(jsonb_build_object(
      'id', 'demo-' || gen_random_uuid(), 'month', pay_month, 'details', (
        select coalesce(jsonb_agg(line order by place), '[]') from app.payroll_lines(company, pay_month, '[]'))));
  end loop;
end $$;

-- What the company works with.
create or replace function app.sample_assets(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.today();
begin
  insert into public.fixed_assets (
    id, name, category, serial_no, acquisition_date, cost, vat_amount, salvage_value, useful_life_months, method,
    payment_method, cost_center_id)
  select 'demo-' || gen_random_uuid(), app.sample_text(name, name_en), app.sample_text(category, category_en), serial_no,
    today - age, cost, cost * 0.15, cost / 10, life, 'straight_line', 'bank', (
      select id from public.cost_centers
      where tenant_id = app.tenant_id() and id like 'demo-%' and code = 'DEMO-' || centre)
  from (values
    ('شاحنة توصيل صغيرة', 'Small delivery truck', 'مركبات', 'Vehicles', 'DEMO-3107', 158, 42000, 60, 2),
    ('أجهزة نقاط البيع', 'Till devices', 'أجهزة', 'Devices', 'DEMO-PC-2', 97, 7800, 36, 1),
    ('أثاث المكاتب', 'Office furniture', 'أثاث', 'Furniture', '', 72, 9600, 60, 1)
  ) as asset (name, name_en, category, category_en, serial_no, age, cost, life, centre);
  perform public.post_depreciation(array(
    select id from public.fixed_assets where tenant_id = app.tenant_id() and id like 'demo-%'
  ), to_char(app.last_month_end(), 'YYYY-MM'), app.sample_text('إهلاك أصول ثابتة', 'Fixed-asset depreciation'));
end $$;

-- What it means to spend in the year: what the last twelve months cost, with some room for most of it.
create or replace function app.sample_budgets(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.today();
begin
  insert into public.budgets (id, year, category, amount)
  select 'demo-' || gen_random_uuid(), extract(year from today), app.sample_text(ar, en),
    ceil(sum(amount + coalesce(settled, 0)) * room / 500) * 500
  from (values
    ('الرواتب والأجور', 'Salaries & Wages', 1.06), ('إيجار', 'Rent', 1.02), ('تسويق وإعلان', 'Marketing & advertising', 0.9),
    ('مقاولو الباطن', 'Subcontractors', 1.3), ('أتعاب الأطباء', 'Doctors’ fees', 1.04),
    ('مواصلات ونقل', 'Transportation', 1.3), ('صيانة', 'Maintenance', 1.4),
    ('كهرباء وماء', 'Utilities (electricity/water)', 1.3), ('اتصالات وإنترنت', 'Communications & internet', 1.3),
    ('ضيافة', 'Hospitality', 1.3), ('رسوم حكومية', 'Government fees', 1.3), ('أدوات مكتبية', 'Office supplies', 1.3),
    ('أخرى', 'Other', 1.3), ('المحروقات والصيانة', 'Fuel & Maintenance', 1.3),
    ('صيانة مركبات', 'Vehicle maintenance', 1.3), ('رسوم بنكية', 'Bank fees', 1.3),
    ('إهلاك أصول ثابتة', 'Fixed-asset depreciation', 1.3)
  ) as planned (ar, en, room)
  -- Other modules call some of them by their Arabic names.
  join public.expenses on tenant_id = app.tenant_id() and category in (ar, en) and date > today - interval '1 year'
    and (id like 'demo-%' or id in (select expense_id from public.depreciation_runs where asset_id like 'demo-%'))
  group by ar, en, room
  on conflict do nothing; -- the company's own
end $$;
