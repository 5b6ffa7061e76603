-- The company's own money on its way from a till or the cash box to the bank, and back, is neither income nor capital: it
-- leaves one place as it comes into the other.

-- Books a row together with its other half, which names the place where the money was, or went. Both belong to the
-- document of the first, if there is one.
create function app.book_own_money(
  movement public.cashbox, p_other_method text, p_other_terminal text
) returns public.cashbox
language plpgsql set search_path = '' as $$
declare
  stored public.cashbox;
begin
  insert into public.cashbox values (movement.*) returning * into stored;
  insert into public.cashbox (id, tenant_id, date, description, amount, method, terminal, ref, document_kind, document_id)
  values (
    stored.id || '/own', stored.tenant_id, stored.date, stored.description, -stored.amount, p_other_method, p_other_terminal,
    stored.ref, stored.document_kind, stored.document_id);
  return stored;
end $$;

-- Moves money between two vaults or bank accounts, each told by "method" and "terminal". Sent again with the same id, it
-- moves once.
create function public.move_own_money(p_transfer jsonb) returns public.cashbox
language plpgsql security definer set search_path = '' as $$
declare
  sent record;
  arriving public.cashbox;
  stored public.cashbox;
begin
  perform app.demand('view:treasury_bank', 'view:journal');
  select id, date, round(amount, 2) as amount, coalesce(trim(ref), '') as ref, from_method, to_method,
    nullif(trim(from_terminal), '') as from_terminal, nullif(trim(to_terminal), '') as to_terminal
  into sent
  from jsonb_to_record(p_transfer) as transfer (
    id text, date date, amount numeric, ref text, from_method text, from_terminal text, to_method text, to_terminal text);
  if (sent.amount > 0 and sent.from_method in ('cash', 'bank') and sent.to_method in ('cash', 'bank')
    and (sent.from_method <> sent.to_method or app.vault_of(sent.from_terminal) <> app.vault_of(sent.to_terminal))) is not true
  then
    raise exception 'bad_transfer: اختر مكانين مختلفين ومبلغًا أكبر من صفر' using errcode = 'check_violation';
  end if;
  arriving := jsonb_populate_record(null::public.cashbox, jsonb_build_object(
    'id', sent.id, 'tenant_id', app.tenant_id(), 'created_at', now(), 'date', sent.date, 'amount', sent.amount,
    'method', sent.to_method, 'terminal', sent.to_terminal, 'ref', sent.ref, 'reconciled', false,
    'description', 'تحويل داخلي' || coalesce(': ' || nullif(concat_ws(' / ', sent.from_terminal, sent.to_terminal), ''), '')));
  stored := app.already_stored(arriving, 'reconciled', 'statement_line');
  if stored.id is null then
    stored := app.book_own_money(arriving, sent.from_method, sent.from_terminal);
  end if;
  return stored;
end $$;
