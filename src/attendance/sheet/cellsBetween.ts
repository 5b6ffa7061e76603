export type Place = [row: number, column: number]

/** The boxes on the way to another one, that one included: a quick hand leaves some out between two moments. */
export function cellsBetween([row, column]: Place, [toRow, toColumn]: Place): Place[] {
  const steps = Math.max(Math.abs(toRow - row), Math.abs(toColumn - column), 1)
  return Array.from({ length: steps }, (_, at): Place => {
    const part = (at + 1) / steps
    return [Math.round(row + (toRow - row) * part), Math.round(column + (toColumn - column) * part)]
  })
}
