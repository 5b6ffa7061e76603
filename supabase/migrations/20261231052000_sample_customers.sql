-- Who could become a customer of the sample company, and its marketing, in the language of whoever loads it.

-- What somebody who works there is called.
create function app.sample_person(p_place integer) returns text
language sql stable set search_path = '' as $$
  select name from app.employees
  where tenant_id = app.tenant_id() and id like 'demo-%' and employee_code = 'DEMO-' || p_place
$$;

-- Offers to companies: some accepted, one refused, one that waits for an answer, and one that isn't sent yet.
create or replace function app.sample_quotes(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  offer record;
begin
  for offer in
    select 'demo-' || gen_random_uuid() as id, customer.id as customer, turn, steps, ago
    from (values
      (1, 1, '{sent,accepted}'::text[], 47), (2, 3, '{sent,rejected}', 33), (3, 2, '{sent,accepted}', 15),
      (4, 1, '{sent}', 4), (5, 3, '{}', 0)
    ) as quote (turn, place, steps, ago)
    join public.customers as customer
      on tenant_id = app.tenant_id() and customer.id like 'demo-%' and code = 'DEMO-' || place
    order by turn
  loop
    perform public.save_quote(jsonb_build_object(
      'id', offer.id, 'kind', 'quote', 'customer_id', offer.customer, 'valid_until', app.riyadh_day(), 'lines', (
        select jsonb_agg(jsonb_build_object(
          'description', name, 'price', price, 'qty', (1 + (place + offer.turn) % 3) * app.sample_lot(p_activity)
            * case p_activity when 'contracting' then 6 else 1 end)
          order by place)
        from app.sample_items(p_activity) where price is not null and (place + offer.turn) % 2 = 0)));
    perform public.move_quote(offer.id, step, '') from unnest(offer.steps) as step;
    update public.sales_quotes
    set created_at = now() - offer.ago * interval '1 day', valid_until = app.riyadh_day() - offer.ago + 30,
      number = replace(number, to_char(app.riyadh_day(), '-YYYY-'), to_char(app.riyadh_day() - offer.ago, '-YYYY-')),
      decided_at = decided_at - offer.ago * interval '0.8 days'
    where id = offer.id;
  end loop;
end $$;

-- Who could become a customer, and what is to do about it. Without phone numbers: somebody would be called.
create or replace function app.sample_leads(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  insert into public.crm_leads (
    id, created_at, name, company, city, source, status, est_value, assigned_to, next_follow_up, lost_reason)
  select 'demo-' || gen_random_uuid(), now() - ago * interval '1 day', app.sample_text(name, name_en),
    app.sample_text(company, company_en), app.sample_text(city, city_en), source, status, value, app.sample_person(1),
    today + days, lost_reason
  from (values
    (3, 'سلمان الدوسري', 'Salman Aldosari', 'مجموعة أفق الواحة', 'Ofoq Alwaha Group', 'الرياض', 'Riyadh',
      'referral', 'new', 18000, 0, null),
    (6, 'أمل الشهراني', 'Amal Alshahrani', 'روضة براعم الغد', 'Baraem Alghad Nursery', 'الرياض', 'Riyadh',
      'website', 'new', 4200, 1, null),
    (11, 'ريم الشهري', 'Reem Alshehri', 'شركة ركن البناء', 'Rukn Construction Co.', 'أبها', 'Abha',
      'website', 'contacted', 7500, -2, null),
    (16, 'بدر الشمراني', 'Badr Alshamrani', 'فندق ضفاف الساحل', 'Difaf Alsahel Hotel', 'جدة', 'Jeddah',
      'whatsapp', 'contacted', 15800, 3, null),
    (24, 'فهد العتيبي', 'Fahad Alotaibi', 'مؤسسة درب الجزيرة', 'Darb Aljazirah Est.', 'الدمام', 'Dammam',
      'exhibition', 'qualified', 32000, 5, null),
    (29, 'هند المطيري', 'Hind Almutairi', 'مكتب سنا للاستشارات', 'Sana Consulting', 'جدة', 'Jeddah',
      'whatsapp', 'proposal', 12400, 1, null),
    (52, 'طلال الغامدي', 'Talal Alghamdi', 'مطاعم بيت الضيافة', 'Bayt Aldhiyafa Restaurants', 'الطائف', 'Taif',
      'cold_call', 'lost', 9000, null, 'price')
  ) as lead (ago, name, name_en, company, company_en, city, city_en, source, status, value, days, lost_reason);
  insert into public.crm_leads (id, created_at, name, city, source, status, est_value, assigned_to, customer_id, converted_at)
  select 'demo-' || gen_random_uuid(), now() - (days + 18) * interval '1 day', name, address, source, 'won', value,
    app.sample_person(1), id, now() - days * interval '1 day'
  from public.customers
  join (values ('DEMO-4', 'exhibition', 5200, 34), ('DEMO-5', 'website', 6800, 20)) as won (code, source, value, days)
    using (code)
  where tenant_id = app.tenant_id() and customers.id like 'demo-%';
  insert into public.crm_tasks (id, title, kind, due_date, lead_id)
  select 'demo-' || gen_random_uuid(),
    case status when 'proposal' then app.sample_text('متابعة العرض مع ', 'Ask about the offer: ')
      else app.sample_text('التواصل مع ', 'Get in touch with ') end || name,
    case status when 'qualified' then 'meeting' else 'call' end, next_follow_up, id
  from public.crm_leads where tenant_id = app.tenant_id() and id like 'demo-%' and next_follow_up is not null;
end $$;

-- The year's marketing: what was planned, what that cost and brought, and what waits for somebody.
create or replace function app.sample_marketing(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  accountant constant text := app.sample_person(2);
  designer constant text := app.sample_person(4);
  plan constant text := 'demo-' || gen_random_uuid();
  season constant text := 'demo-' || gen_random_uuid();
  launch constant text := 'demo-' || gen_random_uuid();
  past constant text := 'demo-' || gen_random_uuid();
  spending record;
begin
  insert into public.marketing_plans (id, title, period_type, year, budget, owner_name, status)
  values (plan, app.sample_text('خطة التسويق السنوية', 'Marketing plan of the year'), 'annual', extract(year from today),
    24000, accountant, 'approved');
  insert into public.marketing_objectives (id, plan_id, title, metric, target, unit)
  values
    ('demo-' || gen_random_uuid(), plan, app.sample_text('عملاء محتملون جدد', 'New leads'), 'leads', 12,
      app.sample_text('عميل', 'leads')),
    ('demo-' || gen_random_uuid(), plan, app.sample_text('متابعون على منصات التواصل', 'Followers on social media'), 'manual',
      5000, app.sample_text('متابع', 'followers'));
  insert into public.marketing_campaigns (
    id, created_at, name, channel, campaign_type, plan_id, status, start_date, end_date, budget, approved_budget,
    goal_leads, owner_name)
  values
    (season, now(), app.sample_text('عروض الموسم', 'Season offers'), 'social_ads', 'seasonal', plan, 'active', today - 26,
      today + 5, 6000, 6000, 6, accountant),
    (launch, now() - interval '1 second', app.sample_text('إطلاق الموقع الجديد', 'Launch of the new website'), 'website',
      'launch', plan, 'approval', today + 10, today + 40, 8000, null, 10, accountant),
    (past, now() - interval '60 days', app.sample_text('معرض الأعمال', 'Business fair'), 'events', 'event', plan,
      'completed', today - 55, today - 50, 4000, 3500, 4, accountant);
  update public.crm_leads set campaign_id = case source when 'exhibition' then past else season end
  where tenant_id = app.tenant_id() and id like 'demo-%' and source in ('website', 'whatsapp', 'exhibition');

  for spending in
    select 'demo-' || gen_random_uuid() as id, paid.*
    from (values
      (past, 'حجز الجناح', 'Booking of the stand', 1900, -55, true),
      (season, 'إعلانات ممولة', 'Sponsored posts', 2400, -8, true),
      (season, 'تصوير المنتجات', 'Photos for the posts', 650, 0, false)
    ) as paid (campaign, title, title_en, amount, days, approved)
  loop
    insert into public.marketing_spend_requests (id, created_at, campaign_id, amount, description, spend_date, funding)
    values (spending.id, now() + least(spending.days, -1) * interval '1 day', spending.campaign, spending.amount,
      app.sample_text(spending.title, spending.title_en), today + spending.days, 'direct');
    if spending.approved then
      perform public.mkt_decide_request(spending.id, 'approve');
    end if;
  end loop;

  insert into public.marketing_tasks (id, campaign_id, title, assignee, due_date)
  values
    ('demo-' || gen_random_uuid(), season, app.sample_text('تجديد صور الإعلان', 'New pictures for the posts'), designer,
      today - 1),
    ('demo-' || gen_random_uuid(), launch, app.sample_text('مراجعة نصوص الموقع', 'Proofread the website'), accountant,
      today + 6);
  insert into public.marketing_content_items (id, title, campaign_id, channel_key, publish_date, status)
  values
    ('demo-' || gen_random_uuid(), app.sample_text('خصم نهاية الأسبوع', 'Weekend discount'), season, 'social_organic',
      today + 2, 'approved'),
    ('demo-' || gen_random_uuid(), app.sample_text('رسالة للعملاء السابقين', 'Message to past customers'), season, 'sms',
      today + 4, 'review');
  insert into public.marketing_assets (id, name, asset_type, campaign_id, status, license_expiry)
  values ('demo-' || gen_random_uuid(), app.sample_text('صورة الغلاف', 'Cover picture'), 'banner', season, 'approved',
    today + 20);
  insert into public.marketing_creative_requests (id, title, campaign_id, requester, assignee, priority, due_date, status)
  values (
    'demo-' || gen_random_uuid(), app.sample_text('تصميم بطاقة العرض', 'Card for the offer'), season, accountant, designer,
    'high', today + 1, 'in_progress');
end $$;
