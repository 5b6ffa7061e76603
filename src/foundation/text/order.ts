type Text = string | null | undefined

/** Compares codes letter by letter; missing ones come first. */
export function codeOrder(a: Text, b: Text): number {
  const [left, right] = [a ?? '', b ?? '']
  return left === right ? 0 : left < right ? -1 : 1
}

/** Dates and times are ordered as the texts they are; missing ones count as the oldest. */
export const oldestFirst = (a: Text, b: Text): number => codeOrder(a, b)
export const newestFirst = (a: Text, b: Text): number => codeOrder(b, a)

/** How texts are ordered: "item 2" before "item 10"; case and accents don't count. */
export const textOrder = collator('en', { numeric: true, sensitivity: 'base' })

/** The same with Arabic before Latin letters, where most names are Arabic. */
export const arabicOrder = collator('ar', { numeric: true })

/** The first one of a page takes the browser 10 ms to make, so it waits until something is ordered. */
function collator(locale: string, options: Intl.CollatorOptions): Pick<Intl.Collator, 'compare'> {
  let made: Intl.Collator | undefined
  return {
    get compare() {
      made ??= new Intl.Collator(locale, options)
      return made.compare
    },
  }
}
