import type { RestMenuItem } from '../../foundation/backend/schema'
import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import { num, textOf } from '../../foundation/text/numbers'
import { rounded } from '../frame/materials'

type Recipe = readonly { code: unknown; qty: unknown }[]

/** What a serving costs at today's prices. */
export const recipeCost = (recipe: Recipe, costOf: (code: string) => number): number =>
  rounded(
    recipe.reduce((sum, { code, qty }) => sum + num(qty) * costOf(textOf(code)), 0),
    2,
  )

/** What share of a price it is, in percent. */
export const foodCostPct = (price: number, cost: number): number => (price > 0 ? rounded((cost / price) * 100, 1) : 0)

/** The lines of a recipe that name an ingredient. */
export const ingredientsOf = (recipe: unknown): { code: string; qty: unknown }[] =>
  (Array.isArray(recipe) ? recipe : []).flatMap(({ code, qty }) => (textOf(code).trim() ? [{ code, qty }] : []))

/** What is wrong with an entered dish. */
export function validateMenuItem(entered: FormValues, menu: readonly RestMenuItem[], id?: string) {
  const nameOf = (dish: { name?: unknown }) => textOf(dish.name).trim().toLowerCase()
  const recipe = ingredientsOf(entered.recipe)
  if (textOf(entered.price).trim() === '' || !(Number(entered.price) >= 0)) return 'bad_price'
  if (menu.some(other => other.id !== id && nameOf(other) === nameOf(entered))) return 'duplicate'
  if (recipe.some(({ qty }) => !(num(qty) > 0))) return 'bad_recipe'
  return new Set(recipe.map(({ code }) => code)).size < recipe.length ? 'duplicate_ingredient' : null
}
