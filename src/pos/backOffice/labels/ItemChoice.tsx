/*
 * Offers the items of a warehouse, narrowed by a search, and hands the picked one on together with
 * its stock there. The warehouse and the set of chosen items belong to the parent; only the search
 * text is kept here. Items pass through two memoised steps, first by warehouse and then by search,
 * so that typing doesn't repeat the first. While items are still loading, placeholder lines take
 * the place of a message that nothing was found.
 */
import { Check } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import type { InventoryItem } from '../../../foundation/backend/schema'
import { barcodeFormat } from '../../../foundation/barcodes/barcodes'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Badge } from '../../../foundation/kit/Badge'
import { EmptyNote } from '../../../foundation/kit/notices/EmptyNote'
import { Outline } from '../../../foundation/kit/screens/Outline'
import { inputCls } from '../../../foundation/kit/theme'
import { SearchBox } from '../../../foundation/lists/filters/SearchBox'
import { placedStock, stockByWarehouse } from '../../../foundation/stock'
import { useLanguage } from '../../../foundation/text/language'
import { formatInt, num } from '../../../foundation/text/numbers'
import { MAIN_WAREHOUSE, shownName } from '../../../foundation/text/storedNames'
import { itemSearch } from '../../../inventory/itemSearch'
import { labelPanelText } from './texts'

/**
 * Limits how many rows are drawn. A list that is already this long also needs no placeholder for
 * items still to come.
 */
const MOST_SHOWN = 40

interface ItemChoiceProps {
  items: InventoryItem[]
  /** How much of each is on its way between branches, by the item's id. */
  travelling: ReadonlyMap<string, number>
  /** The others are still on their way. */
  partial: boolean
  /** Empty for all. */
  warehouse: string
  /**
   * Gets an empty text when all warehouses are picked.
   */
  onWarehouse: (name: string) => void
  chosen: ReadonlySet<string>
  /** `qty` is what lies in the warehouse. */
  onChoose: (item: InventoryItem, qty: number) => void
}

/** Items to print labels for, out of tens of thousands. */
export function ItemChoice({ items, travelling, partial, warehouse, onWarehouse, chosen, onChoose }: ItemChoiceProps) {
  const { lang } = useLanguage()
  const [query, setQuery] = useState('')
  // The field shows each key at once, while the search may lag behind and skip values that are
  // already outdated.
  const sought = useDeferredValue(query)

  // Names come from the items themselves: the warehouse each is assigned to, or the main one if it
  // has none, and those where its stock lies. The set drops repeats, so a warehouse named by many
  // items appears once.
  const warehouses = useMemo(() => {
    const names = items.flatMap(item => [item.warehouse || MAIN_WAREHOUSE, ...Object.keys(stockByWarehouse(item))])
    return [...new Set(names)].sort()
  }, [items])
  // What counts is that the warehouse is listed for the item, not that something lies there: an
  // item with 0 in Jeddah is still offered for Jeddah. Items without a code or name are left out.
  const offered = useMemo(
    () =>
      items.filter(item => item.code && item.name && (!warehouse || Object.hasOwn(stockByWarehouse(item), warehouse))),
    [items, warehouse],
  )
  // Searches only among the offered items, so the limit isn't used up by hits from other
  // warehouses.
  const found = useMemo(() => itemSearch(offered).search(sought, MOST_SHOWN), [offered, sought])

  return (
    <>
      <FieldLabel label={labelPanelText(lang, 'warehouse')}>
        <select
          data-testid="label-wh"
          value={warehouse}
          onChange={({ target }) => onWarehouse(target.value)}
          className={inputCls}
        >
          <option value="">{labelPanelText(lang, 'all_warehouses')}</option>
          {warehouses.map(name => (
            <option key={name} value={name}>
              {shownName(name)}
            </option>
          ))}
        </select>
      </FieldLabel>
      <div className="mb-2 flex *:max-w-none!">
        <SearchBox
          testId="label-search"
          value={query}
          onChange={setQuery}
          placeholder={labelPanelText(lang, 'search')}
        />
      </div>
      {found.length === 0 && !partial && <EmptyNote text={labelPanelText(lang, 'no_match')} />}
      <ul className="-mx-2 max-h-96 overflow-y-auto">
        {found.map(item => {
          // For one warehouse, the amount takes into account what is travelling between branches;
          // for all, the item's own total is used. It is handed on unrounded, and the parent turns
          // it into a count of labels.
          const qty = num(warehouse ? placedStock(item, travelling.get(item.id))[warehouse] : item.qty)
          return (
            <li key={item.id}>
              <button
                type="button"
                data-testid="label-pick"
                onClick={() => onChoose(item, qty)}
                className="flex w-full cursor-pointer items-center gap-3 rounded-lg px-2 py-2 text-start text-sm transition-colors hover:bg-slate-50 pointer-coarse:min-h-11"
              >
                <span className="min-w-0 grow break-words">
                  <bdi className="font-medium text-slate-900">{item.name}</bdi>
                  <span className="flex flex-wrap items-center gap-x-2 text-slate-600">
                    <bdi dir="ltr">{item.code}</bdi>
                    {!barcodeFormat(item.barcode) && <Badge tone="warn" text={labelPanelText(lang, 'no_barcode')} />}
                  </span>
                </span>
                {chosen.has(item.id) && (
                  <Check aria-label={labelPanelText(lang, 'is_chosen')} className="size-4 shrink-0 text-brand" />
                )}
                <bdi dir="ltr" className="shrink-0 text-slate-600">
                  {formatInt(qty)}
                </bdi>
              </button>
            </li>
          )
        })}
        {partial && found.length < MOST_SHOWN && (
          <li>
            <Outline lines={2} />
          </li>
        )}
      </ul>
    </>
  )
}
