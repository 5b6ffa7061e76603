-- The sample company's counter looks like one: its sales are told by days and weeks, and its till has two weeks of receipts. A
-- trade without a counter has no till either.

-- All that it sells, line by line. Buyers from 1 to 3 are companies, which order each month and pay later, and those from 4 to 6
-- people who lately bought something small. 0 is whoever comes to the counter: of the last three weeks day by day, before that
-- by weeks of a month. Nobody buys everything each time, but one half of the items or the other. What costs nothing is let: of
-- that there is one more now and then, whatever the season. Below 0 are the receipts of a day at the till of the first branch.
drop function app.sample_sales(text);
create function app.sample_sales(p_activity text, p_after date default '-infinity')
returns table (day date, buyer integer, branch integer, place integer, qty numeric)
language sql stable set search_path = '' as $$
  with days as materialized (
    select *, app.riyadh_day() - day as ago, extract(day from day)::integer as on_day, day - date '2020-01-01' as since_2020
    from app.sample_days(p_activity) cross join app.sample_counter(p_activity) where day > p_after
  ),
  sales as (
    -- With what the till of the first branch tells by itself.
    select max(day) as day, 0 as buyer, sum(share * counter * case when ago < 14 then 0.95 else 1 end) as share,
      null::numeric as let, turn
    from days
    cross join lateral (select least(3, (on_day - 1) / 7) as week) as of_month
    cross join lateral (
      select case when ago < 21 then day else day - on_day + week * 7 end as since,
        case when ago < 21 then since_2020 / 2 else week end as turn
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
    ) as account (on_day, buyer, part, turn) using (on_day) where buyer < 4 or ago < 35
  )
  select day, buyer, case -- a company buys where it always does
    when buyer in (1, 3) then 1 when buyer = 2 then 2 else 1 + extract(doy from day)::integer % 2 end, place,
    greatest(1, round(sold * 2 * case cost when 0 then let else share * varied end))
  from sales cross join app.sample_items(p_activity)
  cross join lateral (select 0.9 + (day - date '2020-01-01' + place * 3 + buyer) % 5 * 0.05 as varied) as line
  where day <= app.riyadh_day() and (turn + place) % 2 = 0 and sold * share >= 0.2
  union all
  select day, -turn, 1, place, 1 + (place * 2 + turn * 5 + since_2020) % 7 / 3
  from days
  cross join lateral generate_series(1, case ago when 0 then 12 else 3 + since_2020 % 2 end) as turn
  join app.sample_items(p_activity) on price <= 200 and qty > 20 and ((place + turn + since_2020) % 3 = 0 or place * turn % 5 = 1)
  where counter > 0 and ago < 14 and (share > 0 or ago = 0)
$$;

-- Its customers, and what they bought.
create or replace function app.sample_trade(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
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
  perform app.sample_invoices(p_activity);
end $$;

-- What its customers bought, but for what the till sold.
create function app.sample_invoices(p_activity text, p_after date default '-infinity') returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  centres constant text[] := array(
    select id from public.cost_centers where tenant_id = company and id like 'demo-centre-%' order by code);
  last_number constant integer := case when p_after = '-infinity' then 0 else (
    select coalesce(max(substr(number, 6)::integer), 0) from public.invoices
    where tenant_id = company and id like 'demo-%' and number ~ '^DEMO-\d+$') end;
  sale record;
begin
  for sale in
    select last_number + row_number() over (order by day, buyer) as number, day, buyer, branch, jsonb_agg(jsonb_build_object(
      'id', place::text, 'item_code', case when item.qty is null then '' else 'DEMO-' || place end, 'description', name,
      'qty', sold.qty, 'unit_price', price, 'discount_type', 'amount', 'discount_value', 0, 'tax_rate', 15) order by place)
      as lines
    from app.sample_sales(p_activity, p_after) as sold join app.sample_items(p_activity) as item using (place)
    where buyer >= 0 group by day, buyer, branch order by day, buyer
  loop
    perform public.post_invoice(jsonb_build_object(
      -- Rows of one moment are listed by their ids, and the latest sale comes first.
      'id', format('demo-%s-%s', 999 - sale.number, gen_random_uuid()), 'number', full_number, 'date', sale.day,
      'due_date', case method when 'credit' then sale.day + 30 end,
      'customer_id', customer.id, 'customer_name', coalesce(
        customer.name, app.sample_text('مبيعات الكاشير مجمّعة', 'Till sales, summed up')),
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

-- What was sold in two weeks at the till of the first branch, what came back today, and the cash on its way to the bank.
drop function app.sample_till(text);
create function app.sample_till(p_activity text, p_after date default '-infinity') returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  today constant date := app.riyadh_day();
  cashier constant text := app.sample_person(6);
  bank constant text := app.sample_text('بنك الواحة', 'Alwaha Bank');
  register text := (
    select till.id from public.pos_registers as till join public.branches as branch on branch.id = branch_id
    where till.tenant_id = company and till.id like 'demo-%' and till.active limit 1);
  opened timestamptz;
  shift public.pos_shifts;
  sales record;
begin
  if (app.sample_counter(p_activity)).counter = 0 then
    return;
  end if;
  if p_after > '-infinity' and (register is null or exists (
    select from public.pos_shifts where tenant_id = company and status = 'open' and (register_id = register or cashier_name = cashier)))
  then
    return; -- somebody closed it, or sells there
  elsif p_after = '-infinity' then
    register := 'demo-' || gen_random_uuid();
    insert into public.pos_registers (id, name, branch_id)
    select register, app.sample_text('الكاشير الأمامي', 'Front till'), id from public.branches
    where tenant_id = company and id like 'demo-%' and code = 'DEMO-1';
  end if;

  for sales in
    select day, jsonb_agg(jsonb_build_object('turn', turn, 'pieces', pieces, 'lines', lines) order by turn) as baskets
    from (
      select day, -buyer as turn, sum(sold.qty) as pieces, jsonb_agg(jsonb_build_object(
        'id', gen_random_uuid(), 'item_code', case when item.qty is null then '' else 'DEMO-' || place end,
        'description', name, 'qty', sold.qty, 'unit_price', price, 'discount_type', 'amount', 'discount_value', 0,
        'tax_rate', 15) order by place) as lines
      from app.sample_sales(p_activity, p_after) as sold join app.sample_items(p_activity) as item using (place)
      where buyer < 0 group by day, buyer
    ) as receipt
    group by day order by day
  loop
    opened := case when sales.day < today then (sales.day + time '14:00') at time zone 'Asia/Riyadh'
      else now() - interval '7 hours' end;
    shift := public.pos_open_shift('demo-' || gen_random_uuid(), cashier, 500, register);
    update public.pos_shifts set opened_at = opened where id = shift.id;
    perform app.sample_receipt(shift, sales.day, opened + turn * interval '33 minutes', turn, pieces, lines)
    from jsonb_to_recordset(sales.baskets) as basket (turn integer, pieces numeric, lines jsonb);

    if sales.day = today and p_after = '-infinity' then
      perform app.sample_till_return(shift);
    end if;
    shift := public.pos_close_shift(
      shift.id, (app.shift_figures(shift)).expected - case when sales.day = today then 1.5 else 0 end);
    update public.pos_shifts set closed_at = least(now(), opened + interval '8 hours') where id = shift.id;
    insert into public.pos_deposits (
      id, register_id, branch_id, for_date, amount, bank_name, reference, deposited_on, status, verified_by, verified_at)
    select 'demo-' || gen_random_uuid(), register, shift.branch_id, sales.day, brought, bank, 'DEMO-' || today - sales.day + 1,
      least(today, sales.day + 1), case when sales.day < today then 'verified' else 'recorded' end,
      case when sales.day < today then app.sample_person(2) end, case when sales.day < today then opened + interval '1 day' end
    from (select shift.counted_cash - shift.opening_cash as brought) as cash where brought > 0;
  end loop;
end $$;

-- One of its receipts.
create function app.sample_receipt(
  shift public.pos_shifts, p_day date, p_sold_at timestamptz, p_turn integer, p_pieces numeric, p_lines jsonb
) returns void
language plpgsql set search_path = '' as $$
declare
  invoice public.invoices;
begin
  invoice := jsonb_populate_record(null::public.invoices, public.post_invoice(jsonb_build_object(
    -- Rows of one moment are listed by their ids, and the latest sale comes first.
    'id', format('demo-%s-%s', 199 - p_turn, gen_random_uuid()), 'date', p_day,
    'customer_name', app.sample_text('عميل نقدي', 'Walk-in customer'),
    'items', p_lines, 'paid_total', app.read_price(p_lines),
    'payment_method', case when p_turn % 3 = 0 then 'bank' else 'cash' end,
    'payment_ref', format('POS %s | %s', shift.number, shift.cashier_name), 'cost_center_id', (
      select cost_center_id from public.branches where id = shift.branch_id and tenant_id = shift.tenant_id))) -> 'document');
  insert into public.pos_sales (
    id, created_at, shift_id, register_id, branch_id, business_date, gross_amount, invoice_id, invoice_number,
    customer_name, items_count, subtotal, vat_total, total, cash_amount, card_amount, tendered, change_given, cashier_name)
  select
    'demo-' || gen_random_uuid(), p_sold_at, shift.id, shift.register_id, shift.branch_id, p_day, invoice.subtotal, invoice.id,
    invoice.number, invoice.customer_name, p_pieces, invoice.subtotal, invoice.vat_total, invoice.total, cash,
    invoice.total - cash, invoice.total, 0, shift.cashier_name
  from (select case invoice.payment_method when 'cash' then invoice.total else 0 end as cash) as paid;
  update public.invoices set issued_at = p_sold_at where id = invoice.id and tenant_id = shift.tenant_id;
end $$;

-- The last customer who paid cash brings something back.
create function app.sample_till_return(shift public.pos_shifts) returns void
language plpgsql set search_path = '' as $$
declare
  returned constant text := 'demo-' || gen_random_uuid();
begin
  perform public.request_sales_return(jsonb_build_object(
    'id', returned, 'invoice_id', invoice_id, 'reason', app.sample_text('تالف عند التسليم', 'Damaged when handed over'),
    'restock', 'no', 'shift_id', shift.id, 'lines', (
      select jsonb_build_array(jsonb_build_object('line_id', items -> 0 ->> 'id', 'qty', 1))
      from public.invoices where id = invoice_id)))
  from public.pos_sales where tenant_id = shift.tenant_id and shift_id = shift.id and cash_amount > 0
  order by created_at desc limit 1;
  perform public.decide_sales_return(returned, true, '');
  perform public.complete_sales_return(returned, '');
end $$;
