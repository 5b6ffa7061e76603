-- What companies pay for the service. The operator notes transfers and cash; what its payment provider takes in comes by
-- itself. A payment is never changed: a wrong one is deleted and noted anew.
create table public.platform_revenue (
  id text primary key default gen_random_uuid()::text,
  created_at timestamptz not null default now(),
  date date not null,
  tenant_email text, -- who paid
  plan text,
  amount numeric not null check (amount = round(amount, 2)), -- VAT included; below 0 where the provider paid back
  method text, -- bank_transfer, cash, other or the provider's own word
  reference text,
  source text not null default 'manual' check (source in ('manual', 'gateway')),
  invoice_net numeric, -- net of its tax invoice; empty as long as it has none
  credited numeric not null default 0, -- what credit notes took back of that, before it was paid or after
  constraint payment_above_zero check (source = 'gateway' or amount > 0)
);
select app.platform_table('platform_revenue');
revoke insert, update on public.platform_revenue from authenticated;
grant insert (id, date, tenant_email, plan, amount, method, reference) on public.platform_revenue to authenticated;
create index on public.platform_revenue (date desc, created_at desc, id);
create index on public.platform_revenue (id) include (amount, credited); -- read whole by platform_accounting_check
create index payments_to_invoice on public.platform_revenue (date, created_at, id) where invoice_net is null and amount > 0;

-- Money that moved on a day to come is a slip of the pen: an invoice would bear that day, and an expense be missing in its VAT
-- return. A trigger names the column of the day where it isn't `date`.
create function app.check_paid_day() returns trigger
language plpgsql set search_path = '' as $$
declare
  day constant date := to_jsonb(new) ->> coalesce(tg_argv[0], 'date');
begin
  if day > app.riyadh_day(now() + interval '5 minutes') then
    raise exception 'paid_ahead: %', day;
  end if;
  return new;
end $$;
create trigger paid_by_now before insert on public.platform_revenue for each row execute function app.check_paid_day();

-- One customer has one address, however it is typed.
create function app.one_address() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.tenant_email := nullif(lower(trim(new.tenant_email)), '');
  return new;
end $$;
create trigger one_address before insert on public.platform_revenue for each row execute function app.one_address();

create function app.keep_provider_payment() returns trigger
language plpgsql set search_path = '' as $$
begin
  if old.source = 'gateway' then
    raise exception 'provider_payment_stays';
  end if;
  return old;
end $$;
create trigger provider_stays before delete on public.platform_revenue
  for each row execute function app.keep_provider_payment();
