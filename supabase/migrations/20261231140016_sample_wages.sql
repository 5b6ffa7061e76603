-- The sample company has its payroll from the first month on, so that a month costs as much as the next one. What comes after
-- the last day that its samples tell of (p_after) is written by the same functions, once more.

-- The months that its books hold whole.
create function app.sample_months() returns setof text
language sql stable set search_path = '' as $$
  select to_char(month, 'YYYY-MM')
  from generate_series(app.sample_began(), app.last_month_end(), interval '1 month') as month
$$;

-- What its premises and equipment cost it, bill by bill; the last one isn't paid yet. People who work for both branches are paid
-- by the first one, so that the second one bears most of these.
create function app.sample_bills(p_activity text)
returns table (
  day date, title text, category text, vendor text, centre integer, vat_rate integer, method text, amount numeric)
language sql stable set search_path = '' as $$
  select day, app.sample_text(ar, en) as title, app.sample_text(kind, kind_en) as category,
    app.sample_text(vendor, vendor_en) as vendor, centre, case category when 'government' then 0 else 15 end as vat_rate,
    case when on_day = 0 then null when amount < 300 then 'cash' else 'bank' end as method,
    round(amount * case
      when follows = 'sales' then pace when follows = 'summer' and extract(month from day) between 5 and 9 then 1.5 else 1
    end, 1) as amount
  from (values
    -- The day of the month, and each how many months.
    ('retail', 25, 1, 'إيجار معرض الخالدية', 'Rent of the Khalidiyah shop', 'rent', 9000, null, 2),
    ('restaurant', 25, 1, 'إيجار مطعم الخالدية', 'Rent of the Khalidiyah restaurant', 'rent', 12000, null, 2),
    ('contracting', 25, 1, 'إيجار المكتب والمستودع', 'Rent of office and storeroom', 'rent', 5500, null, 2),
    ('clinic', 25, 1, 'إيجار عيادة الخالدية', 'Rent of the Khalidiyah clinic', 'rent', 11000, null, 2),
    ('realestate', 1, 1, 'إيجار المكتب', 'Office rent', 'rent', 5000, null, 2),
    ('manufacturing', 1, 1, 'إيجار الورشة والمعرض', 'Rent of workshop and showroom', 'rent', 12000, null, 2),
    ('logistics', 1, 1, 'إيجار المستودعات', 'Rent of the warehouses', 'rent', 15000, null, 1),
    ('retail', 27, 1, 'توصيل الطلبات', 'Home deliveries', 'transport', 3200, 'sales', 2),
    ('restaurant', 27, 1, 'عمولات تطبيقات التوصيل', 'Commissions of delivery apps', 'marketing', 13000, 'sales', 2),
    ('contracting', 27, 1, 'أعمال مقاولي الباطن', 'Subcontracted works', 'subcontractors', 34000, 'sales', 1),
    ('contracting', 27, 1, 'أعمال مقاولي الباطن', 'Subcontracted works', 'subcontractors', 22000, 'sales', 2),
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
    on case on_day when 0 then day = app.riyadh_day() - 2 else on_day = extract(day from day) end
      and extract(month from day)::integer % every = 0
  where coalesce(activity, p_activity) = p_activity
$$;

-- What it spends month by month. Beside people of the company's own it has no payroll, and its wages pay nobody who waits for
-- his.
drop function app.sample_spending(text);
create function app.sample_spending(p_activity text, p_after date default '-infinity') returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  expense record;
begin
  for expense in
    -- Only one bill waits to be paid.
    select *, null as pays from app.sample_bills(p_activity) where day > p_after and (p_after = '-infinity' or method <> '')
    union all
    select greatest(app.month_end(month), p_after + 1), app.sample_text('رواتب ', 'Wages ') || month,
      app.sample_text('الرواتب والأجور', 'Salaries & Wages'), '', null, 0, 'bank', sum(app.full_wage(person)), 'others'
    from app.sample_months() as month
    join app.employees as person on tenant_id = company and id like 'demo-%' and hire_date < (month || '-01')::date
    where app.month_end(month) >= date_trunc('month', p_after) -- it wasn't over then
      and exists (select from app.employees where tenant_id = company and id not like 'demo-%')
    group by month
    order by day
  loop
    perform public.post_expense(jsonb_build_object(
      'id', 'demo-' || gen_random_uuid(), 'description', expense.title, 'category', expense.category, 'date', expense.day,
      'amount', expense.amount, 'vat_rate', expense.vat_rate, 'vat_amount', round(expense.amount * expense.vat_rate / 100.0, 2),
      'vendor', expense.vendor, 'method', expense.method, 'paid', expense.method is not null,
      'due_date', case when expense.method is null then app.riyadh_day() + 28 end, 'pays', expense.pays, 'cost_center_id', (
        select id from public.cost_centers
        where tenant_id = company and id like 'demo-%' and code = 'DEMO-' || expense.centre)));
  end loop;
end $$;

-- The pay of its people, unless others work there already: a run pays all.
create or replace function app.sample_payroll(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  pay_month text;
begin
  if exists (select from app.employees where tenant_id = company and id not like 'demo-%') then
    return;
  end if;
  for pay_month in
    select month from app.sample_months() as month
    where month not in (select payroll.month from public.payroll where tenant_id = company) and not exists (
      select from public.period_locks where tenant_id = company and locked_through >= app.month_end(month))
  loop
    perform public.approve_payroll(jsonb_build_object(
      'id', 'demo-' || gen_random_uuid(), 'month', pay_month, 'details', (
        select coalesce(jsonb_agg(line order by place), '[]') from app.payroll_lines(company, pay_month, '[]'))));
  end loop;
end $$;
