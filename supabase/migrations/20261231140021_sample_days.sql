-- The sample company goes on: whoever opens home again finds what it sold, bought, spent and was paid since.

-- The goods that it sells and uses up after a day come in as they go out, so that as much as before lies in each warehouse. What
-- it makes itself comes from nobody.
create function app.sample_deliveries(p_activity text, p_after date) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  places constant text[] := array(
    select name from public.warehouses where tenant_id = company and id like 'demo-%' order by code);
  bill record;
begin
  for bill in
    with gone as (
      select day, place, qty, 0 as used, case branch when 2 then qty else 0 end as there
      from app.sample_sales(p_activity, p_after)
      union all
      select day, place, 0, used * share, 0
      from app.sample_days(p_activity) cross join app.sample_items(p_activity) where day > p_after and used > 0
    ),
    needs as (
      select to_char(day, 'YYYY-MM') as month, min(day) as day, place, sum(gone.qty) as sold, sum(there) as there, case
        when p_activity = 'manufacturing' and item.price > 0 or p_activity = 'restaurant' and place < 5 then 0
        else round(sum(gone.qty + gone.used)) end as bought
      from gone join app.sample_items(p_activity) as item using (place)
      where item.qty is not null group by 1, place, item.price
    )
    select min(day) as day, jsonb_agg(jsonb_build_object(
        'id', place::text, 'item_code', code, 'description', name, 'qty', bought, 'unit_price', stock.cost_price,
        'tax_rate', 15) order by place) filter (where bought > 0) as goods,
      jsonb_agg(jsonb_build_object('id', stock.id, 'qty', sold - bought, 'warehouses', case
        when cardinality(places) > 1 -- somebody can have deleted one
        then jsonb_build_object(places[1], sold - bought - there, places[2], there) end)) as moves
    from needs join public.inventory as stock on tenant_id = company and stock.id like 'demo-%' and code = 'DEMO-' || place
    group by month order by month
  loop
    if bill.goods is not null then
      perform public.post_purchase(jsonb_build_object(
        'id', 'demo-' || gen_random_uuid(), 'date', bill.day, 'supplier_name', name, 'supplier_id', id, 'items', bill.goods,
        'payment_method', 'credit', 'due_date', bill.day + 30, 'payment_ref', '', 'freight_cost', 0))
      from public.suppliers where tenant_id = company and id like 'demo-%' order by code limit 1;
    end if;
    perform app.change_stock(bill.moves);
  end loop;
end $$;

-- What fell due after a day: customers, renters and the company pay, and cheques are cleared. One who pays late stays late.
create function app.sample_dues(p_after date) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  due record;
begin
  for due in
    select id, direction from public.cheques
    where tenant_id = company and id like 'demo-%' and status = 'pending' and due_date <= today order by due_date
  loop
    if due.direction = 'in' then
      perform public.move_cheque(due.id, 'deposited');
    end if;
    perform public.move_cheque(due.id, 'cleared');
  end loop;
  perform public.collect_installment('demo-' || gen_random_uuid(), id, amount, amount, 'bank')
  from public.installments
  where tenant_id = company and plan_id like 'demo-%' and due_date between p_after + 1 and today
    and coalesce(paid_amount, 0) = 0;
  for due in
    select customer.id, customer.name, total, due_date + late as day
    from public.invoices as invoice join public.customers as customer on customer.id = customer_id
    join (values ('DEMO-1', 0), ('DEMO-2', 5), ('DEMO-3', 46)) as habit (code, late) using (code)
    where invoice.tenant_id = company and invoice.id like 'demo-%' and payment_method = 'credit'
      and due_date + late between p_after + 1 and today and public.still_owed(invoice.id) >= total
      and number not in (
        select invoice_number from public.installment_plans where tenant_id = company and invoice_number <> ''
        union all select ref_invoice from public.cheques where tenant_id = company and ref_invoice <> '')
    order by due_date
  loop
    perform public.record_customer_payment('demo-' || gen_random_uuid(), due.name, due.total, 'bank', due.day, due.id);
  end loop;
  perform public.pay_supplier(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'supplier_id', bill.account, 'supplier_name', bill.supplier, 'purchase_id', bill.id,
    'amount', bill.remaining, 'method', 'bank', 'date', greatest(bill.due + 14, p_after + 1), 'ref', '', 'note', ''))
  from app.open_bills() as bill where bill.id like 'demo-%' and bill.due + 14 <= today;
  perform public.post_expense(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'description', app.sample_text('رواتب ', 'Wages ') || month,
    'category', app.sample_text('الرواتب والأجور', 'Salaries & Wages'), 'pays', month,
    'date', greatest(app.month_end(month), p_after + 1), 'amount', net_paid, 'method', 'bank', 'paid', true))
  from public.payroll where tenant_id = company and id like 'demo-%' and created_at = now(); -- approved just now
  perform public.collect_rent('demo-' || gen_random_uuid(), id, total, 'transfer')
  from public.re_installments
  where tenant_id = company and lease_id like 'demo-%' and due_date between p_after + 1 and today and paid_amount = 0;
  update public.re_installments set paid_at = least(now(), due_date + interval '3 days') -- as those before
  where tenant_id = company and lease_id like 'demo-%' and paid_at = now();
  perform public.post_cash_movement(jsonb_build_object(
    'id', 'demo-' || gen_random_uuid(), 'date', today,
    'description', app.sample_text('إيداع نقدي في البنك', 'Cash taken to the bank'), 'amount', spare, 'method', 'bank',
    '_own', true))
  from (
    select floor((sum(amount) - 15000) / 1000) * 1000 as spare from public.cashbox
    where tenant_id = company and id like 'demo-%' and method = 'cash'
  ) as till
  where spare > 0;
  update public.cashbox set terminal = (
    select bank_name from public.bank_accounts where tenant_id = company and id like 'demo-%' limit 1)
  where tenant_id = company and id like 'demo-%' and method = 'bank' and terminal is null;
end $$;

-- Who came and went since a day, as on that day of the week four weeks before. Today nobody has left yet.
create function app.sample_attendance(p_after date) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  now_here constant timestamp := now() at time zone 'Asia/Riyadh';
begin
  delete from public.attendance
  where tenant_id = company and id like 'demo-%' and date = p_after and check_out is null and status = 'present';
  insert into public.attendance (
    id, employee_id, employee_name, date, status, check_in, check_out, hours, worked_minutes, late_minutes,
    early_leave_minutes, overtime_minutes, source)
  select 'demo-' || gen_random_uuid(), employee_id, employee_name, day, before.status, day || substr(check_in, 11),
    case when is_over then day || substr(check_out, 11) end, case when is_over then hours else 0 end,
    case when is_over then worked_minutes else 0 end, late_minutes, early_leave_minutes,
    case when is_over then overtime_minutes else 0 end, source
  from generate_series(0, now_here::date - p_after) as age
  cross join lateral (select p_after + age as day, p_after + age < now_here::date as is_over) as one
  join public.attendance as before
    on tenant_id = company and before.id like 'demo-%' and before.date = day - 28 * (1 + age / 28)
  where is_over or now_here::time > '08:30'
  on conflict do nothing;
end $$;

-- What is no money is as new as it was: what waits for somebody, falls due or expires does so as many days later.
create function app.renew_samples(p_days integer) returns void
language plpgsql set search_path = '' as $$
declare
  place text;
begin
  foreach place in array '{ecom_track_events,rest_orders,clinic_appointments,mfg_orders,shipments,sales_quotes,crm_leads,
    crm_tasks,crm_deals,marketing_campaigns,marketing_tasks,marketing_content_items,marketing_creative_requests,projects,
    project_tasks,project_time_entries,con_certificates,requests,request_steps,request_approvals,request_notes,hr_requests,
    employee_offboardings,training_courses,branch_documents,branch_obligations,vehicles,vehicle_permits,vehicle_trips,stock_lots,
    meetings,announcements,milestones,hiring_requests}'::text[]
  loop
    execute (
      select format('update public.%I set %s where tenant_id = $1 and id like ''demo-%%''', place,
        string_agg(format('%1$I = %1$I + make_interval(days => $2)', attname), ', '))
      from pg_attribute
      where attrelid = ('public.' || place)::regclass and atttypid in ('date'::regtype, 'timestamptz'::regtype)
        and attname <> 'hire_date'
    ) using app.tenant_id(), p_days;
  end loop;
end $$;

-- Lets the sample company catch up with today.
create function public.demo_continue() returns void
language plpgsql security definer set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  company public.companies;
  told date; -- until then; a closed month stays as it is
begin
  if not app.may('admin') then
    raise exception 'demo_admin_only' using errcode = 'insufficient_privilege';
  end if;
  select * into company from public.companies where id = app.tenant_id();
  told := greatest(company.samples_day, (select locked_through from public.period_locks where tenant_id = company.id));
  if told >= today or app.works_in_earnest() then
    return;
  end if;
  update public.companies set sample_data = 'loading', samples_day = today
  where id = company.id and sample_data = 'loaded' and samples_day = company.samples_day and samples_day < today;
  if not found then
    return; -- also where a second page asks
  end if;
  perform set_config('app.samples', 'on', true), set_config('app.sample_lang', company.samples_lang, true);

  perform app.renew_samples(today - company.samples_day), app.sample_attendance(told);
  perform app.sample_deliveries(company.samples_of, told);
  perform app.sample_invoices(company.samples_of, told);
  perform app.sample_till(company.samples_of, told);
  perform app.sample_spending(company.samples_of, told);
  perform app.sample_payroll(company.samples_of);
  perform app.sample_dues(told);
  if date_trunc('year', told) < date_trunc('year', today) then
    perform app.sample_budgets(company.samples_of);
  end if;
  update public.sales_targets set period = to_char(today, 'YYYY-MM') where tenant_id = company.id and id like 'demo-%';
  update public.companies set sample_data = 'loaded' where id = company.id;
end $$;
