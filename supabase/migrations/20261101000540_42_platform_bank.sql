-- Statements of the operator's banks and payment providers, and which payment or expense each of their lines is.

create table public.platform_bank_accounts (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  bank_name text not null
);
select app.platform_table('platform_bank_accounts');

create table public.platform_bank_statements (
  id text primary key default gen_random_uuid()::text,
  source text not null default 'bank' check (source in ('bank', 'gateway')),
  account_label text not null,
  file_name text,
  period_from date, -- first and last day of the lines that were new
  period_to date,
  line_count integer not null default 0,
  mapping jsonb not null, -- which column held what
  imported_by text default auth.jwt() ->> 'email',
  imported_at timestamptz not null default now()
);
select app.platform_table('platform_bank_statements');
revoke insert, update on public.platform_bank_statements from authenticated;

create table public.platform_bank_lines (
  id text primary key, -- follows from the hash: a fee stays booked when its statement is deleted and imported again
  created_at timestamptz not null, -- the order in which a day's lines came
  statement_id text not null references public.platform_bank_statements (id) on delete cascade,
  line_date date not null,
  description text,
  reference text,
  amount numeric not null, -- above 0: money in
  fee numeric not null default 0 check (fee >= 0),
  balance numeric,
  hash text not null unique, -- the same line of another file
  status text not null default 'unmatched' check (status in ('unmatched', 'matched', 'ignored')),
  entry_kind text not null generated always as (case when amount > 0 then 'revenue' else 'expense' end) stored,
  matched_kind text check (matched_kind in ('revenue', 'expense')),
  matched_id text
);
select app.platform_table('platform_bank_lines');
revoke insert, update, delete on public.platform_bank_lines from authenticated;
create index on public.platform_bank_lines (statement_id, line_date, created_at);
create unique index one_line_per_entry on public.platform_bank_lines (matched_kind, matched_id) include (amount, fee)
  where status = 'matched';

-- Two consoles that import or match at the same moment do it one after the other.
create function app.lock_bank_lines() returns void
language sql set search_path = '' as $$
  select pg_advisory_xact_lock('public.platform_bank_lines'::regclass::integer, 0)
$$;

-- Importing -----------------------------------------------------------------------------------------------------------

-- Which lines of an account from one day to another are stored, by their hashes.
create function public.platform_bank_hashes(p_account text, p_from date, p_to date) returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.demand_operator();
  return (
    select coalesce(array_agg(hash), '{}') from public.platform_bank_lines
    where line_date between p_from and p_to and statement_id in (
      select id from public.platform_bank_statements where lower(account_label) = lower(trim(p_account))));
end $$;

-- Stores a statement with those of its lines that no other holds, and tells how many. Whoever sends it again after a lost
-- answer hears the same.
create function public.platform_bank_import(p_statement jsonb, p_lines jsonb) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  statement public.platform_bank_statements := jsonb_populate_record(null::public.platform_bank_statements, p_statement);
  stored integer;
begin
  perform app.demand_operator();
  perform app.lock_bank_lines();
  select line_count into stored from public.platform_bank_statements where id = statement.id;
  if found then
    return stored;
  end if;
  -- However it is typed, an account has one name.
  statement.account_label := coalesce((
    select account_label from public.platform_bank_statements
    where lower(account_label) = lower(trim(statement.account_label)) order by imported_at limit 1
  ), trim(statement.account_label));
  insert into public.platform_bank_statements (id, source, account_label, file_name, mapping)
  values (statement.id, statement.source, statement.account_label, statement.file_name, statement.mapping);

  insert into public.platform_bank_lines (
    id, created_at, statement_id, line_date, description, reference, amount, fee, balance, hash)
  select md5(hash), now() + place * interval '1 microsecond', statement.id, line_date, description, reference,
    round(amount, 2), round(fee, 2), balance, hash
  from rows from (jsonb_to_recordset(p_lines) as (
    line_date date, description text, reference text, amount numeric, fee numeric, balance numeric, hash text
  )) with ordinality as line (line_date, description, reference, amount, fee, balance, hash, place)
  on conflict do nothing;
  get diagnostics stored = row_count;
  if stored = 0 then
    raise exception 'no_new_lines';
  end if;
  update public.platform_bank_statements set (period_from, period_to, line_count) = (
    select min(line_date), max(line_date), count(*) from public.platform_bank_lines where statement_id = statement.id)
  where id = statement.id;
  -- Fees that were booked from lines of a deleted statement belong to their like in this one.
  with lost as (
    select id, date, amount, row_number() over (partition by date, amount order by created_at, id) as place
    from public.platform_expenses as expense
    where ref like 'fee:%' and vendor = statement.account_label
      and not exists (select from public.platform_bank_lines as line where line.id = substr(expense.ref, 5))
  ), bare as (
    select id, line_date as date, fee as amount, row_number() over (partition by line_date, fee order by created_at) as place
    from public.platform_bank_lines as line
    where statement_id = statement.id and fee > 0
      and not exists (select from public.platform_expenses where ref = 'fee:' || line.id)
  )
  update public.platform_expenses as expense set ref = 'fee:' || bare.id
  from lost join bare using (date, amount, place) where expense.id = lost.id;
  perform app.owner_audit(
    'bank_import', statement.account_label, jsonb_build_object('lines', stored, 'file', statement.file_name));
  return stored;
end $$;

-- What a statement shows ----------------------------------------------------------------------------------------------

-- A payment or expense as lines name it.
create function app.bank_entry(p_kind text, p_id text) returns jsonb
language sql stable set search_path = '' as $$
  select to_jsonb(entry) from (
    select id, date, amount, tenant_email as name from public.platform_revenue where p_kind = 'revenue' and id = p_id
    union all
    select id, date, amount, coalesce(vendor, description)
    from public.platform_expenses where p_kind = 'expense' and id = p_id
  ) as entry
$$;

-- Payments and expenses of a statement's days that none of its lines is. What a provider took in comes with his payouts,
-- and a fee that was booked from the statement stands on it.
create function app.entries_off_statement(p_statement text)
returns table (kind text, id text, date date, amount numeric, name text)
language plpgsql stable set search_path = '' as $$
declare
  first_day date;
  last_day date;
begin
  select min(line_date), max(line_date) into first_day, last_day
  from public.platform_bank_lines where statement_id = p_statement;
  return query
    select 'revenue', entry.id, entry.date, entry.amount, entry.tenant_email from public.platform_revenue as entry
    where entry.date between first_day and last_day and source <> 'gateway' and not exists (
      select from public.platform_bank_lines as line
      where statement_id = p_statement and status = 'matched' and matched_kind = 'revenue' and matched_id = entry.id)
    union all
    select 'expense', entry.id, entry.date, entry.amount, coalesce(vendor, entry.description)
    from public.platform_expenses as entry
    where entry.date between first_day and last_day and not exists (
      select from public.platform_bank_lines as line
      where statement_id = p_statement and status = 'matched' and matched_kind = 'expense' and matched_id = entry.id
    ) and not exists (
      select from public.platform_bank_lines as line
      where statement_id = p_statement and entry.ref like 'fee:%' and line.id = substr(entry.ref, 5));
end $$;

create function public.platform_bank_off_statement(p_statement text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform app.demand_operator();
  return (
    select coalesce(jsonb_agg(entry order by date, id), '[]') from app.entries_off_statement(p_statement) as entry);
end $$;

-- A page of a statement's lines in their order: all, or those of a status. What the whole statement comes to doesn't depend
-- on that.
create function public.platform_bank_lines_page(
  p_statement text, p_filter text default 'all', p_limit integer default 20, p_offset integer default 0,
  p_sums boolean default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  rows jsonb;
  count bigint;
  summary jsonb;
begin
  perform app.demand_operator();
  if p_sums is not true then
    select coalesce(jsonb_agg(to_jsonb(page) || jsonb_build_object(
      'entry', app.bank_entry(matched_kind, matched_id),
      'fee_booked', exists (select from public.platform_expenses where ref = 'fee:' || page.id and ref like 'fee:%')
    ) order by line_date, created_at), '[]') into rows
    from (
      select * from public.platform_bank_lines
      where statement_id = p_statement and (p_filter = 'all' or status = p_filter)
      order by line_date, created_at limit p_limit offset p_offset
    ) as page;
  end if;
  if p_sums is not false then
    select count(*) filter (where p_filter = 'all' or status = p_filter), jsonb_build_object(
      'from', min(line_date), 'to', max(line_date), 'total', count(*),
      'matched', count(*) filter (where status = 'matched'),
      'unmatchedIn', coalesce(sum(amount) filter (where status = 'unmatched' and amount > 0), 0),
      'unmatchedOut', coalesce(sum(amount) filter (where status = 'unmatched' and amount < 0), 0),
      'offStatement', (select count(*) from app.entries_off_statement(p_statement))
    ) into count, summary
    from public.platform_bank_lines where statement_id = p_statement;
  end if;
  return jsonb_build_object('rows', rows, 'count', count, 'summary', summary);
end $$;

-- Matching ------------------------------------------------------------------------------------------------------------

-- The open lines of a statement, with the free payments and expenses of the same amounts some days around them. A payment is
-- also found by what credit notes left of it, and one that they took back whole comes behind its like.
create function public.platform_bank_candidates(p_statement text, p_days integer) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  first_day date;
  last_day date;
begin
  perform app.demand_operator();
  select min(line_date) - p_days, max(line_date) + p_days into first_day, last_day
  from public.platform_bank_lines where statement_id = p_statement and status = 'unmatched';
  return (with open as materialized (
    select id, line_date, amount, reference, description, entry_kind, created_at
    from public.platform_bank_lines where statement_id = p_statement and status = 'unmatched'
  ), wanted as materialized (
    select distinct entry_kind as kind, abs(amount) as amount, line_date + shift as date
    from open cross join generate_series(-p_days, p_days) as shift
  )
  select jsonb_build_object(
    'lines', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'line_date', line_date, 'amount', amount, 'reference', reference, 'description', description)
        order by line_date, created_at), '[]')
      from open),
    'revenue', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'date', date, 'amount', amount, 'rest', amount - credited, 'reference', reference,
        'tenant_email', tenant_email)
        order by credited >= amount, date, created_at, id), '[]')
      from public.platform_revenue as entry
      where date between first_day and last_day
        and ((amount, date) in (select amount, date from wanted where kind = 'revenue')
          or (credited > 0 and (amount - credited, date) in (select amount, date from wanted where kind = 'revenue')))
        and not exists (
          select from public.platform_bank_lines
          where status = 'matched' and matched_kind = 'revenue' and matched_id = entry.id)),
    'expenses', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'date', date, 'amount', amount, 'ref', ref, 'vendor', vendor, 'description', description)
        order by date, created_at, id), '[]')
      from public.platform_expenses as entry
      where date between first_day and last_day
        and (amount, date) in (select amount, date from wanted where kind = 'expense')
        and not exists (
          select from public.platform_bank_lines
          where status = 'matched' and matched_kind = 'expense' and matched_id = entry.id))));
end $$;

-- The free payments or expenses that come nearest to a line's amount, those of the nearest days first.
create function public.platform_bank_nearest(p_line text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  line public.platform_bank_lines;
begin
  perform app.demand_operator();
  select * into line from public.platform_bank_lines where id = p_line;
  return (
    select coalesce(jsonb_agg(entry), '[]') from (
      select id, date, amount, name
      from (
        select 'revenue' as kind, id, date, amount, tenant_email as name, credited
        from public.platform_revenue where line.entry_kind = 'revenue'
        union all
        select 'expense', id, date, amount, coalesce(vendor, description), 0
        from public.platform_expenses where line.entry_kind = 'expense'
      ) as entry
      where not exists (
        select from public.platform_bank_lines where status = 'matched' and matched_kind = kind and matched_id = entry.id)
      order by least(abs(amount - abs(line.amount)), abs(amount - credited - abs(line.amount))), credited >= amount,
        abs(date - line.line_date), id
      limit 25
    ) as entry);
end $$;

-- What a line seems to be that the books hold already: the unpaid invoice whose number it names, and a free payment or
-- expense of its amount and day. Who books such a line anew has it twice.
create function public.platform_bank_known(p_line text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  line public.platform_bank_lines;
begin
  perform app.demand_operator();
  select * into line from public.platform_bank_lines where id = p_line;
  return jsonb_build_object(
    'invoice', (
      select jsonb_build_object('id', id, 'number', number, 'total', total, 'credited', (app.credited(id)).total)
      from public.platform_invoices
      where line.amount > 0 and kind = 'invoice' and status = 'issued' and total > (app.credited(id)).total and number in (
        select 'INV-' || lpad(named[1], 7, '0')
        from regexp_matches(concat_ws(' ', line.reference, line.description), 'INV\W*0*(\d{1,7})(?!\d)', 'gi') as named)
      order by number limit 1),
    'entry', (
      select app.bank_entry(line.entry_kind, entry.id)
      from (
        select id, created_at from public.platform_revenue
        where line.entry_kind = 'revenue' and date = line.line_date and amount = line.amount
        union all
        select id, created_at from public.platform_expenses
        where line.entry_kind = 'expense' and date = line.line_date and amount = -line.amount
      ) as entry
      where not exists (
        select from public.platform_bank_lines
        where status = 'matched' and matched_kind = line.entry_kind and matched_id = entry.id)
      order by created_at, id limit 1));
end $$;

-- Matches lines with payments and expenses (`[{"line": …, "entry": …}]`) in their order, up to the first that can't be. Tells
-- how many it matched, and the problem of that one.
create function public.platform_bank_match(p_matches jsonb) returns jsonb
language plpgsql security definer set search_path = '' set jit = off as $$
declare
  first record;
begin
  perform app.demand_operator();
  perform app.lock_bank_lines();
  select place, problem into first
  from (
    select place, case
      when line.id is null then 'line_is_gone'
      -- An answer was lost.
      when line.status = 'matched' and line.matched_id = match.entry then null
      when line.status <> 'unmatched' or row_number() over (partition by match.line order by place) > 1
        then 'line_is_settled'
      when app.bank_entry(line.entry_kind, match.entry) is null then 'entry_is_gone'
      when row_number() over (partition by line.entry_kind, match.entry order by place) > 1 or exists (
        select from public.platform_bank_lines as other
        where other.status = 'matched' and other.matched_kind = line.entry_kind and other.matched_id = match.entry)
        then 'entry_is_taken'
    end as problem
    from rows from (jsonb_to_recordset(p_matches) as (line text, entry text)) with ordinality
      as match (line, entry, place)
    left join public.platform_bank_lines as line on line.id = match.line
  ) as checked
  where problem is not null order by place limit 1;

  update public.platform_bank_lines as line
  set status = 'matched', matched_kind = entry_kind, matched_id = match.entry
  from rows from (jsonb_to_recordset(p_matches) as (line text, entry text)) with ordinality as match (line, entry, place)
  where line.id = match.line and (first.place is null or match.place < first.place);
  return jsonb_build_object(
    'matched', coalesce(first.place - 1, jsonb_array_length(p_matches)), 'problem', first.problem);
end $$;

-- Takes a line for a step that only one can do at a time.
create function app.take_bank_line(p_line text) returns public.platform_bank_lines
language plpgsql set search_path = '' as $$
declare
  line public.platform_bank_lines;
begin
  perform app.lock_bank_lines();
  select * into line from public.platform_bank_lines where id = p_line;
  if line.id is null then
    raise exception 'line_is_gone';
  end if;
  return line;
end $$;

-- Ignores an open line, or opens one that was ignored or matched.
create function public.platform_bank_move_line(p_line text, p_status text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  line public.platform_bank_lines;
begin
  perform app.demand_operator();
  line := app.take_bank_line(p_line);
  if p_status not in ('unmatched', 'ignored') or (p_status = 'ignored' and line.status = 'matched') then
    raise exception 'line_is_settled';
  end if;
  update public.platform_bank_lines set status = p_status, matched_kind = null, matched_id = null where id = p_line;
  if line.status = 'matched' then
    perform app.owner_audit('bank_unmatch', p_line);
  end if;
end $$;

-- Booking -------------------------------------------------------------------------------------------------------------

-- Books the payment or expense that an open line is. `p_data` holds its id, and the customer's email, or category, vendor and
-- vat. Whoever sends it again after a lost answer books it once.
create function public.platform_bank_create_entry(p_line text, p_data jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  line public.platform_bank_lines;
  entry constant text := p_data ->> 'id';
  vat constant numeric := round((p_data ->> 'vat')::numeric, 2);
  method text;
begin
  perform app.demand_operator();
  perform app.lock_id(entry);
  line := app.take_bank_line(p_line);
  if line.status = 'matched' and line.matched_id = entry then
    return;
  elsif line.status <> 'unmatched' then
    raise exception 'line_is_settled';
  elsif line.amount = 0 then
    raise exception 'line_without_amount';
  elsif line.amount < 0 and vat > -line.amount then
    raise exception 'vat_above_line';
  end if;
  select case source when 'bank' then 'bank_transfer' else 'other' end into method
  from public.platform_bank_statements where id = line.statement_id;

  if line.amount > 0 then
    insert into public.platform_revenue (id, date, tenant_email, amount, method, reference)
    values (entry, line.line_date, nullif(trim(p_data ->> 'email'), ''), line.amount, method, line.reference);
  else
    insert into public.platform_expenses (id, date, category, amount, vat_amount, vendor, description, pay_method, ref)
    values (entry, line.line_date, p_data ->> 'category', -line.amount, vat, nullif(trim(p_data ->> 'vendor'), ''),
      line.description, method, line.reference);
  end if;
  update public.platform_bank_lines set status = 'matched', matched_kind = entry_kind, matched_id = entry where id = p_line;
  perform app.owner_audit('bank_create_entry', p_line, jsonb_build_object('amount', line.amount));
end $$;

-- Books the fee that a provider kept of a line, once. Its category says what it is, in each language.
create function public.platform_bank_record_fee(p_line text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  line public.platform_bank_lines;
begin
  perform app.demand_operator();
  line := app.take_bank_line(p_line);
  insert into public.platform_expenses (date, category, amount, vendor, description, pay_method, ref)
  select line.line_date, 'gateway', line.fee, account_label, coalesce(line.reference, line.description), 'card', 'fee:' || line.id
  from public.platform_bank_statements where id = line.statement_id
  on conflict (ref) where ref like 'fee:%' do nothing;
end $$;
