/*
 * Shows a warning with the number of items that are low, and unfolds into a paged list of them.
 * LowStockAlert takes the items as given and decides nothing about which are low; it only holds
 * the fold, and LowItems draws the list while that is open. Each line can carry a reorder button,
 * whose request goes up through onRequestReorder.
 */
import { ChevronDown } from 'lucide-react'
import type { InventoryItem } from '../foundation/backend/schema'
import { Notice } from '../foundation/kit/notices/Notice'
import { useFold } from '../foundation/kit/useFold'
import { Pager } from '../foundation/lists/pages/Pager'
import { usePages } from '../foundation/lists/pages/usePages'
import { minStockOf } from '../foundation/stock'
import { useLanguage } from '../foundation/text/language'
import { formatInt } from '../foundation/text/numbers'
import { ReorderButton } from './ReorderButton'

// The items themselves come first.
const ITEMS_A_PAGE = 4

/**
 * Shared by the alert and its inner list, which receives both values unchanged.
 */
interface LowStockAlertProps {
  /**
   * Already narrowed to the low ones by the caller: the count in the heading is simply the length
   * of this list.
   */
  items: InventoryItem[]
  /** Asks purchasing for an item; answers whether the request was filed. */
  onRequestReorder?: (item: InventoryItem) => Promise<boolean>
}

/** What has to be ordered again. */
export function LowStockAlert({ items, onRequestReorder }: LowStockAlertProps) {
  const { t } = useLanguage()
  // The state is kept by useFold under the name 'low_stock'; another fold using that name would
  // share its key.
  const [open, toggle] = useFold('low_stock')
  return (
    <Notice
      tone="risk"
      testId="inv-low-alert"
      title={t('low_stock_alert_title')}
      action={
        <button
          type="button"
          data-testid="inv-low-fold"
          aria-expanded={open}
          aria-label={`${t('low_stock_alert_title')}: ${items.length}`}
          onClick={toggle}
          className="-me-1 inline-flex shrink-0 cursor-pointer items-center gap-1 rounded-md px-1.5 font-semibold hover:bg-rose-100 pointer-coarse:-my-2 pointer-coarse:py-2"
        >
          {items.length}
          <ChevronDown aria-hidden className={`size-4 transition-transform ${open ? 'rotate-180' : ''}`} />
        </button>
      }
    >
      {open && <LowItems items={items} onRequestReorder={onRequestReorder} />}
    </Notice>
  )
}

/**
 * Mounted only while the fold is open, so a closed alert renders no rows. Without onRequestReorder
 * the lines remain but have no button, which makes the list read-only.
 */
function LowItems({ items, onRequestReorder }: LowStockAlertProps) {
  const { t } = useLanguage()
  // Cuts the items into pages of ITEMS_A_PAGE. Nine items give pages of 4, 4 and 1; four or fewer
  // fit on one page, and the pager is left out.
  const { shown, pager } = usePages(items, ITEMS_A_PAGE)
  return (
    <>
      <ul className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,26rem),1fr))] gap-x-8">
        {shown.map(item => (
          <li
            key={item.id}
            data-testid={`inv-low-${item.id}`}
            className="flex min-w-0 items-center gap-3 border-t border-rose-100 py-1 leading-5 text-slate-800"
          >
            <span className="min-w-0 grow">
              <bdi className="font-medium">{item.name}</bdi> — {t('qty_remaining')}:{' '}
              <bdi dir="ltr">{formatInt(item.qty)}</bdi> / {t('min_stock')}:{' '}
              <bdi dir="ltr">{formatInt(minStockOf(item))}</bdi>
            </span>
            {onRequestReorder && (
              <ReorderButton
                item={item}
                label={t('send_to_purchasing')}
                testId={`inv-reorder-${item.id}`}
                onRequestReorder={onRequestReorder}
              />
            )}
          </li>
        ))}
      </ul>
      {pager.pages > 1 && <Pager id="inv-low" {...pager} />}
    </>
  )
}
