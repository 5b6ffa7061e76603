-- Takes in rows of the staff directory that a spreadsheet brought: new entries, which have a name, and changes of those
-- that are there. What is empty stays as it is. Each row is checked as if it were saved alone; one that is refused comes
-- back with the reason and holds back no other. The same rows can come twice.
create function public.import_directory(p_rows jsonb) returns jsonb
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  entry app.employees;
  saved integer := 0;
  failed jsonb[] := '{}';
  signature constant text := coalesce(nullif(app.signer(null), ''), 'المالك');
begin
  -- Two who bring the same people at the same moment add them once.
  perform pg_advisory_xact_lock(hashtextextended('directory ' || company, 0));
  for entry in select * from jsonb_populate_recordset(null::app.employees, p_rows) loop
    begin
      if entry.name is null then
        update app.employees set
          department = coalesce(entry.department, department),
          section = coalesce(entry.section, section),
          job_title = coalesce(entry.job_title, job_title),
          extension = coalesce(entry.extension, extension),
          phone = coalesce(entry.phone, phone),
          email = coalesce(entry.email, email),
          office = coalesce(entry.office, office),
          manager_name = coalesce(entry.manager_name, manager_name),
          directory_visible = coalesce(entry.directory_visible, directory_visible)
        where id = entry.id and tenant_id = company;
        if not found then
          raise exception 'entry_gone';
        end if;
      elsif not exists (select from app.employees where id = entry.id and tenant_id = company) then
        -- Codes tell namesakes apart.
        if exists (
          select from app.employees
          where tenant_id = company and app.name_key(name) = app.name_key(entry.name)
            and '' in (trim(coalesce(employee_code, '')), trim(coalesce(entry.employee_code, ''))))
        then
          raise exception 'there_already';
        end if;
        insert into app.employees (
          id, name, employee_code, department, section, job_title, extension, phone, email, office, manager_name,
          directory_visible, active, has_login, directory_updated_by, directory_updated_at)
        values (
          entry.id, entry.name, entry.employee_code, coalesce(entry.department, ''), entry.section,
          coalesce(entry.job_title, ''), entry.extension, entry.phone, entry.email, entry.office, entry.manager_name,
          coalesce(entry.directory_visible, true), true, false, signature, now());
      end if;
      saved := saved + 1;
    exception when others then
      failed := failed || jsonb_build_object('id', entry.id, 'code', sqlstate, 'message', sqlerrm);
    end;
  end loop;
  return jsonb_build_object('saved', saved, 'failed', to_jsonb(failed));
end $$;
