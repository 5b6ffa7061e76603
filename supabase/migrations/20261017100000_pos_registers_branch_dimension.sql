-- What a branch is and how to reach it.

alter table public.branches
  add column branch_type text default 'branch' check (branch_type in (
    'branch', 'store', 'warehouse', 'distribution', 'office', 'other'
  )),
  add column city text,
  add column address text,
  add column phone text,
  add column manager_name text,
  add column cr_number text, -- commercial registration
  add column vat_number text,
  add column opened_date date,
  add column notes text;
select app.cover_columns('branches');

-- Registers -----------------------------------------------------------------------------------------------------------

-- The points of sale of each branch.
create table public.pos_registers (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  code text not null default '', -- given here: "BR01-POS01"
  name text not null check (trim(name) <> ''),
  branch_id text not null,
  warehouse_id text,
  max_discount_pct numeric check (max_discount_pct between 0 and 100), -- null: no cap
  allow_returns boolean not null default true,
  require_card_ref boolean not null default false,
  active boolean not null default true,
  notes text
);
-- A register stays where its sales were made.
select app.tenant_table('pos_registers',
  writers => '{admin}',
  edits => '{name,warehouse_id,max_discount_pct,allow_returns,require_card_ref,active,notes}');
grant insert on public.pos_registers to authenticated;
create unique index on public.pos_registers (tenant_id, code);

-- Who else adds one to the branch at this moment waits, and gets the next.
create function app.give_register_code() returns trigger
language plpgsql set search_path = '' as $$
declare
  branch_code text;
  next text;
begin
  select code || '-POS' into branch_code
  from public.branches where id = new.branch_id and tenant_id = new.tenant_id for no key update;
  next := (
    select coalesce(max(substr(code, length(branch_code) + 1)::integer), 0) + 1
    from public.pos_registers
    where tenant_id = new.tenant_id and starts_with(code, branch_code)
      and substr(code, length(branch_code) + 1) ~ '^[0-9]{1,6}$');
  new.code := branch_code || lpad(next, greatest(2, length(next)), '0');
  return new;
end $$;
create trigger register_code before insert on public.pos_registers
  for each row execute function app.give_register_code();

-- Which employee may sell on which register, and how far he may go.
create table public.pos_register_access (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  register_id text not null,
  employee_id text not null,
  employee_name text not null, -- as he was called then
  role text not null default 'cashier' check (role in ('cashier', 'supervisor')),
  discount_limit_pct numeric check (discount_limit_pct >= 0), -- null: the register's cap alone
  can_return boolean not null default true,
  can_close boolean not null default true,
  active boolean not null default true
);
select app.tenant_table('pos_register_access',
  writers => '{admin}', readers => '{view:pos,view:invoices,approve:finance}', person => 'employee_id',
  edits => '{employee_name,role,discount_limit_pct,can_return,can_close,active}');
grant insert, delete on public.pos_register_access to authenticated;
create unique index pos_register_access_granted on public.pos_register_access (tenant_id, register_id, employee_id);

-- Goods that customers brought back, in the shift that paid for them.
create table public.pos_returns (
  id text primary key default gen_random_uuid()::text, -- that of the credit note
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  shift_id text not null,
  register_id text,
  branch_id text,
  business_date date not null,
  note_number text,
  invoice_number text,
  amount numeric not null,
  vat_total numeric,
  cash_refund numeric not null default 0,
  card_refund numeric not null default 0,
  drawer_lacked numeric not null default 0, -- of the cash, which somebody has to put in
  cashier_name text not null
);
select app.tenant_table('pos_returns', writers => '{procedures}');
create index on public.pos_returns (tenant_id, shift_id);
create index on public.pos_returns (tenant_id, business_date);

-- Slips of the bank for the cash of registers. Once one is verified, its cash has left for the bank.
create table public.pos_deposits (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  register_id text not null,
  branch_id text,
  for_date date not null, -- the day of the sales
  amount numeric not null check (amount > 0),
  bank_name text,
  reference text, -- the slip's number
  deposited_on date not null,
  notes text,
  status text not null default 'recorded' check (status in ('recorded', 'verified', 'rejected')),
  created_by text,
  verified_by text, -- who decided, also of a rejection
  verified_at timestamptz
);
select app.tenant_table('pos_deposits', writers => '{view:pos}');
select app.own_ids('pos_deposits'); -- the money of a slip bears its id
revoke update, delete on public.pos_deposits from authenticated;
select app.decision('pos_deposits', 'status', by => '{procedures}', becomes => '{verified,rejected}');
create index on public.pos_deposits (tenant_id, register_id);
select app.names_bank('pos_deposits', 'bank_name');

-- Devices -------------------------------------------------------------------------------------------------------------

-- Models of devices and payment providers, the same for all companies.
create table public.pos_device_profiles (
  code text primary key,
  kind text not null check (kind in (
    'receipt_printer', 'cash_drawer', 'barcode_scanner', 'card_terminal', 'label_printer'
  )),
  brand text not null,
  model text not null,
  connection text[] not null default '{}',
  verified_level text not null check (verified_level in ('listed', 'catalogue', 'tested')),
  note text
);
create table public.pos_payment_providers (
  code text primary key,
  name_ar text not null,
  name_en text not null,
  kind text not null, -- shown as it is
  verified_level text not null check (verified_level in ('listed', 'catalogue', 'tested')),
  sort integer not null default 0
);
alter table public.pos_device_profiles enable row level security;
alter table public.pos_payment_providers enable row level security;
create policy signed_in on public.pos_device_profiles for select to authenticated using (true);
create policy signed_in on public.pos_payment_providers for select to authenticated using (true);
revoke all on public.pos_device_profiles, public.pos_payment_providers from anon, authenticated;
grant select on public.pos_device_profiles, public.pos_payment_providers to authenticated, service_role;

-- "catalogue": none of them was tried here.
insert into public.pos_device_profiles (code, kind, brand, model, connection, verified_level, note) values
  ('epson-tm-t20iii', 'receipt_printer', 'Epson', 'TM-T20III', '{USB,Ethernet}', 'catalogue', '80 mm'),
  ('epson-tm-t88vi', 'receipt_printer', 'Epson', 'TM-T88VI', '{USB,Ethernet,Serial}', 'catalogue', '80 mm'),
  ('epson-tm-m30ii', 'receipt_printer', 'Epson', 'TM-m30II', '{USB,Ethernet,Bluetooth}', 'catalogue', '80 mm'),
  ('star-tsp143iii', 'receipt_printer', 'Star Micronics', 'TSP143III', '{USB,Ethernet,Wi-Fi,Bluetooth}', 'catalogue', '80 mm'),
  ('bixolon-srp-350iii', 'receipt_printer', 'Bixolon', 'SRP-350III', '{USB,Ethernet,Serial}', 'catalogue', '80 mm'),
  ('xprinter-xp-58', 'receipt_printer', 'Xprinter', 'XP-58', '{USB}', 'catalogue', '58 mm'),
  ('xprinter-xp-n160ii', 'receipt_printer', 'Xprinter', 'XP-N160II', '{USB,Ethernet}', 'catalogue', '80 mm'),
  ('printer-driven-drawer', 'cash_drawer', 'RJ11 / RJ12', '12–24 V', '{"Receipt printer"}', 'catalogue', null),
  ('apg-vasario', 'cash_drawer', 'APG', 'Vasario', '{"Receipt printer"}', 'catalogue', null),
  ('star-cd3', 'cash_drawer', 'Star Micronics', 'CD3', '{"Receipt printer"}', 'catalogue', null),
  ('datalogic-qd2430', 'barcode_scanner', 'Datalogic', 'QuickScan QD2430', '{USB}', 'catalogue', '1D, 2D'),
  ('honeywell-1450g', 'barcode_scanner', 'Honeywell', 'Voyager 1450g', '{USB}', 'catalogue', '1D, 2D'),
  ('zebra-ds2208', 'barcode_scanner', 'Zebra', 'DS2208', '{USB}', 'catalogue', '1D, 2D'),
  ('zebra-ds2278', 'barcode_scanner', 'Zebra', 'DS2278', '{USB,Bluetooth}', 'catalogue', '1D, 2D'),
  ('ingenico-move-5000', 'card_terminal', 'Ingenico', 'Move/5000', '{Wi-Fi,4G}', 'catalogue', null),
  ('pax-a920', 'card_terminal', 'PAX', 'A920', '{Wi-Fi,4G}', 'catalogue', null),
  ('sunmi-p2', 'card_terminal', 'Sunmi', 'P2', '{Wi-Fi,4G}', 'catalogue', null),
  ('verifone-v200c', 'card_terminal', 'Verifone', 'V200c', '{Ethernet}', 'catalogue', null),
  ('brother-ql-820nwb', 'label_printer', 'Brother', 'QL-820NWB', '{USB,Ethernet,Wi-Fi,Bluetooth}', 'catalogue', null),
  ('tsc-te200', 'label_printer', 'TSC', 'TE200', '{USB}', 'catalogue', null),
  ('xprinter-xp-420b', 'label_printer', 'Xprinter', 'XP-420B', '{USB}', 'catalogue', null),
  ('zebra-zd220', 'label_printer', 'Zebra', 'ZD220', '{USB}', 'catalogue', null),
  ('zebra-zd421', 'label_printer', 'Zebra', 'ZD421', '{USB,Ethernet,Bluetooth}', 'catalogue', null);
insert into public.pos_payment_providers (code, name_ar, name_en, kind, verified_level, sort) values
  ('bank', 'جهاز من البنك', 'Terminal of a bank', 'Terminal', 'catalogue', 1),
  ('geidea', 'جيديا', 'Geidea', 'Terminal', 'catalogue', 2),
  ('nearpay', 'نير باي', 'NearPay', 'SoftPOS', 'catalogue', 3),
  ('hyperpay', 'هايبر باي', 'HyperPay', 'Gateway', 'catalogue', 4),
  ('moyasar', 'ميسر', 'Moyasar', 'Gateway', 'catalogue', 5),
  ('paytabs', 'بيتابس', 'PayTabs', 'Gateway', 'catalogue', 6),
  ('tap', 'تاب', 'Tap', 'Gateway', 'catalogue', 7);

-- What is attached to a register.
create table public.pos_register_devices (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  register_id text not null,
  kind text not null check (kind in (
    'receipt_printer', 'cash_drawer', 'barcode_scanner', 'card_terminal', 'label_printer', 'payment_provider'
  )),
  profile_code text references public.pos_device_profiles (code),
  provider_code text references public.pos_payment_providers (code),
  terminal_id text, -- the terminal's or the merchant's number
  check (num_nonnulls(profile_code, provider_code) = 1 and (kind = 'payment_provider') = (provider_code is not null))
);
select app.tenant_table('pos_register_devices', writers => '{admin}');
create index on public.pos_register_devices (tenant_id, register_id);
