const { Date: RealDate } = globalThis
const DAY = 24 * 60 * 60_000

/** Milliseconds since 1970, while this process lives in the past. Its embedded database takes the time from it. */
let now: number | null = null

class Clock extends RealDate {
  constructor(...parts: ConstructorParameters<typeof RealDate>) {
    super(...((parts.length ? parts : [Clock.now()]) as typeof parts))
  }
  static override now = () => now ?? RealDate.now()
}

/** Begins the morning of a day that was so many days ago. */
export function setClock(daysAgo: number): void {
  const midnight = Math.floor(RealDate.now() / DAY) * DAY
  now = midnight - daysAgo * DAY + 5 * 60 * 60_000
  globalThis.Date = Clock as typeof Date
}

export function advanceClock(minutes: number): void {
  now = Clock.now() + minutes * 60_000
}

/** Back to the present. */
export function resetClock(): void {
  globalThis.Date = RealDate
  now = null
}

export const today = () => new Date().toISOString().slice(0, 10)
