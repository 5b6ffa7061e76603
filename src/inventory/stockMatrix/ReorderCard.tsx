/*
 * Draws one page of the items that ran low, each with its quantity, its minimum and a suggested
 * order. The caller fetches the page and holds its number; `reorderSuggestions` turns the items
 * into lines, and the card keeps no state of its own. The empty note and the pager go by `count`,
 * the size of the whole list, not by the lines on this page. Each line gets a button when the
 * caller passes `onRequestReorder`, whose answer goes to `ReorderButton`.
 */
import { useMemo } from 'react'
import type { InventoryItem } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { Pager } from '../../foundation/lists/pages/Pager'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { ReorderButton } from '../ReorderButton'
import { reorderSuggestions } from '../supplyRules'

interface ReorderCardProps {
  /** A page of those that ran low. */
  items: InventoryItem[]
  /** How many did. */
  count: number
  /**
   * Counted from 0: the first item of page 2 is number 101.
   */
  page: number
  onPage: (page: number) => void
  /** Asks purchasing for an item; answers whether the request was filed. */
  onRequestReorder?: (item: InventoryItem) => Promise<boolean>
}

/**
 * `ReorderMount` asks the server for pages of this same size. Were the two to differ, the range
 * and the number of pages would no longer fit the items that arrive.
 */
export const ITEMS_A_PAGE = 50

/** What ran low, the shortest first, and how much of it to order. */
export function ReorderCard({ items, count, page, onPage, onRequestReorder }: ReorderCardProps) {
  const { t } = useLanguage()
  // Worked out anew when another page of items arrives, not when only the count or a handler
  // changes.
  const suggestions = useMemo(() => reorderSuggestions(items), [items])
  // How many items the earlier pages hold. With 120 in all, page 2 has 100 before it and 20 of its
  // own, so the pager says 101–120 / 120. The end of the range comes from `items.length`, so a
  // short last page is told rightly.
  const before = page * ITEMS_A_PAGE

  return (
    <DashCard testId="card-reorder" title={`${t('ro_card')} (${formatInt(count)})`}>
      {count === 0 ? (
        <p data-testid="reorder-none" className="px-2 py-6 text-center text-slate-500 text-sm">
          {t('ro_none')}
        </p>
      ) : (
        <ul className="divide-y divide-slate-100 text-sm">
          {suggestions.map(({ item, qty, min, suggested }) => (
            <AboutRecord key={item.id}>
              <li data-testid={`reorder-${item.id}`} className="flex flex-wrap items-center gap-x-4 gap-y-1 py-2">
                <span className="min-w-0 grow basis-56">
                  <span className="block font-medium text-slate-900">
                    <RecordName>
                      <bdi>{item.name}</bdi>
                    </RecordName>
                  </span>
                  <span className="text-slate-600 text-xs leading-5">
                    {t('ro_qty')}: <bdi dir="ltr">{formatInt(qty)}</bdi> · {t('ro_min')}:{' '}
                    <bdi dir="ltr">{formatInt(min)}</bdi> · {t('ro_suggested')}:{' '}
                    <bdi
                      dir="ltr"
                      data-testid={`reorder-suggested-${item.id}`}
                      className="font-semibold text-slate-900"
                    >
                      {formatInt(suggested)}
                    </bdi>
                  </span>
                </span>
                {onRequestReorder && (
                  <ReorderButton
                    item={item}
                    label={t('ro_create')}
                    testId={`reorder-btn-${item.id}`}
                    onRequestReorder={onRequestReorder}
                  />
                )}
              </li>
            </AboutRecord>
          ))}
        </ul>
      )}
      {count > ITEMS_A_PAGE && (
        <Pager
          id="reorder"
          range={`${before + 1}–${before + items.length} / ${count}`}
          page={page}
          pages={Math.ceil(count / ITEMS_A_PAGE)}
          onPage={onPage}
        />
      )}
    </DashCard>
  )
}
