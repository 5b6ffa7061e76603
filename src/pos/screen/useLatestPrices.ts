import { useRef } from 'react'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { A_WHILE_MS } from '../../foundation/backend/useFresh'
import { showToast } from '../../foundation/kit/notices/toasts'
import { priceWithVat } from '../../foundation/tax/invoiceMaths'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { useSteady } from '../cart/useSteady'
import type { PosCart, PosCartLine, SaleItem } from '../offlineOutbox/cart'
import { changedPrices } from './changedPrices'
import { screenText } from './texts'

/** By then the customer was told a price, and it stands. */
const LONGEST_WAIT_MS = 5000
/** The same once he is to pay: later than that his card can be at the terminal. */
const PAYING_WAIT_MS = 2500
const LOOK_EVERY_MS = 50
/** How long a new sum must stand there before a press can mean it. */
const SEEN_AFTER_MS = 500

const { inventory } = sharedTables

/** The items as they are now; null where no answer comes in time. They can be on their way already, for the whole page. */
async function latestItems(isInTime: () => boolean): Promise<readonly SaleItem[] | null> {
  const before = inventory.readAt()
  inventory.renew(0)
  while (isInTime()) {
    await new Promise(resolve => setTimeout(resolve, LOOK_EVERY_MS))
    if (inventory.readAt() !== before) return inventory.state.get().rows
  }
  return null
}

/**
 * A till that slept knows yesterday's prices. Nobody waits for today's: they come a moment after the first item. From then on
 * each item costs what it did when it was put into the cart.
 */
export function useLatestPrices(
  cart: PosCart,
  update: (line: PosCartLine, patch: Pick<PosCartLine, 'unit_price'>) => void,
) {
  const { lang } = useLanguage()
  /** While the cart waits for them, and until when it does. */
  const coming = useRef<Promise<void> | null>(null)
  const waitsUntil = useRef(0)
  const changedAt = useRef(Number.NEGATIVE_INFINITY)
  /** When those were read that no answer renewed in time: no other cart waits for them again. */
  const givenUp = useRef(0)

  const latest = useSteady({
    take(items: readonly SaleItem[]) {
      const changed = changedPrices(cart.lines, items)
      if (changed.length === 0) return
      for (const line of changed) update(line, { unit_price: line.unit_price })
      const prices = changed.map(line => `${apart(line.description)} ${SAR(priceWithVat(line.unit_price))}`)
      showToast(fillTemplate(screenText(lang, 'new_prices'), { list: joinNames(prices, lang) }), 'info')
      changedAt.current = performance.now()
    },
  })

  return {
    /** Asks for them, where somebody can have changed one since the items were read. */
    ask() {
      const readAt = inventory.readAt()
      if (!navigator.onLine || readAt === 0 || readAt === givenUp.current || Date.now() - readAt < A_WHILE_MS) return
      waitsUntil.current = performance.now() + LONGEST_WAIT_MS
      const answer = latestItems(() => performance.now() < waitsUntil.current).then(items => {
        if (items === null) givenUp.current = readAt
        // Another cart has begun.
        if (coming.current !== answer) return
        coming.current = null
        if (items) latest.take(items)
      })
      coming.current = answer
    },
    /** The next cart has its own. */
    forget() {
      coming.current = null
    },
    /** The customer is told what it comes to. */
    tellSum() {
      waitsUntil.current = Math.min(waitsUntil.current, performance.now() + PAYING_WAIT_MS)
    },
    /** Waits for them; true where the cart has just got others, which nobody can have read yet. */
    async come() {
      await coming.current
      return performance.now() - changedAt.current < SEEN_AFTER_MS
    },
  }
}
