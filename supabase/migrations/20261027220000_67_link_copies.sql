-- What crosses over by a link: copies that the subsidiary's server sends by itself, or packages that it signs and somebody
-- carries. Names and kinds of partners, their shares, posted movements and closed periods; nothing else ever.

create table public.stk_mirror (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(), -- the holding
  created_at timestamptz not null default now(),
  link_id text not null,
  kind text not null check (kind in ('party', 'share', 'ledger', 'period')),
  src_id text not null, -- in the subsidiary's books
  payload jsonb not null,
  pushed_at timestamptz not null default now(),
  source text not null check (source in ('auto', 'manual')),
  superseded boolean not null default false -- a newer copy came, or the record is gone
);
select app.tenant_table('stk_mirror', writers => '{procedures}', readers => '{view:stakeholders}');
create unique index on public.stk_mirror (tenant_id, link_id, kind, src_id) where not superseded;

-- What the holding calls the partners itself: one name for one person in several companies.
create table public.stk_mirror_people (
  id text primary key default gen_random_uuid()::text,
  tenant_id uuid not null default app.tenant_id(),
  created_at timestamptz not null default now(),
  link_id text not null,
  src_party_id text not null,
  person_name text not null check (length(trim(person_name)) >= 2),
  unique (tenant_id, link_id, src_party_id)
);
select app.tenant_table('stk_mirror_people', writers => '{approve:finance}', readers => '{view:stakeholders}');

-- What a link copies: all of it, or one record. For the holding alone it is what concerns the partner with its register;
-- where there is none, the periods.
create function app.linked_records(link public.stk_links, p_kind text default null, p_id text default null)
returns table (kind text, src_id text, payload jsonb)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
begin
  return query
  with partners as (
    select id, name, kind from public.stk_parties
    where tenant_id = link.sub_tenant and (link.scope = 'full' or cr_no = link.holding_cr)
  )
  select 'party', id, jsonb_build_object('name', name, 'kind', kind)
  from partners where p_kind is null or p_kind = 'party' and id = p_id
  union all
  select 'share', id, jsonb_build_object(
    'party_id', party_id, 'effective_from', effective_from, 'ownership_pct', ownership_pct, 'profit_pct', profit_pct)
  from public.stk_shares
  where tenant_id = link.sub_tenant and party_id in (select id from partners)
    and (p_kind is null or p_kind = 'share' and id = p_id)
  union all
  select 'ledger', id, jsonb_build_object(
    'party_id', party_id, 'entry_date', entry_date, 'kind', kind, 'direction', direction, 'amount', amount)
  from public.stk_ledger
  where tenant_id = link.sub_tenant and status = 'posted' and party_id in (select id from partners)
    and (p_kind is null or p_kind = 'ledger' and id = p_id)
  union all
  select 'period', id, jsonb_build_object(
    'date_to', date_to, 'revenue', revenue, 'expenses', expenses, 'profit', profit)
  from public.stk_periods
  where tenant_id = link.sub_tenant and status = 'closed' and (p_kind is null or p_kind = 'period' and id = p_id);
end $$;

-- Puts records in the place of what the holding has of them; without a kind, of all that came by the link. Copies that are
-- the same stay, and are as fresh as the others.
create function app.take_copies(
  link public.stk_links, p_records jsonb, p_source text, p_kind text default null, p_id text default null
) returns void
language plpgsql set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  with sent as materialized (
    select * from jsonb_to_recordset(p_records) as record (kind text, src_id text, payload jsonb)
  )
  update public.stk_mirror as copy
  set superseded = same.src_id is null, pushed_at = case when same.src_id is null then copy.pushed_at else now() end,
    source = case when same.src_id is null then copy.source else p_source end
  from public.stk_mirror as held
  left join sent as same on same.kind = held.kind and same.src_id = held.src_id and same.payload = held.payload
  where copy.id = held.id and held.tenant_id = link.holding_tenant and held.link_id = link.id and not held.superseded
    and (p_kind is null or held.kind = p_kind and held.src_id = p_id);

  insert into public.stk_mirror (tenant_id, link_id, kind, src_id, payload, source)
  select link.holding_tenant, link.id, kind, src_id, payload, p_source
  from jsonb_to_recordset(p_records) as record (kind text, src_id text, payload jsonb)
  on conflict (tenant_id, link_id, kind, src_id) where not superseded do nothing; -- those that stayed
end $$;

create function app.records_json(link public.stk_links, p_kind text default null, p_id text default null) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(record), '[]') from app.linked_records(link, p_kind, p_id) as record
$$;

-- Automatic links copy each change in the transaction that makes it.
create function app.send_copy() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := tg_argv[0];
  before constant jsonb := to_jsonb(old);
  after constant jsonb := to_jsonb(new);
  company constant uuid := coalesce(after, before) ->> 'tenant_id';
  record_id constant text := coalesce(after, before) ->> 'id';
  link public.stk_links;
begin
  perform pg_advisory_xact_lock_shared('public.stk_links'::regclass::integer, hashtext(company::text));
  for link in select * from public.stk_links where sub_tenant = company and status = 'active' and mode = 'auto' loop
    if kind = 'party' and before ->> 'cr_no' is distinct from after ->> 'cr_no' then
      -- Another partner can be the holding now.
      perform app.take_copies(link, app.records_json(link), 'auto');
    else
      perform app.take_copies(link, app.records_json(link, kind, record_id), 'auto', kind, record_id);
    end if;
  end loop;
  return null;
end $$;
create trigger send_copy after insert or update or delete on public.stk_parties
  for each row execute function app.send_copy('party');
create trigger send_copy after insert or update or delete on public.stk_shares
  for each row execute function app.send_copy('share');
create trigger send_copy after insert or update or delete on public.stk_ledger
  for each row execute function app.send_copy('ledger');
create trigger send_copy after insert or update or delete on public.stk_periods
  for each row execute function app.send_copy('period');

-- When it begins, and with what changed while it was suspended.
create function app.send_copies() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.take_copies(new, app.records_json(new), 'auto');
  return null;
end $$;
create trigger send_copies after update of status on public.stk_links
  for each row when (new.status = 'active' and old.status <> 'active' and new.mode = 'auto')
  execute function app.send_copies();

-- Packages -------------------------------------------------------------------------------------------------------------

-- What packages are signed with. Nobody but the two procedures below reads it.
create table app.package_key (
  single boolean primary key default true check (single),
  key bytea not null default extensions.gen_random_bytes(32)
);
alter table app.package_key enable row level security;
revoke all on app.package_key from anon, authenticated;
insert into app.package_key default values;

create function app.package_signature(p_package jsonb) returns text
language sql stable set search_path = '' as $$
  select encode(extensions.hmac(
    convert_to((p_package - 'signature')::text, 'UTF8'), key, 'sha256'), 'hex') from app.package_key
$$;

-- A subsidiary takes out what its link copies, for the holding to take in.
create function public.stk_link_export(p_link text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  link public.stk_links := app.take_link(p_link, 'export');
  package jsonb;
begin
  if link.mode <> 'manual' then
    perform app.refuse_link('الربط تلقائي ولا يحتاج حزمة', 'The link is automatic and needs no package');
  end if;
  link.package_seq := link.package_seq + 1;
  package := jsonb_build_object(
    'link_id', link.id, 'seq', link.package_seq, 'payload_text', app.records_json(link)::text);
  perform app.put_link(link, 'export', jsonb_build_object('seq', link.package_seq));
  return package || jsonb_build_object('signature', app.package_signature(package));
end $$;

create function public.stk_link_import(p_package jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  link public.stk_links := app.take_link(p_package ->> 'link_id', 'import');
begin
  if link.mode <> 'manual' then
    perform app.refuse_link('الربط تلقائي ولا يحتاج حزمة', 'The link is automatic and needs no package');
  elsif app.package_signature(p_package) is distinct from p_package ->> 'signature' then
    perform app.refuse_link('الحزمة ليست كما أصدرتها الشركة التابعة', 'The package is not as the subsidiary issued it');
  elsif (p_package ->> 'seq')::integer <= link.last_import_seq then
    perform app.refuse_link('استُوردت هذه الحزمة أو أحدث منها', 'This package or a newer one was imported already');
  end if;
  link.last_import_seq := p_package ->> 'seq';
  perform app.take_copies(link, (p_package ->> 'payload_text')::jsonb, 'manual');
  perform app.put_link(link, 'import', jsonb_build_object('seq', link.last_import_seq));
end $$;

-- The group ------------------------------------------------------------------------------------------------------------

-- What the companies of a group come to: the closed periods of each, its partners, and what each of them put in, took out
-- and earned. A link that was revoked counts until another one took its place.
create function public.stk_group(p_from date default null, p_to date default null) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
declare
  company constant uuid := app.tenant_id();
begin
  perform app.demand('view:stakeholders');
  return (
    with copies as materialized (
      select link_id, copy.kind, src_id, payload, pushed_at, source,
        (payload ->> case copy.kind when 'period' then 'date_to' else 'entry_date' end)::date as day
      from public.stk_mirror as copy where tenant_id = company and not superseded
    ),
    counted as (
      select * from copies where copies.kind in ('party', 'share')
        or day >= coalesce(p_from, '-infinity') and day <= coalesce(p_to, 'infinity')
    )
    select jsonb_build_object(
      'pushes', (
        select coalesce(jsonb_agg(push), '[]') from (
          select link_id, max(pushed_at) as last_push, bool_or(source = 'manual') as manual
          from copies group by link_id) as push),
      'periods', (
        select coalesce(jsonb_agg(period), '[]') from (
          select link_id, sum((payload ->> 'revenue')::numeric) as revenue,
            sum((payload ->> 'expenses')::numeric) as expenses, sum((payload ->> 'profit')::numeric) as profit,
            sum(least((payload ->> 'profit')::numeric, 0)) as loss
          from counted where counted.kind = 'period' group by link_id) as period),
      'parties', (
        select coalesce(jsonb_agg(party), '[]') from (
          select link_id, src_id, payload ->> 'name' as name from counted where counted.kind = 'party') as party),
      'shares', (
        select coalesce(jsonb_agg(payload || jsonb_build_object('link_id', link_id)), '[]')
        from counted where counted.kind = 'share'),
      'accounts', (
        select coalesce(jsonb_agg(account), '[]') from (
          select link_id, payload ->> 'party_id' as party_id, payload ->> 'kind' as kind,
            sum(case payload ->> 'direction' when 'credit' then 1 else -1 end * (payload ->> 'amount')::numeric) as amount
          from counted where counted.kind = 'ledger' group by 1, 2, 3) as account)));
end $$;

-- The copied movements of one partner, the oldest first.
create function public.stk_group_lines(p_link text, p_party text, p_from date default null, p_to date default null)
returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off as $$
begin
  perform app.demand('view:stakeholders');
  return (
    select coalesce(jsonb_agg(payload order by payload ->> 'entry_date', src_id), '[]')
    from public.stk_mirror
    where tenant_id = app.tenant_id() and link_id = p_link and kind = 'ledger' and not superseded
      and payload ->> 'party_id' = p_party
      and (payload ->> 'entry_date')::date
        between coalesce(p_from, '-infinity') and coalesce(p_to, 'infinity'));
end $$;
