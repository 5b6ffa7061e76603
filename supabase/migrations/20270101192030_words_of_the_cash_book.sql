-- The cash book is sought by the words that its pages show, too: they say "Expense" where it stores another word.
create or replace function public.cash_book_page(
  p_from date default null, p_to date default null,
  -- Part of the description, of the reference, of the account's name or of the amount. More lines are other words for it.
  p_q text default null,
  p_method text default null, -- reads the book of the vaults or of the banks alone
  p_dir text default 'desc', -- by date
  p_limit integer default 50, p_offset integer default 0, p_sums boolean default null
) returns jsonb
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan set jit = off as $$
declare
  sought constant text := (
    select string_agg(app.search_pattern(line), '|') from regexp_split_to_table(p_q, '\n') as line);
  figure constant text := app.search_amount(split_part(p_q, chr(10), 1));
  answer jsonb;
begin
  with book as not materialized (
    select
      *, case when method is distinct from 'credit' then amount else 0 end as moved,
      (p_from is null or date >= p_from) and (p_to is null or date <= p_to)
        and (sought is null or concat(ref, chr(10), description, chr(10), terminal) ~* sought
          or coalesce(strpos(amount::text, figure) > 0, false)) as chosen
    from public.cashbox where p_method is null or method = p_method
  ),
  -- The whole book is read once, for the sums of its days. The rows alone need only what moved before and among them.
  days as materialized (
    select
      date, case when p_sums is false then p_from is null or date >= p_from else chosen end as chosen,
      count(*) as count,
      sum(moved) as amount,
      coalesce(sum(moved) filter (where p_sums is not false and moved > 0), 0) as incoming,
      coalesce(sum(amount) filter (where p_sums is not false and method = 'cash'), 0) as cash,
      coalesce(sum(amount) filter (where p_sums is not false and method = 'bank'), 0) as bank
    from book where p_sums is not false or date < p_from or chosen group by 1, 2
  ),
  summary as materialized (
    select
      coalesce(sum(count) filter (where chosen), 0) as count,
      coalesce(sum(amount) filter (where date < p_from), 0) as opening,
      coalesce(sum(incoming) filter (where chosen), 0) as incoming,
      coalesce(sum(amount - incoming) filter (where chosen), 0) as outgoing,
      coalesce(sum(cash), 0) as cash,
      coalesce(sum(bank), 0) as bank
    from days
  ),
  counted as (
    select
      date, days.count,
      sum(days.count) over later as up_to,
      opening + sum(amount) over later - amount as balance
    from days, summary where chosen
    window later as (order by date)
  ),
  -- The days that the page shows. Only their rows are read again.
  shown as materialized (
    select date, balance, before
    from (
      select counted.*, case p_dir when 'asc' then up_to - counted.count else summary.count - up_to end as before
      from counted, summary
    ) as placed
    where before < p_offset + p_limit and before + count > p_offset
  ),
  page as (
    select
      book.*,
      shown.balance + sum(moved) over (partition by date order by created_at, id rows unbounded preceding) as balance,
      row_number() over (order by date, created_at, id) * case p_dir when 'asc' then 1 else -1 end as place
    from book join shown using (date)
    where chosen and date = any (array(select date from shown))
    order by place
    limit p_limit offset p_offset - (select min(before) from shown)
  )
  select jsonb_build_object(
    'rows', case when p_sums is not true then (
      select coalesce(jsonb_agg(
        to_jsonb(page) - '{tenant_id,chosen,moved,place}'::text[] || jsonb_build_object('goes_back', (
          select app.stands_alone(movement) and not exists (select from public.cashbox where id = movement.id || '/void')
          from public.cashbox as movement where movement.id = page.id))
        order by place), '[]') from page) end,
    'count', case when p_sums is not false then (select count from summary) end,
    'summary', case when p_sums is not false then (select to_jsonb(summary) from summary) end)
  into answer;
  return answer;
end $$;
