-- Invoices that come again and again, and sales that are paid in instalments.

-- Templates of recurring invoices. Each says what is billed, and on which days.
create table public.recurring_invoices (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  title text not null check (trim(title) <> ''),
  customer_name text not null check (trim(customer_name) <> ''),
  customer_id text,
  customer_code text,
  customer_tax_number text,
  customer_address text,
  items jsonb not null,
  discount_type text check (discount_type in ('amount', 'percent')), -- empty means amount
  discount_value numeric,
  payment_method text default 'credit' check (payment_method in ('credit', 'cash', 'bank')), -- empty means credit
  credit_days integer not null default 30 check (credit_days between 0 and 3650),
  frequency text not null check (frequency in ('weekly', 'biweekly', 'monthly', 'quarterly', 'semiannual', 'yearly')),
  start_date date not null check (start_date >= '2000-01-01'), -- of cycle 0; a year typed by half would bill centuries
  end_date date check (end_date >= start_date),
  max_runs integer check (max_runs >= 0),
  runs_done integer not null default 0, -- invoices issued
  last_run_date date,
  active boolean not null default true,
  created_by text,
  notes text
);
select app.tenant_table('recurring_invoices', writers => '{view:invoices,approve:finance}');
select app.concerns('recurring_invoices', 'customer', code_column => 'customer_code');

-- A cycle is billed once, whoever asks for it.
create unique index on public.invoices (tenant_id, payment_ref) where payment_ref like 'RECUR:%';

-- Whoever writes invoices can propose a template; those who decide on credit change it and let it bill. How far it has come
-- is known to the server alone. Replaced in …_recurring_management.sql.
create function app.check_template() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    if old.runs_done > 0 then
      raise exception 'template_issued: صدرت فواتير من هذا القالب';
    end if;
    return old;
  elsif tg_op = 'INSERT' then
    new.runs_done := 0;
    new.last_run_date := null;
  else
    perform app.demand('approve:finance');
    if (new.runs_done, new.last_run_date) is distinct from (old.runs_done, old.last_run_date)
      -- The days that have passed would be billed again, as others.
      or old.runs_done > 0 and (new.start_date, new.frequency) is distinct from (old.start_date, old.frequency)
    then
      perform app.refuse();
    end if;
  end if;
  perform app.check_lines(new.items);
  return new;
end $$;
create trigger changes before insert or update or delete on public.recurring_invoices
  for each row when (current_user = 'authenticated') execute function app.check_template();

-- Schedules ----------------------------------------------------------------------------------------------------------

-- The day of a cycle, where 0 is the first. Months are counted from the first day, so that a schedule from the 31st
-- falls on the last day of shorter months and comes back to the 31st. Pages show the same (schedule.ts).
create function app.cycle_date(p_start date, p_frequency text, p_cycle integer) returns date
language sql immutable set search_path = '' as $$
  select (p_start + p_cycle * case p_frequency
    when 'weekly' then interval '7 days'
    when 'biweekly' then interval '14 days'
    when 'monthly' then interval '1 month'
    when 'quarterly' then interval '3 months'
    when 'semiannual' then interval '6 months'
    when 'yearly' then interval '12 months'
  end)::date
$$;

-- The next day on which a template bills; null when it doesn't. Replaced in …_recurring_management.sql.
create function app.next_cycle(template public.recurring_invoices) returns date
language sql immutable set search_path = '' as $$
  select day from app.cycle_date(template.start_date, template.frequency, template.runs_done) as day
  where template.active and day <= coalesce(template.end_date, day)
    and template.runs_done < coalesce(template.max_runs, template.runs_done + 1)
$$;

-- Whether a template bills now, or will once its pause is over. Replaced in …_recurring_management.sql.
create function app.still_bills(template public.recurring_invoices) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return not template.active or app.next_cycle(template) is not null;
end $$;

-- Nobody would look for the invoices of a customer who has left the register.
create function app.keep_billed() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  billed text;
begin
  select title into billed from public.recurring_invoices as template
  where tenant_id = old.tenant_id and customer_id = old.id and app.still_bills(template) order by created_at, id limit 1;
  if found then
    raise exception 'customer_billed: القالب «%» ما زال يصدر فواتير لهذا العميل', billed;
  end if;
  return old;
end $$;
create trigger billed before delete on public.customers
  for each row when (current_user = 'authenticated') execute function app.keep_billed();

-- Billing ------------------------------------------------------------------------------------------------------------

-- Issues the invoice of a cycle as a page issues one, and takes its lots and units. The company itself is who bills:
-- what was agreed is owed also beyond the customer's credit limit, which those who let templates bill decide on.
-- Whoever set it off stays named in the log. What was due in a period that is closed by now is billed today, and keeps its day.
create function app.issue_cycle(
  template public.recurring_invoices, p_day date, out invoice jsonb, out problems text[]
) language plpgsql set search_path = '' as $$
declare
  caller constant text := app.act_for(template.tenant_id);
  method constant text := coalesce(template.payment_method, 'credit');
  is_closed constant boolean := exists (
    select from public.period_locks where tenant_id = template.tenant_id and locked_through >= p_day);
  day constant date := case when is_closed then app.riyadh_day() else p_day end;
begin
  invoice := public.post_invoice(jsonb_build_object(
    'id', app.id_made_by(template.id),
    'date', day,
    'supply_date', case when is_closed then p_day end,
    'customer_id', template.customer_id,
    'customer_name', app.name_today('customer', template.customer_id, template.customer_name),
    'items', (
      select jsonb_agg(line || jsonb_build_object(
        'id', concat(coalesce(nullif(line ->> 'id', ''), 'l'), '-r', place - 1, '-', p_day)) order by place)
      from jsonb_array_elements(template.items) with ordinality as lines (line, place)),
    'discount_type', coalesce(template.discount_type, 'amount'),
    'discount_value', coalesce(template.discount_value, 0),
    'payment_method', method,
    'payment_ref', concat('RECUR:', template.id, ':', p_day),
    'due_date', case method when 'credit' then day + template.credit_days end
  ) || app.copied_of_buyer(template.customer_id, to_jsonb(template))) -> 'document';
  problems := public.consume_tracked_stock(invoice ->> 'id');
  perform set_config('request.jwt.claims', caller, true);
end $$;

-- Moves a template on once a cycle was billed. One that failed stays due. Replaced in …_recurring_management.sql.
create function app.close_cycle(template public.recurring_invoices, p_run jsonb) returns void
language plpgsql set search_path = '' as $$
begin
  update public.recurring_invoices
  set runs_done = runs_done + 1, last_run_date = (p_run ->> 'run_date')::date
  where id = template.id and tenant_id = template.tenant_id and p_run ->> 'outcome' = 'generated';
end $$;

-- Bills the cycles of a template that are due, the oldest first, up to the first that fails. Whoever comes meanwhile waits
-- and finds nothing left. Twelve at once, so that a start typed years too early does no more than that.
create function app.issue_due(p_company uuid, p_template text, p_source text, p_by text default null) returns jsonb
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  template public.recurring_invoices;
  cycle record;
  run jsonb;
  issued integer := 0;
  problems text[] := '{}';
begin
  while issued < 12 loop
    select * into template from public.recurring_invoices
    where id = p_template and tenant_id = p_company for update;
    run := jsonb_build_object('run_date', app.next_cycle(template), 'source', p_source, 'created_by', p_by);
    exit when (run ->> 'run_date')::date <= today is not true;

    begin
      cycle := app.issue_cycle(template, (run ->> 'run_date')::date);
      perform app.close_cycle(template, run || jsonb_build_object(
        'outcome', 'generated', 'invoice_number', cycle.invoice -> 'number', 'amount', cycle.invoice -> 'total',
        'note', nullif(array_to_string(cycle.problems, ', '), '')));
      issued := issued + 1;
      problems := problems || cycle.problems;
    exception when others then
      -- What isn't the invoice's fault passes by itself: it is due again next time.
      if sqlstate ~ '^(40|53|55|57|58)' then
        raise;
      end if;
      perform app.close_cycle(template, run || jsonb_build_object('outcome', 'failed', 'note', sqlerrm));
      return jsonb_build_object('issued', issued, 'failed', 1, 'reason', sqlerrm, 'problems', problems);
    end;
  end loop;
  return jsonb_build_object('issued', issued, 'failed', 0, 'problems', problems);
end $$;

-- They act for any company that they are given.
revoke execute on function app.issue_cycle, app.issue_due from authenticated, service_role;

-- Bills what is due of a template because somebody asks for it.
create function public.recurring_issue_now(p_template_id text, p_actor text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  perform app.demand('approve:finance');
  if not exists (select from public.recurring_invoices where id = p_template_id and tenant_id = app.tenant_id()) then
    perform app.refuse();
  end if;
  return app.issue_due(app.tenant_id(), p_template_id, 'manual', app.signer(p_actor));
end $$;

-- Instalments --------------------------------------------------------------------------------------------------------

-- Sales that customers pay bit by bit.
create table public.installment_plans (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  number text,
  invoice_number text, -- of the sales invoice, not its id
  customer_name text not null,
  customer_id text,
  total numeric not null check (total > 0), -- with the down payment
  down_payment numeric default 0 check (down_payment >= 0 and down_payment < total),
  count integer not null check (count between 1 and 120),
  frequency text not null check (frequency in ('weekly', 'biweekly', 'monthly', 'quarterly', 'semiannual', 'yearly')),
  first_due date not null check (first_due >= '2000-01-01'), -- a year typed by half
  notes text,
  status text not null default 'active' check (status in ('active', 'completed', 'cancelled')),
  created_by text
);
select app.tenant_table('installment_plans', writers => '{procedures}');
select app.own_ids('installment_plans');
select app.concerns('installment_plans', 'customer');
create unique index on public.installment_plans (tenant_id, number);

-- What is to be paid of a plan on each of its days.
create table public.installments (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  plan_id text not null,
  plan_number text,
  customer_id text,
  customer_name text,
  seq integer not null check (seq >= 1),
  due_date date not null,
  amount numeric not null,
  paid_amount numeric, -- what his account has paid of it; empty reads as 0
  paid_date date, -- of the last payment, as the next
  method text check (method in ('cash', 'bank'))
);
select app.tenant_table('installments', writers => '{procedures}');
select app.concerns('installments', 'customer');
create unique index on public.installments (tenant_id, plan_id, seq);
