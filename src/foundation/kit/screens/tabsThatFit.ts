/** How much of a bar the button takes that opens the tabs without room. */
const MORE_WIDTH = 96

/** Which tabs stand in a bar, by their places: as many as there is room for, and always the selected one. */
export function tabsThatFit(widths: readonly number[], room: number, selected: number): number[] {
  const places = widths.map((_, at) => at)
  const sum = (shown: number[]) => shown.reduce((total, at) => total + widths[at], 0)
  if (sum(places) <= room) return places
  const shown = places.filter(at => at === selected)
  for (const at of places) {
    if (at === selected) continue
    if (sum([...shown, at]) > room - MORE_WIDTH) break
    shown.push(at)
  }
  return shown.sort((a, b) => a - b)
}
