-- What a branch needs to be open: its official papers, and the rent and bills that come again. Only administrators change
-- anything of it.

create table public.branch_documents (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  branch_id text not null,
  doc_type text not null default 'other' check (doc_type in (
    'cr', 'municipal', 'civil_defense', 'chamber', 'lease', 'insurance', 'utility_contract', 'vehicle_permit', 'other'
  )),
  title text not null check (trim(title) <> ''),
  doc_number text,
  authority text,
  issue_date date,
  expiry_date date,
  annual_fee numeric check (annual_fee >= 0),
  notes text,
  status text not null default 'active' check (status in ('active', 'renewed', 'cancelled')),
  renewed_from text -- the paper that it took the place of, which may be deleted
);
select app.tenant_table('branch_documents', writers => '{admin}', readers => '{view:branches}');
create unique index on public.branch_documents (tenant_id, renewed_from); -- each is renewed once

-- Puts a copy in the place of a paper, from today and for another year, and gives it. Asked twice, it gives the same one.
create function public.renew_branch_document(p_id text) returns public.branch_documents
language plpgsql security definer set search_path = '' as $$
declare
  paper public.branch_documents;
  renewal public.branch_documents;
begin
  perform app.demand('admin');
  select * into paper from public.branch_documents where id = p_id and tenant_id = app.tenant_id() for update;
  select * into renewal from public.branch_documents where renewed_from = p_id and tenant_id = paper.tenant_id;
  if paper.status = 'active' then
    update public.branch_documents set status = 'renewed' where id = p_id;
    renewal := paper;
    renewal.id := gen_random_uuid();
    renewal.created_at := now();
    renewal.issue_date := app.riyadh_day();
    renewal.expiry_date := paper.expiry_date + interval '1 year';
    renewal.renewed_from := paper.id;
    insert into public.branch_documents values (renewal.*) returning * into renewal;
  elsif renewal.id is null then
    raise exception 'paper_not_active: هذه الوثيقة ليست سارية أو حُذفت';
  end if;
  return renewal;
end $$;

-- A renewal that was a mistake is deleted: the paper that it took the place of is the one that runs out again.
create function app.forget_renewal() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.branch_documents set status = 'active'
  where id = old.renewed_from and tenant_id = old.tenant_id and status = 'renewed';
  return null;
end $$;
create trigger renewal after delete on public.branch_documents
  for each row when (old.status = 'active') execute function app.forget_renewal();

-- Rent and bills -------------------------------------------------------------------------------------------------------

create table public.branch_obligations (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  branch_id text not null,
  kind text not null default 'rent' check (kind in (
    'rent', 'electricity', 'water', 'internet', 'phone', 'insurance', 'security', 'cleaning', 'other'
  )),
  title text not null check (trim(title) <> ''),
  vendor text,
  account_no text,
  amount numeric not null default 0 check (amount >= 0), -- what a cycle usually comes to, in riyals
  amount_varies boolean not null default false,
  frequency text not null default 'monthly' check (frequency in ('monthly', 'quarterly', 'semiannual', 'yearly')),
  next_due date not null, -- the earliest day that isn't paid
  end_date date,
  remind_days integer not null default 7 check (remind_days >= 0),
  pay_method text not null default 'bank' check (pay_method in ('bank', 'cash')),
  active boolean not null default true,
  notes text
);
select app.tenant_table('branch_obligations', writers => '{admin}', readers => '{view:branches}');
revoke delete on public.branch_obligations from authenticated;

-- What was paid of them. A payment bears the id of its expense.
create table public.branch_obligation_payments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  obligation_id text not null,
  branch_id text,
  due_date date not null, -- the cycle that it pays
  paid_on date not null,
  amount numeric not null check (amount > 0),
  expense_id text,
  paid_by text,
  taken_back_at timestamptz
);
select app.tenant_table('branch_obligation_payments', writers => '{procedures}', readers => '{view:branches}');
select app.own_ids('branch_obligation_payments');
create unique index branch_obligation_payments_cycle
  on public.branch_obligation_payments (tenant_id, obligation_id, due_date) where taken_back_at is null;

-- What the books call these costs, whoever reads them. Pages have the same words in their lists.
create function app.branch_costs() returns jsonb
language sql immutable set search_path = '' as $$
  select '{
    "rent": "إيجار", "electricity": "كهرباء", "water": "مياه", "internet": "إنترنت", "phone": "هاتف",
    "insurance": "تأمين", "security": "حراسة", "cleaning": "نظافة", "other": "أخرى",

    "oil": "تغيير زيت", "tyres": "إطارات", "brakes": "فرامل", "battery": "بطارية", "service": "صيانة دورية",
    "repair": "إصلاح", "inspection": "فحص دوري"
  }'::jsonb
$$;

-- Books a cost of a branch with its payment. Of VAT in the amount its rate in percent is given.
create function app.spend_for_branch(
  p_id text, p_branch text, p_description text, p_amount numeric, p_vat_rate numeric, p_date date, p_category text,
  p_method text
) returns void
language plpgsql set search_path = '' as $$
declare
  vat constant numeric := app.vat_within(p_amount, p_vat_rate);
  expense public.expenses;
begin
  perform app.check_issue_date(p_date);
  insert into public.expenses (id, description, amount, vat_rate, vat_amount, date, category, method, cost_center_id)
  values (p_id, p_description, p_amount - vat, p_vat_rate, vat, p_date, p_category, p_method, (
    select nullif(cost_center_id, '') from public.branches where id = p_branch and tenant_id = app.tenant_id()))
  returning * into expense;
  perform app.spend(expense, p_method, p_date, null);
end $$;

-- An obligation with its latest payment.
create function app.obligation_with(payment public.branch_obligation_payments) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object('payment', payment, 'obligation', to_jsonb(obligation))
  from public.branch_obligations as obligation
  where id = payment.obligation_id and tenant_id = payment.tenant_id
$$;

-- Pays the cycle that is due on a day: its expense, the log and the next due date are written together, once.
create function public.pay_obligation(
  p_id text, p_obligation text, p_due date, p_amount numeric, p_paid_on date, p_method text, p_by text default null,
  p_vat_rate numeric default 0
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  obligation public.branch_obligations;
  payment public.branch_obligation_payments;
  stored public.branch_obligation_payments;
  following date;
  label text;
begin
  perform app.demand('admin');
  payment.id := p_id;
  payment.tenant_id := company;
  payment.created_at := now();
  payment.obligation_id := p_obligation;
  payment.due_date := p_due;
  payment.paid_on := p_paid_on;
  payment.amount := round(p_amount, 2);
  payment.expense_id := p_id;
  payment.paid_by := p_by;
  stored := app.already_stored(payment, 'branch_id', 'taken_back_at');
  if stored.taken_back_at is not null then
    raise exception 'payment_taken_back: أُلغيت هذه الدفعة بعد تسجيلها';
  elsif stored.id is not null then
    return app.obligation_with(stored);
  end if;

  select * into obligation from public.branch_obligations where id = p_obligation and tenant_id = company for update;
  if exists (
    select from public.branch_obligation_payments
    where tenant_id = company and obligation_id = p_obligation and due_date = p_due and taken_back_at is null)
  then
    raise exception 'obligation_paid: سُددت هذه الدورة من قبل';
  elsif (obligation.next_due = p_due and obligation.active
    and p_due <= coalesce(obligation.end_date, p_due)) is not true
  then
    raise exception 'obligation_changed: تغير هذا الالتزام في هذه الأثناء';
  end if;

  payment.branch_id := obligation.branch_id;
  insert into public.branch_obligation_payments values (payment.*) returning * into payment;
  label := app.branch_costs() ->> obligation.kind;
  perform app.spend_for_branch(
    p_id, obligation.branch_id,
    format('%s — %s (%s) استحقاق %s', label, obligation.title, (
      select code from public.branches where id = obligation.branch_id and tenant_id = company), p_due),
    payment.amount, p_vat_rate, p_paid_on, label, p_method);

  following := p_due + make_interval(months => case obligation.frequency
    when 'quarterly' then 3 when 'semiannual' then 6 when 'yearly' then 12 else 1 end);
  update public.branch_obligations
  set next_due = following, active = following <= coalesce(end_date, following)
  where id = obligation.id;
  return app.obligation_with(payment);
end $$;

-- Takes back the latest payment of an obligation, with its money: the cycle is due again.
create function public.take_back_obligation_payment(p_id text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  payment public.branch_obligation_payments;
begin
  perform app.demand('admin');
  -- Whoever pays the next cycle at this moment comes before or after.
  perform from public.branch_obligations
  where tenant_id = company and id = (
    select obligation_id from public.branch_obligation_payments where id = p_id and tenant_id = company)
  for update;
  select * into payment from public.branch_obligation_payments where id = p_id and tenant_id = company for update;
  if payment.id is null then
    perform app.refuse();
  elsif payment.taken_back_at is not null then
    return app.obligation_with(payment);
  elsif exists (
    select from public.branch_obligation_payments
    where tenant_id = company and obligation_id = payment.obligation_id and due_date > payment.due_date
      and taken_back_at is null)
  then
    raise exception 'obligation_later: سُددت دورة لاحقة، فألغِ سدادها أولًا';
  end if;
  perform app.take_back_expense(payment.expense_id);
  update public.branch_obligation_payments set taken_back_at = now() where id = p_id returning * into payment;
  -- Its last payment had ended it; whoever paused it by hand still wants it so.
  update public.branch_obligations
  set next_due = payment.due_date, active = active or coalesce(next_due > end_date, false)
  where id = payment.obligation_id and tenant_id = company;
  return app.obligation_with(payment);
end $$;

-- Its expense goes with the payment, never alone: the cycle would still count as paid.
create function app.keep_obligation_expense() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.branch_obligation_payments
    where id = old.id and tenant_id = old.tenant_id and expense_id is not null and taken_back_at is null)
  then
    raise exception 'expense_of_obligation: هذا المصروف سداد التزام فرع، ويُلغى بالتراجع عن السداد';
  end if;
  return old;
end $$;
create trigger of_obligation before delete on public.expenses
  for each row when (current_user = 'authenticated') execute function app.keep_obligation_expense();

-- Samples -------------------------------------------------------------------------------------------------------------

-- Papers and bills of each sample branch: some run out or are late, and last month's rent is paid.
create function app.sample_premises(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  rent public.branch_obligations;
begin
  insert into public.branch_documents
    (id, branch_id, doc_type, title, doc_number, authority, issue_date, expiry_date, annual_fee)
  select 'demo-' || gen_random_uuid(), branch.id, kind, title, right(branch.code, 1) || number, authority,
    today + days - 365, today + days, fee
  from public.branches as branch
  cross join (values
    ('cr', 'السجل التجاري', '010445521', 'وزارة التجارة', 210, 1200),
    ('municipal', 'رخصة النشاط', '3900712', 'الأمانة', 18, 900),
    ('civil_defense', 'شهادة السلامة', '88120', 'الدفاع المدني', -4, 350)
  ) as paper (kind, title, number, authority, days, fee)
  where tenant_id = app.tenant_id() and branch.id like 'demo-%';

  insert into public.branch_obligations
    (id, branch_id, kind, title, vendor, amount, amount_varies, frequency, next_due, pay_method)
  select 'demo-' || gen_random_uuid(), branch.id, kind, title, vendor, amount, varies, frequency, today + days, 'bank'
  from public.branches as branch
  cross join (values
    ('rent', 'إيجار المعرض', 'شركة دار العقار', 3500, false, 'monthly', -27),
    ('electricity', 'فاتورة الكهرباء', 'شركة الكهرباء', 620, true, 'monthly', -2),
    ('insurance', 'تأمين المحتويات', 'شركة التأمين', 1800, false, 'yearly', 120)
  ) as bill (kind, title, vendor, amount, varies, frequency, days)
  where tenant_id = app.tenant_id() and branch.id like 'demo-%';
  for rent in
    select * from public.branch_obligations where tenant_id = app.tenant_id() and id like 'demo-%' and kind = 'rent'
  loop
    perform public.pay_obligation(
      'demo-' || gen_random_uuid(), rent.id, rent.next_due, rent.amount, rent.next_due, rent.pay_method);
  end loop;
end $$;
