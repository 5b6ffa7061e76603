/**
 * Which columns leave a table that is wider than its room, by their places. As many as must go, the least important
 * first; one that fits beside those that stay comes back.
 */
export function columnsThatLeave(leaving: readonly number[], widths: readonly number[], excess: number): number[] {
  let over = excess
  const left: number[] = []
  for (const at of leaving) {
    if (over <= 0) break
    left.push(at)
    over -= widths[at] ?? 0
  }
  return left.toReversed().filter(at => {
    const fits = over + (widths[at] ?? 0) <= 0
    if (fits) over += widths[at] ?? 0
    return !fits
  })
}
