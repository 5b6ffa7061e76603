import { num } from '../foundation/text/numbers'

type Cost = number | string | null

/** What a piece in stock is worth: what it was bought for, or else what it cost to make. */
export const stockUnitValue = (item: { cost_price?: Cost; manufacturing_cost?: Cost }): number =>
  num(item.cost_price) || num(item.manufacturing_cost)
