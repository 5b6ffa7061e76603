-- What partners can draw of last year's profit, and what the books learn later of a period whose profit was shared out.

-- What a withdrawal on a day is measured by: what somebody drew in that year, what he earned in it or had left of the shares of
-- earlier ones, how much of that he may draw by the company's rules, and what is owed to him. Profit that no period shared out
-- yet counts by his percentage, as far as it was earned between his joining and his leaving.
create or replace function public.stk_withdrawal_basis(p_party text, p_date date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
  first_day constant date := date_trunc('year', p_date);
  last_day constant date := first_day + interval '1 year' - interval '1 day';
  percentage constant numeric := app.profit_share(company, p_party, p_date);
  tolerance constant numeric := (select alert_tolerance_pct from public.stk_settings where tenant_id = company);
  joined date;
  left_on date;
  unshared numeric := 0;
  kept numeric;
begin
  perform app.demand('view:stakeholders');
  select greatest(first_day, joined_on), least(p_date, exit_on) into joined, left_on
  from public.stk_parties where id = p_party and tenant_id = company;
  if percentage > 0 and joined <= left_on then
    unshared := greatest(0, app.booked_profit(company, joined, left_on) - (
      select coalesce(sum(case
        when date_from >= joined and date_to <= left_on then profit + adjustment
        else app.booked_profit(company, greatest(date_from, joined), least(date_to, left_on)) end), 0)
      from public.stk_periods
      where tenant_id = company and status = 'closed' and date_from <= left_on and date_to >= joined
    ) + (
      -- Costs that came after an earlier period was shared out are taken off a later one: that leaves nothing to draw.
      select least(0, coalesce(sum(
        case source when 'books' then app.booked_profit(company, date_from, date_to) - profit else 0 end
        - least(adjustment, 0)), 0))
      from public.stk_periods
      where tenant_id = company and status = 'closed' and date_from < joined));
  end if;
  -- What he drew ahead of a share is taken from that, and from no other year's. What he drew of these since isn't left, either.
  with years as (
    select extract(year from entry_date) as year, sum(case direction when 'credit' then amount else -amount end) as rest
    from public.stk_ledger as movement
    where tenant_id = company and party_id = p_party and not app.is_undone(movement)
      and (kind = 'profit_share' and status = 'posted' or kind = 'withdrawal' and status <> 'rejected')
    group by 1
  )
  select greatest(0, (
      select max(rest)
      from (select sum(rest) over (order by year desc) as rest from years where year < extract(year from p_date)) as since))
    + least(0, (select sum(rest) from years where year > extract(year from p_date)))
  into kept;
  return (
    select jsonb_build_object(
      'drawn', drawn, 'earned', earned, 'allowed', round(earned * (1 + coalesce(tolerance, 0) / 100), 2),
      'balance', balance)
    from (
      select greatest(0, sum(-signed) filter (where this_year and kind = 'withdrawal')) as drawn,
        coalesce(sum(signed) filter (where this_year and kind = 'profit_share' and status = 'posted'), 0)
          + round(unshared * coalesce(percentage, 0) / 100, 2) + kept as earned,
        coalesce(sum(signed), 0) as balance
      from public.stk_ledger as movement
      cross join lateral (
        select entry_date between first_day and last_day and not app.is_undone(movement) as this_year,
          case direction when 'credit' then amount else -amount end as signed
      ) as sides
      where tenant_id = company and party_id = p_party and status <> 'rejected'
    ) as account);
end $$;

-- The closed periods of which the books say another profit by now than was shared out, with that profit.
create function public.stk_changed_periods() returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:stakeholders');
  return (
    select coalesce(jsonb_agg(jsonb_build_object('id', id, 'profit', booked) order by date_from), '[]')
    from public.stk_periods
    cross join lateral (select round(app.booked_profit(company, date_from, date_to), 2) as booked) as books
    where tenant_id = company and status = 'closed' and source = 'books'
      and booked <> round(revenue, 2) - round(expenses, 2));
end $$;
