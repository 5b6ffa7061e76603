/** What a form changed of a record. The rest may have moved on meanwhile, and isn't to be put back. */
export function changedFields<Values extends object>(before: Partial<Values>, after: Values): Partial<Values> {
  const changes: Partial<Values> = {}
  for (const key in after) if (after[key] !== before[key]) changes[key] = after[key]
  return changes
}
