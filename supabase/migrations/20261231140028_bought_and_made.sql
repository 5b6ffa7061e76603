-- What is made in-house and bought ready as well costs what the stock of it is worth: both lie in one place.

-- What a piece costs that goes into a product or a dish: what it cost to make, or else to buy. Once it was bought, its price in the
-- books is that of all that lies there. Pages have it as itemUnitCost, as long as nobody bought what is made.
create or replace function app.input_cost(item public.inventory) returns numeric
language sql stable
return coalesce(
  case when item.manufacturing_cost > 0 and not (item.cost_price > 0 and public.was_bought(item.id)) then item.manufacturing_cost end,
  nullif(item.cost_price, 0), item.manufacturing_cost, 0);
