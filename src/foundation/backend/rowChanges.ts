import { isSameContent } from './changedFields'

interface Row {
  id: string | number
}

const isSameRow = <R extends Row>(held: R, read: R) =>
  (Object.keys(read) as (keyof R)[]).every(column => isSameContent(held[column], read[column]))

/**
 * The rows read, with those that didn't change as the screen holds them already, and the held list itself when none
 * did: so nothing is drawn again that looks the same.
 */
export function keepHeldRows<R extends Row>(held: R[], read: R[]): R[] {
  const known = new Map(held.map(row => [row.id, row]))
  const rows = read.map(row => {
    const before = known.get(row.id)
    return before && isSameRow(before, row) ? before : row
  })
  return rows.length === held.length && rows.every((row, place) => row === held[place]) ? held : rows
}

export interface RowOrder {
  orderBy: string
  ascending: boolean
}

/** The held rows with the latest ones in their place, and before them those that weren't held. */
export function withLatestRows<R extends Row>(held: R[], changed: R[]): R[] {
  const latest = new Map(changed.map(row => [row.id, row]))
  const kept = held.map(row => {
    const now = latest.get(row.id)
    latest.delete(row.id)
    return now && !isSameRow(row, now) ? now : row
  })
  return latest.size === 0 && kept.every((row, place) => row === held[place]) ? held : [...latest.values(), ...kept]
}

/** The held rows with those that others changed or added, in the table's order. */
export function withChangedRows<R extends Row>(held: R[], changed: R[], { orderBy, ascending }: RowOrder): R[] {
  const rows = withLatestRows(held, changed)
  if (rows === held) return held

  // As the database sorts: rows without a value come after all others, or before them in a descending order.
  const placeOf = (row: object): string | number | null => Reflect.get(row, orderBy)
  const direction = ascending ? 1 : -1
  return rows.sort((a, b) => {
    const [first, second] = [placeOf(a), placeOf(b)]
    if (first === second) return 0
    if (first === null || second === null) return first === null ? direction : -direction
    return first < second ? -direction : direction
  })
}
