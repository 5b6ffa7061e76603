const isBlank = (value: unknown) => value === null || value === ''

/** Whether two values say the same: lists and objects by what they hold, which the database gives back in its own order. */
export function isSameContent(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (!(a instanceof Object && b instanceof Object)) return false
  if (Array.isArray(a) !== Array.isArray(b)) return false
  // What is undefined isn't sent.
  return (
    Object.keys(a).every(key => isSameContent(Reflect.get(a, key), Reflect.get(b, key))) &&
    Object.keys(b).every(key => key in a || Reflect.get(b, key) === undefined)
  )
}

/** What a form changed of a record. The rest may have moved on meanwhile, and isn't to be put back. */
export function changedFields<Values extends object>(before: Partial<Values>, after: Values): Partial<Values> {
  const changes: Partial<Values> = {}
  for (const key in after) {
    const [was, is] = [before[key], after[key]]
    // A field that was left empty says so in either way.
    if (!isSameContent(was, is) && !(isBlank(was) && isBlank(is))) changes[key] = is
  }
  return changes
}
