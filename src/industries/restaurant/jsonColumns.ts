import type { InventoryItem, RestOrder } from '../../foundation/backend/schema'
import type { IssuedMaterial, KnownMaterial, Shortage } from '../frame/materials'

export interface OrderedDish {
  menu_id: string
  /** As they were when it was ordered. */
  name: string
  price: number
  qty: number
}

/** What today's orders come to, and what is open. */
export interface RestaurantDay {
  paid: number
  sales: number
  food: number
  cash: number
  top: { name: string; qty: number }[]
  open: number
  /** The codes of the tables with an open order. */
  taken: string[]
  is_empty: boolean
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'rest_menu_items.recipe': { code: string; qty: number }[]
    'rest_orders.lines': OrderedDish[]
    'rest_orders.issued': IssuedMaterial[]
    'save_restaurant_order.p_order': Record<string, unknown>
    restaurant_orders_page: { rows: RestOrder[]; count: number }
    restaurant_day: RestaurantDay
    recipe_ingredients: KnownMaterial[]
    pay_restaurant_order: { order: RestOrder; short: Shortage[]; items: InventoryItem[] }
  }
}
