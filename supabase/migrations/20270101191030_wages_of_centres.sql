-- Wages stay where they were earned. Whoever got his first cost centre took all that he had been paid before along, and a project had
-- cost months of pay on its first day; the journal never had it so.

-- What each cost centre paid its people between two days, for those who see what centres come to. Pay counts in the middle
-- of its month, for the centre that its run names. Nobody learns here what one person earns.
create or replace function app.centre_wages(p_from date, p_to date) returns table (cost_center_id text, wages numeric)
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.may('view:hr', 'view:cost_centers', 'view:projects') then
    return query
    select nullif(pay ->> 'cost_center_id', ''), sum(app.wages(pay))
    from public.payroll as run
    cross join jsonb_array_elements(run.details) as pay
    where run.tenant_id = app.tenant_id() and (run.month || '-15')::date between p_from and p_to
    group by 1;
  end if;
end $$;
