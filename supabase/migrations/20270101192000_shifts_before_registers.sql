-- A shift from before there were registers goes on until it is closed. On the day when the first one is added it does so as it
-- began, for its cashier was refused every discount. Later nobody keeps it open to give what no register allows.
create or replace function app.cashier_limits(
  p_register text, p_employee text,
  out max_discount numeric, out can_return boolean, out can_close boolean, out can_price boolean,
  out require_card_ref boolean
) language plpgsql stable set search_path = '' as $$
begin
  select least(register.max_discount_pct, granted.discount_limit_pct),
    register.allow_returns and coalesce(granted.can_return, true), coalesce(granted.can_close, true),
    coalesce(granted.can_override_price, true), register.require_card_ref
  into max_discount, can_return, can_close, can_price, require_card_ref
  from public.pos_registers as register
  left join public.pos_register_access as granted
    on granted.tenant_id = register.tenant_id and register_id = register.id and employee_id = p_employee
  where register.id = p_register and register.tenant_id = app.tenant_id();
  if not found then
    can_return := true;
    can_close := true;
    can_price := true;
    require_card_ref := false;
  end if;
  -- Whoever lost his grants, or sells without a register, has no limit to go by: a manager looks at what he gave.
  if p_employee is not null
    and not exists (
      select from public.pos_register_access
      where tenant_id = app.tenant_id() and register_id = p_register and employee_id = p_employee)
    and exists (
      select from public.pos_registers
      where tenant_id = app.tenant_id() and active
        and (p_register is not null or created_at < now() - interval '1 day'))
  then
    max_discount := 0;
    can_price := false;
  end if;
end $$;
