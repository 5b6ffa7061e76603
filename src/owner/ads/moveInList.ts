/** The list with one of its rows a place further; the same list where there is no place. */
export function moveInList<Row>(list: Row[], at: number, by: 1 | -1): Row[] {
  const next = at + by
  if (!(at in list && next in list)) return list
  return list.with(at, list[next]).with(next, list[at])
}
