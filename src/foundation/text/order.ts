type Text = string | null | undefined

/** Compares dates and times as the texts they are, the latest first; missing ones go last. */
export function newestFirst(a: Text, b: Text): number {
  const [left, right] = [a ?? '', b ?? '']
  return left === right ? 0 : left > right ? -1 : 1
}

export const oldestFirst = (a: Text, b: Text): number => newestFirst(b, a)

/** How texts are ordered: "item 2" before "item 10"; case and accents don't count. */
export const textOrder = new Intl.Collator('en', { numeric: true, sensitivity: 'base' })

/** The same with Arabic before Latin letters, where most names are Arabic. */
export const arabicOrder = new Intl.Collator('ar', { numeric: true })
