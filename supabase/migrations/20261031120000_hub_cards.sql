-- What stands on the cards of the hub, in one answer: who can be reached, open positions, announcements in force and the
-- latest occasions. Without pictures and files, and with the rights of whoever asks, because a position has a salary that
-- few may know.
create function public.hub_cards() returns jsonb
language plpgsql stable set search_path = '' set jit = off as $$
declare
  today constant date := app.riyadh_day();
begin
  return jsonb_build_object(
    'directory', (
      with listed as materialized (
        select id, created_at, trim(department) as department from public.employees
        where active is not false and directory_visible is not false and trim(name) <> ''
      )
      select jsonb_build_object(
        'count', (select count(*) from listed),
        'departments', (select coalesce(jsonb_agg(distinct department), '[]') from listed where department <> ''),
        'people', (
          select coalesce(jsonb_agg(person), '[]')
          from (
            select id, name, employee_code, department, section, job_title, extension, phone, email, office, manager_name
            from public.employees
            where id in (select id from listed order by created_at desc, id limit 6)
            order by created_at desc, id
          ) as person))),
    'vacancies', (
      select coalesce(jsonb_agg(vacancy), '[]')
      from (
        select
          id, created_at, status, department, section, job_title, skills, description, target_salary, external_url,
          requested_by_id, jd_pdf_name, location, employment_type, requirements, experience, education, vacancies_count,
          closing_date, source
        from public.hiring_requests
        where status = 'approved' and coalesce(closing_date, today) >= today
        order by created_at desc limit 100
      ) as vacancy),
    'announcements', (
      select coalesce(jsonb_agg(news), '[]')
      from (
        select * from public.announcements
        where active is not false and coalesce(starts_on, today) <= today and coalesce(ends_on, today) >= today
        order by changed_at desc limit 100
      ) as news),
    'milestones', (
      select coalesce(jsonb_agg(milestone), '[]')
      from (
        select * from public.milestones order by coalesce(event_date, created_at) desc limit 40
      ) as milestone));
exception
  when undefined_table or undefined_column then
    return null; -- the hub has no tables
end $$;
