import { roundCents } from '../text/numbers'

const ROUND_STEPS = [1, 2, 2.5, 5, 10]

/** A value axis with round steps that holds all values and 0. */
export function niceTicks(values: readonly unknown[], intervals = 4): { domain: [number, number]; ticks: number[] } {
  const finite = values.filter((value): value is number => Number.isFinite(value))
  const lowest = Math.min(0, ...finite)
  const highest = Math.max(0, ...finite)
  if (lowest === highest) return { domain: [0, 4], ticks: [0, 1, 2, 3, 4] }

  // Below a halala several ticks would read the same.
  const rawStep = Math.max(0.01, (highest - lowest) / intervals)
  const magnitude = 10 ** Math.floor(Math.log10(rawStep))
  const step = magnitude * (ROUND_STEPS.find(round => round * magnitude >= rawStep) ?? 10)
  const low = Math.floor(lowest / step) * step
  const high = Math.ceil(highest / step) * step
  const count = Math.round((high - low) / step) + 1
  return { domain: [low, high], ticks: Array.from({ length: count }, (_, at) => roundCents(low + at * step)) }
}
