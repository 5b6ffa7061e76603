import { useState } from 'react'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import type { PosCartLine } from '../offlineOutbox/cart'
import { sellingText } from './texts'

/** Says what came into the cart to whoever doesn't see it. */
export function LastAdded({ lines }: { lines: readonly PosCartLine[] }) {
  const { lang } = useLanguage()
  const [heard, setHeard] = useState<{ lines: readonly PosCartLine[]; added?: PosCartLine }>({ lines })
  if (lines !== heard.lines) {
    const before = new Map(heard.lines.map(({ id, qty }) => [id, qty]))
    setHeard({ lines, added: lines.findLast(({ id, qty }) => qty > (before.get(id) ?? 0)) })
  }
  const { added } = heard
  return (
    <p role="status" data-testid="pos-heard" className="sr-only">
      {added && fillTemplate(sellingText(lang, 'added'), { name: apart(added.description) })}
      {added && added.qty !== 1 && ` ${ltr(`× ${added.qty}`)}`}
    </p>
  )
}
