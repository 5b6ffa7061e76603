-- The staff directory, and pictures and files of the hub.

alter table app.employees
  add column section text, -- sub-department
  add column extension text, -- telephone extension
  add column email text, -- contact e-mail
  add column office text,
  add column manager_name text, -- free text
  add column directory_visible boolean default true,
  add column directory_updated_by text,
  add column directory_updated_at timestamptz;
select app.cover_columns('employees');

-- Signed here, and not by the page: two who change different things about somebody would each meet the other's signature.
create function app.sign_contact() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.directory_updated_by := coalesce(nullif(app.signer(null), ''), 'المالك');
  new.directory_updated_at := now();
  return new;
end $$;
create trigger signature before update on app.employees
  for each row when (
    current_user = 'authenticated'
    and (new.department, new.section, new.job_title, new.extension, new.phone, new.email, new.office, new.manager_name,
        new.directory_visible)
      is distinct from
      (old.department, old.section, old.job_title, old.extension, old.phone, old.email, old.office, old.manager_name,
        old.directory_visible))
  execute function app.sign_contact();

alter table if exists public.announcements
  add column attachments jsonb check (
    jsonb_typeof(attachments) = 'array' and not jsonb_path_exists(attachments, '$[*] ? (!(@.path.type() == "string"))'));
select app.keep_files('announcements', '{attachments}', areas => '{announcements,decisions}');

alter table if exists app.hiring_requests
  add column section text,
  add column location text,
  add column employment_type text check (employment_type in (
    'full_time', 'part_time', 'contract', 'temporary', 'internship'
  )),
  add column requirements text,
  add column experience text,
  add column education text,
  add column vacancies_count integer check (vacancies_count between 1 and 999),
  add column closing_date date,
  add column published_at timestamptz,
  add column source text; -- set when HR published it directly
select app.cover_columns('hiring_requests');

alter table if exists public.milestones
  add column image_path text, -- path in bucket shared-services
  add column image_thumb_path text, -- path in bucket shared-services
  add column image_name text,
  add column image_mime text,
  add column template_key text check (template_key in (
    'promotion', 'new_employee', 'achievement', 'certificate', 'marriage', 'newborn', 'work_anniversary', 'general',
    'eid', 'ramadan', 'national_day', 'graduation', 'birthday', 'thanks'
  )),
  -- The texts on a greeting card. Whatever else stood here, the hub couldn't draw it for anybody.
  add column template_data jsonb check (
    jsonb_typeof(template_data) = 'object'
    and not jsonb_path_exists(
      template_data, 'strict $.* ? (@.type() != "string" && @.type() != "null")', silent => true));
select app.keep_files('milestones', '{image_path,image_thumb_path}', areas => '{celebrations}');

-- Some may publish greeting cards, but nothing else.
create function app.check_occasion() returns trigger
language plpgsql set search_path = '' as $$
begin
  perform app.demand('approve:hr', 'grant:shared_services.celebrations.publish');
  return new;
end $$;

-- Nobody applies for a position that was filled, or isn't approved yet.
create function app.check_application() returns trigger
language plpgsql set search_path = '' as $$
declare
  today constant date := app.riyadh_day();
begin
  if not exists (
    select from public.hiring_requests
    where id = new.hiring_id and status = 'approved' and coalesce(closing_date, today) >= today) then
    raise exception 'vacancy_not_open: الوظيفة لم تعد متاحة';
  end if;
  return new;
end $$;

do $$
begin
  if to_regclass('public.job_applications') is not null then
    -- After the rights: whoever may not apply in another's name hears that first.
    create trigger open_vacancy after insert on public.job_applications
      for each row when (current_user = 'authenticated') execute function app.check_application();
  end if;
  if to_regclass('public.milestones') is not null then
    create trigger rights before insert or update on public.milestones
      for each row when (current_user = 'authenticated' and new.template_key is null)
      execute function app.check_occasion();
  end if;
end $$;
