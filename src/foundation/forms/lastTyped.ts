/**
 * Finds what somebody types, one text at a time. Whoever types faster than the server answers, as a scanner does, means
 * the last text alone: nothing is found for those before it.
 */
export function lastTyped<Row>(find: (text: string) => Promise<Row[]>): (text: string) => Promise<Row[]> {
  let latest: { text: string; found: Promise<Row[]> } | undefined
  return text => {
    // A field asks twice for the same text: whom it means, and whom it could mean.
    if (text === latest?.text) return latest.found
    const next = () => (latest === question ? find(text) : [])
    // What failed for an earlier text says nothing about this one.
    const found: Promise<Row[]> = Promise.resolve(latest?.found).then(next, next)
    const question = { text, found }
    latest = question
    const forget = () => {
      if (latest === question) latest = undefined
    }
    found.then(forget, forget)
    return found
  }
}
