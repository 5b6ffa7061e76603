import { abcClassAfter } from '../supplyRules'

export interface AbcClass {
  name: 'A' | 'B' | 'C'
  count: number
  value: number
}

/** How many of these values, all above 0, are in each class, and what they come to. */
export function abcClasses(values: readonly number[]): [AbcClass, AbcClass, AbcClass] {
  const classOf = (name: AbcClass['name']): AbcClass => ({ name, count: 0, value: 0 })
  const classes = { A: classOf('A'), B: classOf('B'), C: classOf('C') }
  // Numbers alone sort many times faster than records do.
  const ranked = Float64Array.from(values).sort().reverse()
  const whole = ranked.reduce((sum, value) => sum + value, 0)
  let before = 0
  for (const value of ranked) {
    const own = classes[abcClassAfter(before, whole)]
    own.count++
    own.value += value
    before += value
  }
  return [classes.A, classes.B, classes.C]
}
