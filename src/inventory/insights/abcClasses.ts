export interface AbcClass {
  name: 'A' | 'B' | 'C'
  count: number
  value: number
}

/**
 * Values above 0 by what they add to the whole: the largest make up A until 80 % is reached, then B until 95 %, and C is
 * the rest. The value that crosses a border still belongs before it.
 */
export function abcClasses(values: readonly number[]): [AbcClass, AbcClass, AbcClass] {
  const classes: ReturnType<typeof abcClasses> = [
    { name: 'A', count: 0, value: 0 },
    { name: 'B', count: 0, value: 0 },
    { name: 'C', count: 0, value: 0 },
  ]
  // Numbers alone sort many times faster than records do.
  const ranked = Float64Array.from(values).sort().reverse()
  const whole = ranked.reduce((sum, value) => sum + value, 0)
  let before = 0
  for (const value of ranked) {
    // No binary fraction decides at a border.
    const share = Math.round((before / whole) * 1e9) / 1e9
    const own = classes[share < 0.8 ? 0 : share < 0.95 ? 1 : 2]
    own.count++
    own.value += value
    before += value
  }
  return classes
}
