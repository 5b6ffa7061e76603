import { tellFailure } from '../../foundation/forms/saveMessages'
import { oldestFirst } from '../../foundation/text/order'

interface Placed {
  sort: number
  created_at: string
}

/** Compares what the operator puts in order himself, as everybody sees it. */
export const inHandOrder = (a: Placed, b: Placed) => a.sort - b.sort || oldestFirst(a.created_at, b.created_at)

/** The place of a new row behind all others. */
export const nextPlace = (last: Placed | undefined) => (last ? last.sort + 1 : 0)

/** The list with one of its rows a place further; the same list where there is no place. */
export function moveInList<Row>(list: Row[], at: number, by: 1 | -1): Row[] {
  const next = at + by
  if (!(at in list && next in list)) return list
  return list.with(at, list[next]).with(next, list[at])
}

/** Reads a list again once it was changed. */
export async function changeList(step: PromiseLike<{ error: unknown }>, reload: () => Promise<void>): Promise<void> {
  const { error } = await step
  if (error) tellFailure(error)
  else await reload()
}
