-- The job of recurring invoices gives each company its turn, so that none keeps the others from theirs, however much it has to
-- do. Running this file again does no harm; it installs the job where the scheduler was turned on only afterwards.

-- When each company last had its turn.
create table if not exists app.recurring_turns (
  tenant_id uuid primary key,
  began_at timestamptz not null
);
alter table app.recurring_turns enable row level security;
select app.cover_columns('recurring_turns');

-- The templates that the job has something to do with, those of the company first whose turn is longest ago. Each is billed once
-- a day: by the morning, a start typed years too early has made twelve invoices and not hundreds.
create or replace function app.recurring_work() returns table (company uuid, template text)
language plpgsql stable set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  for company in
    select tenant_id from public.recurring_invoices left join app.recurring_turns using (tenant_id)
    group by tenant_id, began_at order by began_at nulls first, tenant_id
  loop
    begin
      return query
      select company, id
      from public.recurring_invoices as one
      where tenant_id = company
        and (status = 'paused' and paused_until <= today or mode = 'auto' and app.next_cycle(one) <= today)
        and not exists (
          select from public.recurring_runs as run
          where run.tenant_id = company and template_id = one.id and outcome <> 'failed' and source = 'auto'
            and app.riyadh_day(run.created_at) = today)
      order by created_at, id;
    exception when others then
      raise warning 'recurring invoices of %: %', company, sqlerrm;
    end;
  end loop;
end $$;

-- Bills the cycles of a template that are due, the oldest first, up to the first that fails. Whoever comes meanwhile waits
-- and finds nothing left. Twelve at once, so that a start typed years too early does no more than that, and fewer where each
-- takes long: the rest is due again next time.
create or replace function app.issue_due(p_company uuid, p_template text, p_source text, p_by text default null) returns jsonb
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
  began constant timestamptz := clock_timestamp(); -- its transaction can be older, as that of samples is
  template public.recurring_invoices;
  cycle record;
  run jsonb;
  issued integer := 0;
  problems text[] := '{}';
begin
  while issued < 12 and clock_timestamp() < began + interval '20 seconds' loop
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

-- From three in the morning in Riyadh, for as long as there is something to do. Each template is a transaction of its own, so
-- that nobody who works at that hour waits for the invoices of others. A company that has more to do than its turn allows, or
-- at whose template the job was cut off, comes last the next time.
select app.schedule_job('recurring-invoices', '*/10 0-2 * * *', $job$
  do $$
  declare
    work record;
    company uuid;
    until timestamptz;
  begin
    for work in select * from app.recurring_work() loop
      if work.company is distinct from company then
        company := work.company;
        until := clock_timestamp() + interval '20 seconds';
        insert into app.recurring_turns values (company, clock_timestamp())
        on conflict (tenant_id) do update set began_at = excluded.began_at;
        commit;
      end if;
      continue when clock_timestamp() > until;
      perform app.tend_template(work.company, work.template);
      commit;
    end loop;
  end $$
$job$);

-- The monthly reports don't wait for the invoices.
select app.schedule_job('recurring-digests', '5 0 * * *', 'select app.write_recurring_digests()');
