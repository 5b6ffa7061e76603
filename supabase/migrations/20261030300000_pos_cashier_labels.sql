-- Which barcode labels were sent to print.
create table public.pos_label_jobs (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  operator text, -- who printed
  warehouse text, -- null: all warehouses
  template text not null check (template in ('small', 'std', 'wide', 'big')),
  total_labels integer not null check (total_labels between 1 and 5000),
  items jsonb not null,
  outcome text not null check (outcome = 'sent_to_print') -- no browser tells more
);
select app.tenant_table('pos_label_jobs', writers => '{view:pos}');
revoke update, delete on public.pos_label_jobs from authenticated;

create function app.sign_label_job() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.operator := nullif(app.signer(new.operator), '');
  return new;
end $$;
create trigger signed before insert on public.pos_label_jobs for each row execute function app.sign_label_job();
