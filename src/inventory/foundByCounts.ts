import type { AskedAgain } from '../foundation/forms/ConfirmButton'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { apart, ltr } from '../foundation/text/ltr'
import { formatInt } from '../foundation/text/numbers'

/** How many too many or too few of an item a count found. */
export interface CountedItem {
  name: string
  date: string
  qty: number
}

/** So many items a question names, so that its answers stay in sight. */
const NAMED = 5

/** Asks by what counts found, `text` for each item, whether that was so because of a document. */
export function foundByCounts(items: CountedItem[] | null, text: string): AskedAgain | undefined {
  const found = (items ?? []).map(({ name, date, qty }) =>
    fillTemplate(text, { name: apart(name), day: date, qty: formatInt(qty) }),
  )
  if (found.length > NAMED) found.splice(NAMED, found.length, ltr(`+${formatInt(found.length - NAMED)}`))
  return found.length > 0 ? { asks: found.join('\n') } : undefined
}
