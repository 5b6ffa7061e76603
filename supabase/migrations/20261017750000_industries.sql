-- What the workspaces of industries have in common: who edits there.

-- The approvals that let somebody edit in such a workspace; the pages know the same (src/industries/frame/sectors.ts).
create function app.sector_editors(p_view text) returns text[]
language plpgsql immutable set search_path = '' as $$
begin
  return case p_view
    when 'manufacturing' then '{approve:warehouse}'::text[]
    when 'contracting' then '{approve:finance}'::text[]
    when 'realestate' then '{approve:finance}'::text[]
    else '{approve:hr,approve:warehouse,approve:finance}'::text[]
  end;
end $$;

-- Begins each procedure that writes there. Nobody edits where he can't look.
create function app.demand_editor(p_view text) returns void
language plpgsql stable set search_path = '' as $$
begin
  perform app.demand('view:' || p_view);
  perform app.demand(variadic app.sector_editors(p_view));
end $$;

-- Makes a table that the editors of such a workspace write by themselves; readers as for app.tenant_table. What only
-- procedures write is a table like any other.
create function app.sector_table(p_table text, p_view text, readers text[] default '{}') returns void
language plpgsql set search_path = '' as $$
begin
  perform app.tenant_table(p_table, writers => app.sector_editors(p_view), readers => readers);
  execute format(
    'create trigger editors before insert or update or delete on public.%I for each statement
       when (current_user = ''authenticated'') execute function app.check_writer(%L)',
    p_table, array['view:' || p_view]);
end $$;
