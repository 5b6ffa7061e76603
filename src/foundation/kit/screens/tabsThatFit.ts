/** How much of a bar the button takes that opens the tabs without room, without and with a number of what waits in them. */
const MORE_WIDTH = { plain: 96, waiting: 108 }

/** Which tabs stand in a bar, by their places: as many as there is room for, and always the selected one. */
export function tabsThatFit(widths: readonly number[], room: number, selected: number, waiting = false): number[] {
  const places = widths.map((_, at) => at)
  const sum = (shown: number[]) => shown.reduce((total, at) => total + widths[at], 0)
  if (sum(places) <= room) return places
  const left = room - MORE_WIDTH[waiting ? 'waiting' : 'plain']
  const shown = places.filter(at => at === selected)
  for (const at of places) {
    if (at === selected) continue
    if (sum([...shown, at]) > left) break
    shown.push(at)
  }
  return shown.sort((a, b) => a - b)
}

/** Whether a tab has no room beside that button, even alone. */
export const isTight = (width: number, room: number): boolean => width > room - MORE_WIDTH.waiting
