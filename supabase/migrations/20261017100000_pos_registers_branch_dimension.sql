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
