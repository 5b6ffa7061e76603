-- Identity cards of employees. Each bears a secret that is told once, when the card is issued: only its hash is kept, and
-- no client reads that. The next card makes the former ones worthless.
create table public.employee_badges (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  employee_id text not null,
  version integer not null, -- 1, 2, 3 … of the employee
  issued_at timestamptz not null default now(),
  revoked_at timestamptz, -- null while valid
  unique (employee_id, version)
);
select app.tenant_table(
  'employee_badges', writers => '{procedures}', readers => '{view:hr}', person => 'employee_id');

create table app.badge_secrets (
  badge_id text primary key references public.employee_badges (id) on delete cascade,
  hash text not null -- SHA-256
);
alter table app.badge_secrets enable row level security;

create function public.issue_employee_badge(p_employee_id text, p_secret text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  hashed constant text := encode(sha256(convert_to(p_secret, 'UTF8')), 'hex');
  issued text;
begin
  perform app.demand('view:hr');
  if p_secret !~ '^[A-HJ-NP-Z2-9]{24}$' is not false then
    raise exception 'badge_bad_secret';
  end if;
  -- Two who issue at the same moment follow one another.
  perform from app.employees where id = p_employee_id and tenant_id = company for update;
  if not found then
    raise exception 'badge_no_employee';
  end if;
  -- Sent again after a lost answer.
  if exists (
    select from public.employee_badges as badge join app.badge_secrets on badge_id = badge.id
    where employee_id = p_employee_id and revoked_at is null and hash = hashed)
  then
    return;
  end if;

  update public.employee_badges set revoked_at = now() where employee_id = p_employee_id and revoked_at is null;
  insert into public.employee_badges (tenant_id, employee_id, version)
  select company, p_employee_id, coalesce(max(version), 0) + 1
  from public.employee_badges where employee_id = p_employee_id
  returning id into issued;
  insert into app.badge_secrets values (issued, hashed);
end $$;
