-- Recurring invoices that bill by themselves: a daily job, what came of each cycle, and who changed what. Running this file
-- again does no harm; it installs the job where the scheduler was turned on only afterwards.

alter table public.recurring_invoices
  add column if not exists subtotal numeric, -- this and the next three: what an invoice comes to
  add column if not exists discount_total numeric,
  add column if not exists vat_total numeric,
  add column if not exists total numeric,
  add column if not exists open_ended boolean not null default false, -- whoever made it wants no end
  add column if not exists cursor_k integer, -- the next cycle; also skipped ones count
  add column if not exists status text check (status in ('active', 'paused', 'stopped')),
  add column if not exists mode text check (mode in ('remind', 'auto'))
    check (mode <> 'auto' or open_ended or end_date is not null or max_runs is not null), -- no end by mistake
  add column if not exists notify_days integer not null default 3,
  add column if not exists paused_until date,
  add column if not exists pause_reason text,
  add column if not exists paused_on date, -- of the last pause
  add column if not exists failed_cycle date, -- whose failure made it
  add column if not exists skip_before date, -- earlier cycles of the pause are left out
  add column if not exists stop_reason text,
  add column if not exists stopped_at timestamptz,
  add column if not exists last_reviewed_at timestamptz,
  add column if not exists reviewed_by text,
  add column if not exists last_changed_by text; -- empty where the server did it
select app.cover_columns('recurring_invoices');

-- What came of each cycle.
create table if not exists public.recurring_runs (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  template_id text not null, -- this and the title outlive the template
  template_title text not null,
  run_date date not null,
  outcome text not null check (outcome in ('generated', 'failed', 'skipped')),
  source text not null check (source in ('auto', 'manual')),
  invoice_number text,
  amount numeric,
  note text, -- why it failed or was skipped, or what somebody should look at
  created_by text -- of a manual issue
);
select app.tenant_table('recurring_runs', writers => '{procedures}')
from pg_class where oid = 'public.recurring_runs'::regclass and not relrowsecurity;
create unique index if not exists recurring_runs_once
  on public.recurring_runs (tenant_id, template_id, run_date) where outcome <> 'failed';
-- Every page of whoever decides on credit asks for those that failed, and for those of the last days.
create index if not exists recurring_runs_failed on public.recurring_runs (tenant_id) where outcome = 'failed';
create index if not exists recurring_runs_by_day on public.recurring_runs (tenant_id, run_date);

-- Who changed what in the templates.
create table if not exists public.recurring_events (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  template_id text not null, -- this and the title outlive the template
  template_title text not null,
  event text not null check (event in (
    'created', 'edited', 'paused', 'resumed', 'stopped', 'mode', 'reviewed', 'deleted')),
  actor text, -- empty where the server did it
  detail jsonb
);
select app.tenant_table('recurring_events', writers => '{procedures}')
from pg_class where oid = 'public.recurring_events'::regclass and not relrowsecurity;

-- The report on each month, written once it is over.
create table if not exists public.recurring_digests (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  month text not null check (month ~ '^\d{4}-\d{2}$'),
  summary jsonb not null, -- how the templates stood then
  seen_at timestamptz,
  unique (tenant_id, month)
);
select app.tenant_table('recurring_digests', writers => '{view:invoices,approve:finance}', edits => '{seen_at}')
from pg_class where oid = 'public.recurring_digests'::regclass and not relrowsecurity;

-- Templates ----------------------------------------------------------------------------------------------------------

-- The next day on which a template bills; null when it doesn't. Skipped cycles don't count as invoices.
create or replace function app.next_cycle(template public.recurring_invoices) returns date
language sql immutable set search_path = '' as $$
  select day from app.cycle_date(template.start_date, template.frequency, template.cursor_k) as day
  where template.active and template.status = 'active' and day <= coalesce(template.end_date, day)
    and template.runs_done < coalesce(template.max_runs, template.runs_done + 1)
$$;

create or replace function app.still_bills(template public.recurring_invoices) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return template.status = 'paused' or app.next_cycle(template) is not null;
end $$;

create or replace function app.check_template() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    if old.runs_done > 0
      or exists (select from public.recurring_runs where tenant_id = old.tenant_id and template_id = old.id)
    then
      raise exception 'template_issued: صدرت فواتير من هذا القالب';
    end if;
    return old;
  elsif tg_op = 'INSERT' then
    new := jsonb_populate_record(new, jsonb_build_object(
      'runs_done', 0, 'cursor_k', 0, 'last_run_date', null, 'active', true, 'status', 'active', 'mode', 'remind',
      'payment_method', 'credit', 'skip_before', null, 'paused_on', null, 'failed_cycle', null, 'last_reviewed_at', now(),
      'reviewed_by', app.signer(new.created_by)));
  else
    perform app.demand('approve:finance');
    if old.status = 'stopped' then
      raise exception 'template_stopped: انتهى هذا القالب نهائيًا';
    elsif (new.runs_done, new.cursor_k, new.last_run_date, new.payment_method, new.paused_on, new.failed_cycle)
      is distinct from (old.runs_done, old.cursor_k, old.last_run_date, old.payment_method, old.paused_on, old.failed_cycle)
      or old.cursor_k > 0 and (new.start_date, new.frequency) is distinct from (old.start_date, old.frequency)
    then
      perform app.refuse();
    end if;
    new.last_changed_by := app.signer(new.last_changed_by);
  end if;
  perform app.check_lines(new.items);
  return new;
end $$;

-- Keeps what an invoice comes to, and passes the cycles that are left out: those of a pause alone. What was due before it
-- began, or made it by its failure, is still to be billed. A template that had ended and goes on has paused since then, where
-- cycles passed meanwhile: who resumes it says what becomes of them.
create or replace function app.follow_template() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  cycle integer := new.cursor_k;
  day date;
begin
  select subtotal, discount_total, vat_total, total
  into new.subtotal, new.discount_total, new.vat_total, new.total
  from app.document_totals(new.items, new.discount_type, new.discount_value::float8);

  if new.status = 'paused' and old.status <> 'paused' then
    new.paused_on := app.riyadh_day();
  elsif new.status = 'active' and old.status = 'paused' then
    new.failed_cycle := null;
    loop
      day := app.cycle_date(new.start_date, new.frequency, cycle);
      exit when (day < new.skip_before and day <= coalesce(new.end_date, day)) is not true;
      insert into public.recurring_runs (
        tenant_id, template_id, template_title, run_date, outcome, source, note, created_by)
      select new.tenant_id, new.id, new.title, day, 'skipped',
        case when new.last_changed_by is null then 'auto' else 'manual' end,
        'passed_while_paused: مرّت أثناء الإيقاف', new.last_changed_by
      where day > new.paused_on
      on conflict do nothing;
      cycle := cycle + 1;
    end loop;
  end if;
  while exists (
    select from public.recurring_runs
    where tenant_id = new.tenant_id and template_id = new.id and run_date = app.next_cycle(new) and outcome = 'skipped')
  loop
    new.cursor_k := new.cursor_k + 1;
  end loop;

  if (old.status, new.status) = ('active', 'active') and app.next_cycle(old) is null
    and app.next_cycle(new) < app.riyadh_day()
  then
    new.status := 'paused';
    new.pause_reason := 'template_had_ended: كان القالب منتهيًا قبل تمديده';
    new.paused_on := case when old.end_date < app.cycle_date(old.start_date, old.frequency, old.cursor_k) then old.end_date
      else app.cycle_date(old.start_date, old.frequency, old.cursor_k - 1) end;
  end if;
  return new;
end $$;
create or replace trigger follow before insert or update on public.recurring_invoices
  for each row execute function app.follow_template();

-- Templates from before this file.
update public.recurring_invoices
set status = case when active then 'active' else 'paused' end, active = true, mode = 'remind', payment_method = 'credit',
  cursor_k = runs_done, open_ended = end_date is null and max_runs is null, last_reviewed_at = now()
where status is null;

create or replace function app.log_template() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  template constant public.recurring_invoices := coalesce(new, old);
  edited jsonb;
begin
  if current_setting('app.samples', true) = 'on' then
    return null; -- nobody wrote or deleted it
  elsif tg_op = 'UPDATE' then
    select jsonb_object_agg(
      key, case key when 'items' then 'true' else jsonb_build_object('from', to_jsonb(old) -> key, 'to', value) end)
    into edited
    from jsonb_each(to_jsonb(new))
    where value <> to_jsonb(old) -> key and key in (
      'title', 'customer_name', 'items', 'credit_days', 'frequency', 'start_date', 'end_date', 'max_runs', 'open_ended',
      'notify_days', 'notes');
  end if;

  insert into public.recurring_events (tenant_id, template_id, template_title, event, actor, detail)
  select template.tenant_id, template.id, template.title, event,
    case tg_op
      when 'INSERT' then template.created_by
      when 'UPDATE' then template.last_changed_by
      else coalesce(nullif(app.signer(null), ''), auth.jwt() ->> 'email')
    end, detail
  from (values
    ('created', tg_op = 'INSERT', null),
    ('deleted', tg_op = 'DELETE', null),
    ('edited', edited is not null, edited),
    ('paused', new.status = 'paused' and old.status <> 'paused',
      jsonb_build_object('reason', new.pause_reason, 'until', new.paused_until)),
    ('resumed', new.status = 'active' and old.status <> 'active', null),
    ('stopped', new.status = 'stopped' and old.status <> 'stopped', jsonb_build_object('reason', new.stop_reason)),
    ('mode', new.mode <> old.mode, jsonb_build_object('from', old.mode, 'to', new.mode)),
    ('reviewed', new.last_reviewed_at <> old.last_reviewed_at, null)
  ) as events (event, happened, detail)
  where happened;
  return null;
end $$;
create or replace trigger log after insert or update or delete on public.recurring_invoices
  for each row execute function app.log_template();

-- Billing ------------------------------------------------------------------------------------------------------------

-- Records what came of a cycle. A template that failed waits until somebody has looked at it.
create or replace function app.close_cycle(template public.recurring_invoices, p_run jsonb) returns void
language plpgsql set search_path = '' as $$
declare
  run public.recurring_runs := jsonb_populate_record(null::public.recurring_runs, p_run || jsonb_build_object(
    'id', gen_random_uuid(), 'created_at', clock_timestamp(), 'tenant_id', template.tenant_id,
    'template_id', template.id, 'template_title', template.title));
begin
  insert into public.recurring_runs values (run.*);
  if run.outcome = 'generated' then
    update public.recurring_invoices
    set runs_done = runs_done + 1, cursor_k = cursor_k + 1, last_run_date = run.run_date
    where id = template.id and tenant_id = template.tenant_id;
  else
    update public.recurring_invoices
    set status = 'paused', pause_reason = run.note, paused_until = null, failed_cycle = run.run_date, last_changed_by = null
    where id = template.id and tenant_id = template.tenant_id;
  end if;
end $$;

-- The templates that the daily job has something to do with.
create or replace function app.recurring_work() returns table (company uuid, template text)
language sql stable set search_path = '' as $$
  select tenant_id, id
  from public.recurring_invoices as template, (select app.riyadh_day() as today) as calendar
  where status = 'paused' and paused_until <= today or mode = 'auto' and app.next_cycle(template) <= today
  order by tenant_id, created_at, id
$$;

-- Goes on with a template whose pause is over, without the cycles of that time, and bills what is due of an automatic one.
create or replace function app.tend_template(p_company uuid, p_template text) returns void
language plpgsql set search_path = '' as $$
begin
  update public.recurring_invoices
  set status = 'active', skip_before = paused_until, paused_until = null, pause_reason = null, last_changed_by = null
  where id = p_template and tenant_id = p_company
    and status = 'paused' and paused_until <= app.riyadh_day();

  if exists (select from public.recurring_invoices where id = p_template and tenant_id = p_company and mode = 'auto') then
    perform app.issue_due(p_company, p_template, 'auto');
  end if;
exception when others then
  -- It is due again tomorrow. The others aren't to wait for it.
  raise warning 'recurring invoice %: %', p_template, sqlerrm;
end $$;

-- Writes the report on the last month for every company that had templates in it.
create or replace function app.write_recurring_digests() returns void
language sql set search_path = '' as $$
  insert into public.recurring_digests (tenant_id, month, summary)
  select tenant_id, to_char(today - interval '1 month', 'YYYY-MM'), jsonb_build_object(
    'upcoming', coalesce(sum(upcoming) filter (where status = 'active'), 0),
    'open_ended', count(*) filter (where status = 'active' and end_date is null and max_runs is null),
    'needs_review', count(*) filter (where status <> 'stopped' and app.riyadh_day(last_reviewed_at) < today - 90))
  from (select app.riyadh_day() as today) as calendar
  cross join public.recurring_invoices
  cross join lateral (
    select count(*) as upcoming
    from generate_series(cursor_k, cursor_k + least(60, max_runs - runs_done) - 1) as cycle
    cross join app.cycle_date(start_date, frequency, cycle) as day
    where day <= least(today + 30, end_date)
  ) as coming
  group by tenant_id, today
  having app.riyadh_day(min(created_at)) < date_trunc('month', today)::date
  on conflict (tenant_id, month) do nothing
$$;

-- They act for any company.
revoke execute on function app.tend_template, app.write_recurring_digests from authenticated, service_role;

-- Every day at three in the morning in Riyadh. Each template is a transaction of its own, so that nobody who works at
-- that hour waits for the invoices of others.
select app.schedule_job('recurring-invoices', '0 0 * * *', $job$
  do $$
  declare
    work record;
  begin
    for work in select * from app.recurring_work() loop
      perform app.tend_template(work.company, work.template);
      commit;
    end loop;
    perform app.write_recurring_digests();
  end $$
$job$);

-- Whether the daily job is installed, and when it last billed something for this company, in Riyadh's time.
create or replace function public.recurring_cron_status() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  jobs jsonb;
begin
  if to_regclass('cron.job') is not null then
    execute $query$
      select jsonb_agg(jsonb_build_object('active', active, 'schedule', schedule))
      from cron.job where jobname = 'recurring-invoices'
    $query$ into jobs;
  end if;
  return jsonb_build_object('installed', jobs is not null, 'jobs', coalesce(jobs, '[]'), 'last_run', (
    select max(created_at) at time zone 'Asia/Riyadh' from public.recurring_runs
    where tenant_id = app.tenant_id() and source = 'auto' and outcome = 'generated'));
end $$;
