-- The operators' seats, and their list of companies.

-- The account that may take a seat, as it stands by now.
create function app.seat_candidate(p_role text) returns auth.users
language sql stable security definer set search_path = '' as $$
  select account from auth.users as account
  where account.email = (
    select lower(trim(case p_role when 'primary' then primary_email else recovery_email end))
    from app.platform_owner_config)
$$;

-- Anybody can sign up with an operator's address before he does, or have an account moved there, and the operator might open
-- the mail that confirms it. So what the account was opened with until then ends, and who reads the mails chooses a password.
create function app.renew_operators_account() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not app.is_operators_address(new.email) or new.email_confirmed_at is null then
    return new;
  elsif old.email_confirmed_at is null or new.email <> old.email then
    delete from auth.sessions where user_id = new.id;
    new.encrypted_password := nullif(new.encrypted_password, old.encrypted_password);
  end if;
  if new.encrypted_password is null then
    new.raw_user_meta_data := coalesce(new.raw_user_meta_data, '{}') || '{"must_change_password": true}';
  end if;
  return new;
end $$;
create trigger renew_operators_account before update of email, email_confirmed_at, raw_user_meta_data on auth.users
  for each row execute function app.renew_operators_account();

-- Why an account can't hold a seat; null if it can. A company's owner can make a login for any address, confirmed and with
-- a password that he knows, so one that ever was a login is out.
create function app.unfit_for_seat(p_account auth.users) returns text
language sql stable security definer set search_path = '' as $$
  select case
    when p_account.email_confirmed_at is null then 'email_not_confirmed'
    when p_account.banned_until > now() or exists (select from public.staff_logins where user_id = p_account.id)
      or exists (select from public.platform_owners where user_id = p_account.id) then 'account_unavailable'
  end
$$;

-- Whoever lost an account approves another address in its place: the account's seat ends then. The same address written
-- otherwise ends none, nor does one that is left out, nor one to which the account itself has moved. The second account can
-- take the place of the first: it leaves its own seat for that.
create function app.free_lost_seats() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  before constant jsonb := case tg_op when 'UPDATE' then to_jsonb(old) end;
begin
  delete from public.platform_owners as owner
  using auth.users as account, (values ('primary', 'primary_email'), ('recovery', 'recovery_email')) as seat (role, address)
  where owner.role = seat.role and account.id = user_id and (
    lower(trim(to_jsonb(new) ->> address)) not in ('', account.email, lower(trim(coalesce(before ->> address, ''))))
    or (owner.role = 'recovery' and account.email = lower(trim(new.primary_email))));
  return null;
end $$;
create trigger frees_lost_seats after insert or update on app.platform_owner_config
  for each row execute function app.free_lost_seats();

-- Why the caller can't claim the first seat; null if he can. Others learn nothing of whether it is taken.
create function app.claim_refusal() returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  account auth.users;
begin
  select * into account from auth.users where id = auth.uid();
  return case
    when account.id is null or not app.session_lasts() then 'not_authenticated'
    when app.unfit_for_seat(account) is not null then app.unfit_for_seat(account)
    when account.id is distinct from (app.seat_candidate('primary')).id then 'not_approved_primary'
    when exists (select from public.platform_owners where role = 'primary') then 'owner_already_exists'
  end;
end $$;

create function app.is_primary_owner() returns boolean
language sql stable security definer set search_path = '' as $$
  select public.is_platform_owner()
    and exists (select from public.platform_owners where user_id = auth.uid() and role = 'primary')
$$;

-- What the caller can do about the seats.
create function public.platform_owner_status() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'can_claim', app.claim_refusal() is null,
    'is_primary', app.is_primary_owner(),
    'recovery_enrolled', app.is_primary_owner() and exists (select from public.platform_owners where role = 'recovery'),
    'recovery_configured', app.is_primary_owner()
      and exists (select from app.platform_owner_config where trim(recovery_email) <> ''),
    'recovery_user_exists', app.is_primary_owner() and (app.seat_candidate('recovery')).id is not null)
$$;

create function public.claim_initial_platform_owner() returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  refusal text;
begin
  -- One claim after the other.
  perform from app.platform_owner_config for update;
  if public.is_platform_owner() then
    return '{"status": "already_owner"}';
  end if;
  refusal := app.claim_refusal();
  if refusal is not null then
    raise exception '%', refusal;
  end if;
  insert into public.platform_owners (user_id, role) values (auth.uid(), 'primary');
  return '{"status": "claimed"}';
end $$;

-- Gives a second account of the operator a seat, for the day when he loses the first.
create function public.enroll_recovery_owner() returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account auth.users;
  unfit text;
begin
  perform from app.platform_owner_config for update;
  if not app.is_primary_owner() then
    raise exception 'not_authorized';
  elsif exists (select from public.platform_owners where role = 'recovery') then
    return '{"status": "already_enrolled"}';
  elsif not exists (select from app.platform_owner_config where trim(recovery_email) <> '') then
    raise exception 'recovery_not_configured';
  end if;
  account := app.seat_candidate('recovery');
  unfit := app.unfit_for_seat(account);
  if account.id is null then
    raise exception 'recovery_user_not_found';
  elsif unfit is not null then
    raise exception '%', replace(unfit, 'email_not_confirmed', 'recovery_user_not_confirmed');
  end if;
  insert into public.platform_owners (user_id, role) values (account.id, 'recovery');
  return '{"status": "enrolled"}';
end $$;

-- Every company as the operators see it: what it is called today, and how to reach its owner. It follows by itself.
create table public.tenant_companies (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  tenant_id uuid not null unique references public.companies (id) on delete cascade,
  company_name text,
  full_name text, -- the owner's
  email text,
  phone text,
  business_field text,
  -- What the authority's platform for electronic invoices is told.
  zatca_vat_number text check (zatca_vat_number ~ '^(\d{15})?$'),
  zatca_cr_number text,
  zatca_registered_address text,
  zatca_business_category text,
  zatca_invoice_type text check (zatca_invoice_type in ('1100', '1000', '0100')),
  zatca_environment text check (zatca_environment in ('sandbox', 'simulation', 'production')),
  zatca_status text check (zatca_status in ('not_started', 'in_progress', 'csid_active')), -- empty: not started
  zatca_csr_base64 text
);
select app.platform_table('tenant_companies');
revoke insert, update, delete on public.tenant_companies from authenticated;
-- What the operator notes by hand where the authority was told in another way.
grant update (zatca_vat_number, zatca_cr_number, zatca_environment, zatca_status) on public.tenant_companies
  to authenticated;

-- Writes down what a company and its owner say of themselves by now. The numbers and the address that the operator or the
-- authority has otherwise stay.
create function app.list_company() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := to_jsonb(new) ->> tg_argv[0];
  before constant jsonb := case tg_op when 'UPDATE' then to_jsonb(old) end;
begin
  insert into public.tenant_companies as listed (
    tenant_id, created_at, company_name, full_name, email, phone, business_field, zatca_vat_number, zatca_cr_number,
    zatca_registered_address)
  select companies.id, companies.created_at, left(nullif(trim(company_name), ''), 200), left(told ->> 'full_name', 200), account.email,
    left(told ->> 'owner_phone', 30), left(told ->> 'business_field', 200),
    substring(trim(tax_number) from '^3\d{13}3$'), left(nullif(trim(cr_number), ''), 30),
    left(coalesce(nullif(trim(national_address), ''), nullif(trim(address), '')), 300)
  from public.companies
  join auth.users as account on account.id = companies.id
  cross join lateral (select account.raw_user_meta_data as told) as form
  left join public.settings on settings.tenant_id = companies.id
  where companies.id = company
  on conflict (tenant_id) do update set
    company_name = excluded.company_name, full_name = excluded.full_name, email = excluded.email, phone = excluded.phone,
    business_field = excluded.business_field,
    zatca_vat_number = coalesce(nullif(listed.zatca_vat_number, trim(before ->> 'tax_number')), excluded.zatca_vat_number),
    zatca_cr_number = coalesce(nullif(listed.zatca_cr_number, trim(before ->> 'cr_number')), excluded.zatca_cr_number),
    zatca_registered_address = coalesce(
      nullif(listed.zatca_registered_address, trim(coalesce(nullif(trim(before ->> 'national_address'), ''), before ->> 'address'))),
      excluded.zatca_registered_address);
  return null;
end $$;
create trigger listed after insert on public.companies for each row execute function app.list_company('id');
create trigger listed after insert or update of company_name, tax_number, cr_number, address, national_address on public.settings
  for each row execute function app.list_company('tenant_id');
create trigger listed after update of email, raw_user_meta_data on auth.users
  for each row when ((old.email, old.raw_user_meta_data) is distinct from (new.email, new.raw_user_meta_data))
  execute function app.list_company('id');

-- The account of a company's owner by its address, for the operator who lets him in again. Never one that has a seat or may
-- take it: a recovery owner would take over the first.
create function public.company_owner_of_address(p_email text) returns uuid
language sql stable security definer set search_path = '' as $$
  select account.id from auth.users as account
  join public.tenant_companies as listed on listed.tenant_id = account.id
  where account.email = lower(trim(p_email)) and not app.is_operators_address(account.email)
    and not exists (select from public.platform_owners where user_id = account.id)
$$;
revoke execute on function public.company_owner_of_address from authenticated;

create index on public.tenant_companies ((zatca_status is not distinct from 'csid_active'), created_at desc, id);

-- A page of the companies that hold a typed text; those that still wait for their electronic invoices come first.
create function public.tenant_companies_page(
  p_q text default null, p_limit integer default 50, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  -- A Saudi mobile is found however its country was written.
  sought constant text := app.search_pattern(regexp_replace(p_q, '^\s*(\+|00)?(966)?0?(?=5\d{3})', ''));
  rows jsonb;
  count bigint;
begin
  perform app.demand_operator();
  if p_sums is not true then
    select coalesce(jsonb_agg(page), '[]') into rows from (
      select id, tenant_id, company_name, full_name, email, phone, zatca_vat_number, zatca_cr_number, zatca_environment,
        zatca_status
      from public.tenant_companies
      where sought is null
        or concat_ws(chr(10), company_name, full_name, email, phone, zatca_vat_number, zatca_cr_number) ~* sought
      order by (zatca_status is not distinct from 'csid_active'), created_at desc, id
      limit p_limit offset p_offset
    ) as page;
  end if;
  if p_sums is not false then
    select count(*) into count from public.tenant_companies
    where sought is null
      or concat_ws(chr(10), company_name, full_name, email, phone, zatca_vat_number, zatca_cr_number) ~* sought;
  end if;
  return jsonb_build_object('rows', rows, 'count', count);
end $$;
