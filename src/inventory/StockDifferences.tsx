import { useMemo } from 'react'
import type { InventoryItem } from '../foundation/backend/schema'
import { Notice } from '../foundation/kit/notices/Notice'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { joinNames } from '../foundation/text/joinNames'
import { useLanguage } from '../foundation/text/language'
import { formatInt } from '../foundation/text/numbers'
import { inventoryText } from './texts'

const SHOWN = 3

interface StockDifferencesProps {
  /** What is on record of each. */
  of: 'lots' | 'units'
  items: readonly InventoryItem[]
  /** How much of an item's stock is not on record; below nothing where more is. */
  unassigned: (item: InventoryItem) => number
}

/** Names the items of which another quantity is on record than in stock: only people know which lot or unit it is. */
export function StockDifferences({ of, items, unassigned }: StockDifferencesProps) {
  const { lang } = useLanguage()
  const differing = useMemo(
    () => items.map(item => ({ item, missing: unassigned(item) })).filter(({ missing }) => Math.abs(missing) > 0.0005),
    [items, unassigned],
  )

  const sides = (['unassigned', 'surplus'] as const).flatMap(side => {
    const named = differing.filter(({ missing }) => missing > 0 === (side === 'unassigned'))
    const names = named.slice(0, SHOWN).map(({ item, missing }) => `${item.name} (${formatInt(Math.abs(missing))})`)
    return named.length
      ? { side, text: fillTemplate(inventoryText(lang, `${of}_${side}`), { items: joinNames(names, lang) }) }
      : []
  })
  if (sides.length === 0) return null
  return (
    <Notice tone="warn" className="grow-3 basis-60 py-2!">
      {sides.map(({ side, text }) => (
        <p key={side} data-testid={`${of}-${side}`}>
          {text}
        </p>
      ))}
    </Notice>
  )
}
