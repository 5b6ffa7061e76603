/**
 * What follows from a whole list, worked out once for it. A month of a large company asks the same lists a hundred
 * thousand times. Lists never change: where rows do, there is a new one.
 */
export function perList<Row, Result>(workOut: (rows: readonly Row[]) => Result): (rows: readonly Row[]) => Result {
  const known = new WeakMap<readonly Row[], { result: Result }>()
  return rows => {
    const found = known.get(rows) ?? { result: workOut(rows) }
    known.set(rows, found)
    return found.result
  }
}

export function groupBy<Row>(rows: readonly Row[], keyOf: (row: Row) => string): Map<string, Row[]> {
  const groups = new Map<string, Row[]>()
  for (const row of rows) {
    const key = keyOf(row)
    const group = groups.get(key)
    if (group) group.push(row)
    else groups.set(key, [row])
  }
  return groups
}
