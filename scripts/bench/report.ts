/** Prints one figure, with the target that the project has set for it. */
export type Report = (name: string, figure: string, target?: string) => void

/** What takes long needs fewer runs to be told apart from chance. */
const FEWEST_RUNS = 3
const LONG_ENOUGH_MS = 700

/** Milliseconds that each of some runs takes, the slowest last. The first ones, which warm up, don't count. */
export async function timesOf(work: () => Promise<unknown>, runs = 20): Promise<number[]> {
  const times: number[] = []
  const began = performance.now()
  const isLong = () => performance.now() - began > LONG_ENOUGH_MS
  for (let warmUp = 0; warmUp < 3 && !isLong(); warmUp++) await work()
  while (times.length < runs && !(isLong() && times.length >= FEWEST_RUNS)) {
    const started = performance.now()
    await work()
    times.push(performance.now() - started)
  }
  return times.sort((a, b) => a - b)
}

export const median = (sorted: number[]) => sorted[Math.floor(sorted.length / 2)]
export const milliseconds = (ms: number) => `${ms.toFixed(ms < 10 ? 1 : 0)} ms`
/** What a user usually waits, and the longest. */
export const usualAndLongest = (sorted: number[]) =>
  `${milliseconds(median(sorted))}, at most ${milliseconds(sorted.at(-1)!)}`
