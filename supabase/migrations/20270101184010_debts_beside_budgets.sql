-- What was spent in a year, by category and cost centre, and the categories of all years, the latest first. "debts" is what of it
-- paid suppliers, VAT or loans: that was owed before, and no budget has to cover it.
create or replace function public.spending_of_year(p_year integer) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'spending', (
      select coalesce(jsonb_agg(spent), '[]')
      from (
        select category, cost_center_id, sum(amount + coalesce(settled, 0)) as amount,
          coalesce(sum(settled) filter (where settles in ('payable', 'vat', 'loan')), 0) as debts
        from public.expenses
        where date between make_date(p_year, 1, 1) and make_date(p_year, 12, 31)
        group by category, cost_center_id having sum(amount + coalesce(settled, 0)) <> 0
      ) as spent),
    'categories', (
      select coalesce(jsonb_agg(category order by latest desc), '[]')
      from (
        select category, max(created_at) as latest from public.expenses where trim(category) <> '' group by category
      ) as used))
$$;
