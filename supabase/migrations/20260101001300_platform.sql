-- What the operators of the service tell all companies, and what breaks in their pages.

create table public.platform_settings (
  id text primary key check (id = 'main'),
  vat_percent numeric check (vat_percent between 0 and 100), -- empty reads as 15
  updated_at timestamptz not null default now()
);
select app.platform_table('platform_settings');
create policy everyone_reads on public.platform_settings for select to authenticated using (true);
