-- Whoever runs a branch sees the result that its owner does: what was typed into the journal for it, and what its assets lost when they
-- left, was missing there.

-- What entries that somebody typed brought each cost centre and cost it, less those that were taken back, and what its fixed
-- assets lost when they left the company; below zero they were sold for more than they were worth. What else documents post
-- counts with these. What such an entry takes from no centre, to share a salary, is taken off there; purchases count for none.
-- Whoever sees centres by their branches alone learns of his own.
create or replace function app.centre_entries(p_from date, p_to date)
returns table (cost_center_id text, revenue numeric, cost numeric)
language plpgsql stable security definer set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  sees_all constant boolean := app.may('view:cost_centers', 'view:projects', 'view:journal', 'view:reports');
  own text[]; -- and what belongs to none, for whoever sees all branches
begin
  if not sees_all and not app.may('view:branches') then
    return;
  end if;
  own := array(
    select nullif(branch.cost_center_id, '') from public.branches as branch where tenant_id = company and app.in_branch_scope(id)
    union select '' where app.branch_scope() is null);
  return query
  select * from (
    select line.cost_center_id, coalesce(sum(credit - debit) filter (where kind = 'revenue'), 0),
      coalesce(sum(debit - credit) filter (where kind = 'expense'), 0)
    from public.journal_entries as entry
    join public.journal_lines as line on line.tenant_id = entry.tenant_id and entry_id = entry.id
    cross join lateral app.account_kind(account) as kind
    where entry.tenant_id = company and entry.entry_date between p_from and p_to
      and entry.source in ('manual', 'reversal')
      and (line.cost_center_id is not null or account <> '5200' and exists (
        select from public.journal_lines as named
        where named.tenant_id = entry.tenant_id and named.entry_id = entry.id and named.cost_center_id is not null))
      and (reversal_of is null or exists (
        select from public.journal_entries as typed
        where typed.tenant_id = entry.tenant_id and typed.id = entry.reversal_of and typed.source = 'manual'))
    group by 1
    union all
    select asset.cost_center_id, 0, sum(side * (round(asset.cost, 2) - depreciated - price))
    from public.fixed_assets as asset cross join lateral app.disposals(asset)
    where tenant_id = company and day between p_from and p_to
    group by 1
  ) as booked (centre, brought, spent)
  where sees_all or coalesce(centre, '') = any (own);
end $$;
