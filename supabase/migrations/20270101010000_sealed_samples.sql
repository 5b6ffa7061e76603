-- Approvals of the sample company's requests hold. They are sealed, and then their requests get the numbers of their year, or move on
-- with the samples: whoever verified one was warned that it had been changed. So they are sealed anew whenever samples are ready.

create function app.seal_samples() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  decision public.request_approvals;
begin
  perform set_config('app.samples', 'on', true); -- nobody changed them
  for decision in -- each holds on to the one before it
    select * from public.request_approvals where tenant_id = new.id and request_id like 'demo-%' order by stage_index
  loop
    delete from public.request_approvals where id = decision.id and tenant_id = new.id;
    insert into public.request_approvals select decision.*;
  end loop;
  return new;
end $$;
-- While they are still loading: later none is inserted.
create trigger samples_sealed before update of sample_data on public.companies
  for each row when (old.sample_data = 'loading' and new.sample_data = 'loaded') execute function app.seal_samples();

-- Those that are loaded already.
update public.companies set sample_data = 'loading' where sample_data = 'loaded';
update public.companies set sample_data = 'loaded' where sample_data = 'loading';
