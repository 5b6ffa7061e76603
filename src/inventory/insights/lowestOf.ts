/** The few records with the lowest figures, lowest first, found without sorting all; equal ones keep their order. */
export function lowestOf<Row>(rows: Iterable<Row>, count: number, figureOf: (row: Row) => number): Row[] {
  const found: { row: Row; figure: number }[] = []
  for (const row of rows) {
    const figure = figureOf(row)
    if (found.length === count && figure >= found[count - 1].figure) continue
    const place = found.findIndex(other => figure < other.figure)
    found.splice(place < 0 ? found.length : place, 0, { row, figure })
    found.length = Math.min(found.length, count)
  }
  return found.map(({ row }) => row)
}
