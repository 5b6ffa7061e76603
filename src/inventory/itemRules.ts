import { num } from '../foundation/text/numbers'

/** The series that an item's code belongs to: "SKU-RAW" for raw materials, "SKU" where a category has no Latin name. */
export function skuPrefix(category: string): string {
  const letters = category.toUpperCase().replace(/[^A-Z0-9]/g, '')
  return letters.length >= 2 ? `SKU-${letters.slice(0, 3)}` : 'SKU'
}

/** A number as a record holds it, or as it is being typed. */
type Figure = number | string | null

interface ItemCosts {
  cost_price?: Figure
  manufacturing_cost?: Figure
}

/** What an item should sell for by its margin, not rounded; 0 while it has no cost. */
export function suggestedSalePrice(
  item: ItemCosts & { margin_type?: 'percentage' | 'manual' | null; margin_value?: Figure },
): number {
  const made = num(item.manufacturing_cost)
  const base = made > 0 ? made : num(item.cost_price)
  if (base === 0) return 0
  const margin = num(item.margin_value)
  return item.margin_type === 'percentage' ? base * (1 + margin / 100) : base + margin
}

/** What a sale leaves after all costs, also in percent of the price; null while the price or every cost is missing. */
export function saleMargin(item: ItemCosts & { sale_price?: Figure }): { amount: number; percent: number } | null {
  const price = num(item.sale_price)
  const costs = [num(item.cost_price), num(item.manufacturing_cost)]
  if (price <= 0 || !costs.some(cost => cost > 0)) return null
  const amount = price - costs[0] - costs[1]
  return { amount, percent: (amount / price) * 100 }
}
