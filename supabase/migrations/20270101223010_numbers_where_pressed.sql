-- The number of somebody who left is looked up only for terminals on which it was pressed. With an entry for each terminal, thousands
-- of leavers and hundreds of terminals took the whole server's memory.
create or replace function app.punchers(p_tenant uuid) returns jsonb
language plpgsql stable set search_path = '' as $$
#variable_conflict use_column
begin
  return (
    with leavers as materialized (
      select distinct on (employee_id) employee_id, last_day
      from jsonb_to_recordset(app.optional_rows(
        'employee_offboardings', p_tenant, 'status <> ''cancelled'' and last_day > app.today() - 92'))
        as leaving (employee_id text, last_day date, created_at timestamptz)
      order by employee_id, created_at desc
    ),
    people as materialized (
      select id, employee_code, code, created_at, hire_date, case when active is false then last_day + 1 end as until
      from app.employees left join leavers on employee_id = id
      where tenant_id = p_tenant and (active is not false or last_day is not null)
    ),
    codes as materialized (
      select people.*, number, rank
      from people cross join lateral (values (employee_code, 1), (code, 2)) as borne (number, rank) where number <> ''
    ),
    former as (
      select number, id, until, lag(until) over (partition by number order by until) + 1 as since
      from (
        select distinct on (number, until) number, id, least(until, successor - 1) as until
        from codes left join (
          select number, min(coalesce(hire_date, '-infinity')) as successor from codes where until is null group by 1
        ) as present using (number)
        where until is not null and (successor < until) is not true
        order by number, until, rank, created_at, id
      ) as bearers
    ),
    turns as (
      select *, lead(since) over (partition by device_id, number order by since nulls first) as next
      from (
        select device_id, device_user_id as number, from_date as since, until, people.id
        from public.att_device_users as link left join people on people.id = link.employee_id
        where tenant_id = p_tenant
        union all
        select device.id, number, since, until, former.id
        from former cross join public.att_devices as device
        where tenant_id = p_tenant and number = (
          -- The next number there: sought in the index at once, also where few numbers make all presses.
          select device_user_id from public.att_punches
          where tenant_id = p_tenant and device_id = device.id and device_user_id >= number
          order by device_user_id limit 1)
        and not exists (
          select from public.att_device_users as link
          where tenant_id = p_tenant and device_id = device.id and device_user_id = number
            and (from_date > coalesce(since, '-infinity')) is not true)
      ) as held
    )
    select coalesce(jsonb_object_agg(number, holder), '{}') from (
      (select distinct on (number) '/' || number as number, to_jsonb(id) as holder
       from codes where until is null
       order by number, rank, created_at, id)
      union all
      select device_id || '/' || number,
        case when max(since) = '' then to_jsonb(min(id)) else jsonb_object_agg(since, id) end
      from (
        select device_id, number, coalesce(since::text, '') as since, case when (until < since) is not true then id end as id
        from turns
        union all
        select device_id, number, (until + 1)::text, null from turns
        where until is not null and (until >= since) is not false and (next > until + 1) is not false
      ) as days
      group by device_id, number
    ) as known);
end $$;
