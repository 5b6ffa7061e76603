-- Costs and revenue of a branch are those of its cost centre.

alter table public.branches
  add column cost_center_id text;
