-- What every open page asks now and then, and the links that the service makes for meetings.

-- Who wrote to the caller since a moment: alone, or in one of the rooms that the page shows him; and the meetings to which he
-- or such a room is invited and that aren't over yet. At a screen that several people share, the page alone knows their
-- rooms. All open pages ask this several times a minute, each from the moment of its last answer on.
create function public.team_news(p_rooms text[], p_since timestamptz default null) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  me constant text := app.chat_person();
  -- Worked out beforehand, because under a policy an index compares with plain values alone. What was being written at that
  -- moment is stored since.
  since constant timestamptz := greatest(p_since - interval '3 seconds', now() - interval '30 days');
  longest_ago constant timestamptz := now() - interval '8 hours';
begin
  return jsonb_build_object(
    'moment', now(),
    -- Another text whenever a departmental request was filed or decided, or a return at a till: the page then asks for them.
    'requests', (
      select md5(concat(string_agg(id || status, ',' order by created_at, id), app.waiting_returns()))
      from public.hr_requests
      where tenant_id = company
        and status in ('pending_dept', 'pending_dept_head', 'dept_approved', 'pending_finance_clearance')),
    'written', (
      select coalesce(jsonb_object_agg(channel, latest), '{}')
      from (
        select channel, max(created_at) as latest from public.chat_messages
        where tenant_id = company and created_at > since and sender_id <> me
          and (channel like 'dm:%' or channel = any (p_rooms))
        group by channel
      ) as room),
    'meetings', (
      select coalesce(jsonb_agg(to_jsonb(meeting) - 'tenant_id' order by starts_at, id), '[]')
      from public.meetings as meeting
      where tenant_id = company and status = 'scheduled' and starts_at > longest_ago
        and (audience = 'all' or audience = any (p_rooms) or created_by_id = me)
        and starts_at + coalesce(nullif(duration_min, 0), 30) * interval '1 minute' > now()));
end $$;

-- How many links were made for a company's meetings on its latest day with any.
create table app.meeting_links (
  company_id uuid primary key references public.companies (id) on delete cascade,
  day date not null,
  made integer not null
);
alter table app.meeting_links enable row level security;

-- Counts a link that is about to be made. The services behind it are shared by all companies, and limited themselves.
create function public.count_meeting_link() returns void
language plpgsql security definer set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  perform app.demand('approve:hr', 'approve:warehouse', 'approve:finance');
  insert into app.meeting_links as known values (app.tenant_id(), today, 1)
  on conflict (company_id) do update
    set day = today, made = case known.day when today then known.made else 0 end + 1
    where known.day <> today or known.made < 30;
  if not found then
    raise exception 'daily_limit';
  end if;
end $$;

-- Takes a link off the count that wasn't made after all. Only the service's functions know that.
create function public.uncount_meeting_link(p_user uuid) returns void
language sql security definer set search_path = '' as $$
  update app.meeting_links set made = made - 1
  where company_id = coalesce((select company_id from public.staff_logins where user_id = p_user), p_user)
    and day = app.riyadh_day()
$$;
revoke execute on function public.uncount_meeting_link from authenticated;
