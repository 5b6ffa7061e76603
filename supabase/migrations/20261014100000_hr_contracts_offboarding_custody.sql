-- What the company keeps about its people: contracts, their leaving, and what they hold.

-- Nobody writes such a record about himself but the owner, who has no entry in the register. It stays with the person whom
-- it was made for, and calls him what the register does.
create function app.keep_personnel() returns trigger
language plpgsql set search_path = '' as $$
begin
  perform app.demand_other(old.employee_id);
  perform app.demand_other(new.employee_id);
  if tg_op = 'UPDATE' and new.employee_id <> old.employee_id then
    perform app.refuse();
  elsif tg_op = 'DELETE' then
    return old;
  end if;
  new.employee_name := coalesce(
    (select name from public.employees where id = new.employee_id), old.employee_name, new.employee_name);
  return new;
end $$;

-- Makes a table of such records, which human resources write and the person himself reads.
create function app.personnel_table(p_table text, person text default 'employee_id') returns void
language plpgsql set search_path = '' as $$
begin
  perform app.tenant_table(p_table, writers => '{view:hr}', readers => '{view:hr}', person => person);
  execute format(
    'create trigger personnel before insert or update or delete on public.%I
       for each row when (current_user = ''authenticated'') execute function app.keep_personnel()', p_table);
end $$;

-- Who began on 29 February has his anniversary on 1 March in other years.
create function app.anniversary(p_from date, p_years integer) returns date
language sql immutable set search_path = '' as $$
  select (date_trunc('month', p_from) + make_interval(years => p_years))::date + extract(day from p_from)::integer - 1
$$;

-- Contracts ----------------------------------------------------------------------------------------------------------

create table public.employee_contracts (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  contract_type text not null check (contract_type in ('fixed', 'open', 'part_time', 'trial', 'seasonal')),
  start_date date not null,
  end_date date check (end_date >= start_date),
  probation_end date check (probation_end >= start_date),
  basic_salary numeric not null check (basic_salary >= 0),
  allowances numeric default 0 check (allowances >= 0),
  notes text,
  status text not null default 'active' check (status in ('active', 'renewed', 'terminated')),
  renewed_from text,
  terminated_on date,
  created_by text
);
select app.personnel_table('employee_contracts');
create unique index on public.employee_contracts (tenant_id, renewed_from);

-- A contract is changed as long as it is in force, and ends once: terminated here, or renewed by the procedure.
create function app.check_contract() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    if old.status = 'active' then
      perform app.refuse();
    end if;
    return old;
  elsif tg_op = 'INSERT' and (new.status <> 'active' or new.renewed_from is not null)
    or tg_op = 'UPDATE' and (
      old.status <> 'active' or new.status = 'renewed' or new.renewed_from is distinct from old.renewed_from)
  then
    perform app.refuse();
  end if;
  new.terminated_on := case when new.status = 'terminated' then app.riyadh_day() end;
  return new;
end $$;
create trigger moves before insert or update or delete on public.employee_contracts
  for each row when (current_user = 'authenticated') execute function app.check_contract();

-- Renews a contract by a year that begins with the day after its end. Gives both contracts, also to whoever asks again.
create function public.renew_contract(p_id text, p_by text) returns setof public.employee_contracts
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  me constant app.person := app.acting(p_by);
  contract public.employee_contracts;
  starts date;
begin
  perform app.demand('view:hr');
  select * into contract from public.employee_contracts where id = p_id and tenant_id = company for update;
  if contract.id is null then
    perform app.refuse();
  end if;
  perform app.demand_other(contract.employee_id);
  if contract.status = 'terminated' or contract.contract_type = 'open' then
    raise exception 'contract_ended: لا يُجدَّد هذا العقد';
  elsif contract.status = 'active' then
    starts := coalesce(contract.end_date, app.riyadh_day()) + 1;
    insert into public.employee_contracts (
      tenant_id, employee_id, employee_name, contract_type, start_date, end_date, basic_salary, allowances, renewed_from,
      created_by)
    values (
      company, contract.employee_id, contract.employee_name,
      case contract.contract_type when 'trial' then 'fixed' else contract.contract_type end, starts,
      app.anniversary(starts, 1) - 1, contract.basic_salary, contract.allowances, contract.id, me.name);
    update public.employee_contracts set status = 'renewed' where id = contract.id;
  end if;
  return query select * from public.employee_contracts
    where tenant_id = company and (id = contract.id or renewed_from = contract.id) order by start_date desc;
end $$;

-- Custody ------------------------------------------------------------------------------------------------------------

create table public.employee_assets (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  asset_name text not null,
  category text not null default 'other' check (category in (
    'laptop', 'phone', 'vehicle', 'card_keys', 'tools', 'uniform', 'other'
  )),
  serial_no text,
  issued_date date not null,
  condition_out text, -- when handed over
  condition_in text, -- when returned
  returned_date date,
  notes text,
  status text not null default 'issued' check (status in ('issued', 'returned', 'lost')),
  created_by text
);
select app.personnel_table('employee_assets');

-- What was handed over comes back or is lost, once. Until then its record stays.
create function app.check_custody() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  works boolean;
begin
  if tg_op = 'DELETE' then
    if old.status = 'issued' then
      perform app.refuse();
    end if;
    return old;
  elsif tg_op = 'INSERT' then
    -- Whoever settles the person's leaving at this moment is waited for, or waits.
    select active into works from app.employees where id = new.employee_id and tenant_id = new.tenant_id for share;
    if works is false then
      raise exception 'custody_left: انتهت خدمة هذا الموظف';
    end if;
    new.status := 'issued';
  elsif new.status <> old.status and old.status <> 'issued' then
    perform app.refuse();
  end if;
  new.returned_date := case when new.status = 'returned' then
    coalesce(old.returned_date, app.riyadh_day()) end;
  return new;
end $$;
create trigger moves before insert or update or delete on public.employee_assets
  for each row when (current_user = 'authenticated') execute function app.check_custody();

-- Leaving ------------------------------------------------------------------------------------------------------------

create table public.employee_offboardings (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  employee_name text,
  reason text not null check (reason in (
    'employer_termination', 'contract_end', 'resignation', 'force_majeure_resignation', 'misconduct_termination'
  )),
  notice_date date,
  last_day date not null check (last_day >= notice_date),
  deductions numeric default 0 check (deductions >= 0),
  notes text,
  hire_date date,
  years_of_service numeric,
  final_wage numeric,
  eosb_amount numeric, -- end-of-service award
  net_amount numeric, -- award less deductions
  dues numeric, -- what it had to bear, by our own records, when the deductions were entered
  clearance jsonb,
  status text not null default 'open' check (status in ('open', 'cleared', 'settled', 'cancelled')),
  settled_at timestamptz,
  created_by text
);
select app.personnel_table('employee_offboardings', person => null);
create unique index on public.employee_offboardings (tenant_id, employee_id) where status in ('open', 'cleared');

-- Years from one day to another, as the page counts them (src/hr/endOfService.ts): whole ones, and the days since the last
-- anniversary as a part of 365.
create function app.service_years(p_from date, p_to date) returns numeric
language plpgsql immutable set search_path = '' as $$
declare
  years integer := extract(year from p_to) - extract(year from p_from);
begin
  if p_from is null or p_to < p_from then
    return 0;
  elsif app.anniversary(p_from, years) > p_to then
    years := years - 1;
  end if;
  return years + (p_to - app.anniversary(p_from, years)) / 365.0;
end $$;

-- Years served by the end of the last day: whoever goes on the day before an anniversary has served that whole year.
create function app.served_years(p_hired date, p_last_day date) returns numeric
language plpgsql immutable set search_path = '' as $$
declare
  years constant numeric := app.service_years(p_hired, p_last_day);
  next constant integer := floor(years) + 1;
begin
  return case when app.anniversary(p_hired, next) = p_last_day + 1 then next else years end;
end $$;

-- The award by the labour law, of the same file: half a month's wage for each of the first five years, a whole one for each
-- later, and of that what the reason leaves. Of a resignation, two thirds need a fifth anniversary at work.
create function app.end_of_service_award(p_wage numeric, p_hired date, p_last_day date, p_reason text) returns numeric
language plpgsql immutable set search_path = '' as $$
declare
  years constant numeric := app.served_years(p_hired, p_last_day);
  award constant numeric := p_wage * (least(years, 5) / 2 + greatest(years - 5, 0));
begin
  return round(case
    when p_reason = 'misconduct_termination' or p_reason = 'resignation' and years < 2 then 0
    when p_reason <> 'resignation' or years >= 10 then award
    when p_last_day < app.anniversary(p_hired, 5) then award / 3
    else award * 2 / 3 end, 2);
end $$;

-- Whether somebody works on probation that day, as his contract says. It is for new people: whoever has served a year keeps his
-- award, though his next contract names a probation again.
create function app.is_on_probation(p_tenant uuid, p_employee text, p_day date) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return exists (
    select from public.employee_contracts as contract join public.employees as employee on employee.id = employee_id
    where contract.tenant_id = p_tenant and employee_id = p_employee
      and p_day between start_date and probation_end and app.served_years(hire_date, p_day) < 1);
end $$;

-- A case with its figures, as they follow from the register. Whoever is let go on probation has no award.
create function app.reckoned(leaving public.employee_offboardings) returns public.employee_offboardings
language plpgsql stable set search_path = '' as $$
declare
  employee public.employees;
begin
  select * into employee from public.employees where id = leaving.employee_id;
  leaving.hire_date := employee.hire_date;
  leaving.years_of_service := round(app.served_years(leaving.hire_date, leaving.last_day), 3);
  leaving.final_wage := round(coalesce(employee.salary, 0) + coalesce(employee.housing_allowance, 0)
    + coalesce(employee.transport_allowance, 0) + coalesce(employee.other_allowance, 0), 2);
  leaving.eosb_amount := case
    when leaving.reason = 'employer_termination'
      and app.is_on_probation(leaving.tenant_id, leaving.employee_id, leaving.last_day) then 0
    else app.end_of_service_award(leaving.final_wage, leaving.hire_date, leaving.last_day, leaving.reason) end;
  leaving.deductions := round(coalesce(leaving.deductions, 0), 2);
  leaving.net_amount := leaving.eosb_amount - leaving.deductions;
  leaving.dues := app.dues_of(leaving);
  return leaving;
end $$;

-- What somebody who leaves owes; payroll knows it. Replaced in …_payroll_runs.sql.
create function app.dues_of(leaving public.employee_offboardings) returns numeric
language sql immutable
return 0;

-- They are worked out whenever it is saved. What is ticked off and settled, procedures write.
create function app.check_offboarding() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.status := 'open';
    new.settled_at := null;
    new.clearance := (
      select jsonb_agg(jsonb_build_object('key', key, 'done', false))
      from unnest('{custody,handover,accounts,finance,exit}'::text[]) as key);
  elsif tg_op = 'DELETE' or old.status not in ('open', 'cleared') or new.status not in (old.status, 'cancelled')
    or (new.clearance, new.settled_at) is distinct from (old.clearance, old.settled_at)
  then
    perform app.refuse();
  end if;
  new := app.reckoned(new);
  -- Deductions that nobody changed are still those of what he owed by then, and its settlement follows the difference.
  if tg_op = 'UPDATE' and new.deductions = old.deductions then
    new.dues := old.dues;
  end if;
  return new;
end $$;
create trigger settlement before insert or update or delete on public.employee_offboardings
  for each row when (current_user = 'authenticated') execute function app.check_offboarding();

-- The case of somebody else, for the one who works on it now.
create function app.taken_offboarding(p_id text) returns public.employee_offboardings
language plpgsql set search_path = '' as $$
declare
  leaving public.employee_offboardings;
begin
  perform app.demand('view:hr');
  select * into leaving from public.employee_offboardings where id = p_id and tenant_id = app.tenant_id() for update;
  if leaving.id is null then
    perform app.refuse();
  end if;
  perform app.demand_other(leaving.employee_id);
  if leaving.status = 'cancelled' then
    raise exception 'offboarding_closed: أُغلق هذا الإجراء';
  end if;
  return leaving;
end $$;

-- Ticks an item of the checklist, or takes the tick back, beside what colleagues tick meanwhile.
create function public.tick_clearance(p_id text, p_key text, p_done boolean) returns public.employee_offboardings
language plpgsql security definer set search_path = '' as $$
declare
  leaving public.employee_offboardings := app.taken_offboarding(p_id);
begin
  if leaving.status = 'settled' then
    raise exception 'offboarding_closed: أُغلق هذا الإجراء';
  end if;
  leaving.clearance := (
    select jsonb_agg(case when item ->> 'key' = p_key then item || jsonb_build_object('done', p_done) else item end order by at)
    from jsonb_array_elements(leaving.clearance) with ordinality as list (item, at));
  update public.employee_offboardings
  set clearance = leaving.clearance,
    status = case when leaving.clearance @? '$[*] ? (@.done != true)' then 'open' else 'cleared' end
  where id = leaving.id returning * into leaving;
  return leaving;
end $$;

-- Closes the file of somebody who left, and with it his entry in the register and his login: all of it, or nothing as long
-- as the checklist isn't complete or he still holds something. `p_net` is what the page showed. Where a hire date or a salary was
-- corrected since, or he gave back an advance, the case gets its new figures and stays open, for somebody to look at them first.
create function public.settle_offboarding(p_id text, p_net numeric default null) returns public.employee_offboardings
language plpgsql security definer set search_path = '' as $$
declare
  leaving public.employee_offboardings := app.taken_offboarding(p_id);
  seen constant numeric := coalesce(p_net, leaving.net_amount);
  owes numeric;
begin
  if leaving.status = 'settled' then
    return leaving;
  elsif leaving.status <> 'cleared' then
    raise exception 'offboarding_clearance: أكمل قائمة الإخلاء أولًا';
  end if;
  perform from app.employees where id = leaving.employee_id and tenant_id = leaving.tenant_id for update;
  if exists (
    select from public.employee_assets
    where tenant_id = leaving.tenant_id and employee_id = leaving.employee_id and status = 'issued')
  then
    raise exception 'offboarding_custody: توجد عهد غير مستردة لهذا الموظف';
  end if;
  owes := app.dues_of(leaving);
  leaving.deductions := greatest(0, leaving.deductions + owes - coalesce(leaving.dues, owes));
  leaving := app.reckoned(leaving);
  if (leaving.net_amount <> seen) is not true then
    leaving.status := 'settled';
    leaving.settled_at := now();
  end if;
  update public.employee_offboardings
  set status = leaving.status, settled_at = leaving.settled_at, hire_date = leaving.hire_date,
    years_of_service = leaving.years_of_service, final_wage = leaving.final_wage, eosb_amount = leaving.eosb_amount,
    net_amount = leaving.net_amount, deductions = leaving.deductions, dues = leaving.dues
  where id = leaving.id;
  if leaving.status <> 'settled' then
    return leaving;
  end if;
  update public.employee_contracts set status = 'terminated', terminated_on = leaving.last_day
  where tenant_id = leaving.tenant_id and employee_id = leaving.employee_id and status = 'active';
  update app.employees set active = false where id = leaving.employee_id and tenant_id = leaving.tenant_id;
  return leaving;
end $$;
