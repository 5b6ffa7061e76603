-- Numbers that are pasted bring marks along which nobody sees, and which keep them in order inside Arabic text. A bank or a
-- tax authority takes such a number for another one, so it is stored without them, wherever it comes from.

create function app.keep_tidy_numbers() returns trigger
language plpgsql set search_path = '' as $$
begin
  return jsonb_populate_record(new, (
    select jsonb_object_agg(name, app.tidy_name(to_jsonb(new) ->> name)) from unnest(tg_argv) as name));
end $$;

do $$
declare
  kept record;
  written text;
begin
  perform set_config('app.samples', 'on', true); -- the log would tell of accounts that nobody changed
  for kept in
    values
      ('public.settings', '{tax_number,cr_number,phone}'::text[]),
      ('public.branches', '{vat_number,cr_number,phone}'),
      ('public.bank_accounts', '{iban,swift_code}'),
      ('public.customers', '{tax_number,cr_number,phone}'),
      ('public.suppliers', '{tax_number,cr_number,phone}'),
      ('app.employees', '{national_id,iqama_number,passport_number,iban,phone}'),
      ('public.stk_parties', '{id_no,cr_no,phone}'),
      ('public.stk_bank_accounts', '{iban,account_no}'),
      ('public.re_tenants', '{id_no,phone}')
  loop
    written := format('concat(%s) ~ %L',
      (select string_agg('new.' || name, ', ') from unnest(kept.column2) as name),
      '[\u00ad\u061c\u180e\u200b-\u200f\u202a-\u202e\u2060-\u206f\ufeff]');
    execute format(
      'create trigger tidy_numbers before insert or update of %s on %s for each row when (%s) execute function
        app.keep_tidy_numbers(%s)',
      array_to_string(kept.column2, ', '), kept.column1, written,
      (select string_agg(quote_literal(name), ', ') from unnest(kept.column2) as name));
    execute format('update %s set %s where %s', kept.column1, (
      select string_agg(format('%1$I = %1$I', name), ', ') from unnest(kept.column2) as name), replace(written, 'new.', ''));
  end loop;
  perform set_config('app.samples', '', true);
end $$;
