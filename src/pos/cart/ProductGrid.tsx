import { PackageOpen } from 'lucide-react'
import { type KeyboardEvent, memo, type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import type { InventoryItem } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { Outline } from '../../foundation/kit/screens/Outline'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { priceWithVat } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import type { PosHotkeys } from '../devices/hotkeys'
import type { SaleItem } from '../offlineOutbox/cart'
import { findItemByCode, searchItems } from '../offlineOutbox/items'
import { ItemName } from './ItemName'
import { cartText } from './texts'
import { useSteady } from './useSteady'

const TILES_AT_ONCE = 60

export type GridItem = SaleItem & Pick<InventoryItem, 'min_stock'>

interface ProductGridProps {
  items: readonly GridItem[]
  /** These are only the first of them, and the others are on their way. */
  partial?: boolean
  /** Reads them again, where they couldn't be read. */
  onRetry?: () => void
  /** Gets the chosen item, or null and the text that none was found for. */
  onPick: (item: GridItem | null, text?: string) => void
  searchRef: RefObject<HTMLInputElement | null>
  /** From what quantity on an item without a minimum of its own runs low. */
  lowStock?: number
  keys: PosHotkeys
}

/** What there is to sell. */
export function ProductGrid({ items, partial, onRetry, onPick, searchRef, lowStock = 0, keys }: ProductGridProps) {
  const { t, lang, dir } = useLanguage()
  const [text, setText] = useState('')
  const [wanted, setWanted] = useState('')
  const [count, setCount] = useState(TILES_AT_ONCE)
  const tiles = useRef<HTMLDivElement>(null)

  const categories = useMemo(
    () => [...new Set(items.map(item => item.asset_category ?? ''))].filter(Boolean).sort(),
    [items],
  )
  // The last item of a category can get another one.
  const category = categories.includes(wanted) ? wanted : ''
  const actions = useSteady({ onPick })
  useReadySearch(items)
  const found = useMemo(() => searchItems(items, text, category), [items, text, category])

  function search(next: string) {
    setText(next)
    setCount(TILES_AT_ONCE)
  }

  function pickByKey(event: KeyboardEvent) {
    if (event.key === 'ArrowDown') moveTo(event, tiles.current?.firstElementChild)
    if (event.key !== 'Enter') return
    event.preventDefault()
    if (!text.trim()) return
    const item = findItemByCode(items, text) ?? (found.length === 1 ? found[0] : undefined)
    if (!item) return onPick(null, text)
    onPick(item)
    search('')
  }

  /** Arrow keys lead from tile to tile, and back to the search. Tab leads past all of them at once. */
  function moveByKey(event: KeyboardEvent) {
    const all = [...(tiles.current?.children ?? [])]
    const firstTop = all[0]?.getBoundingClientRect().top
    const columns = all.filter(tile => tile.getBoundingClientRect().top === firstTop).length
    const forward = dir === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
    const steps = { ArrowLeft: -1, ArrowRight: -1, [forward]: 1, ArrowUp: -columns, ArrowDown: columns }
    const place = all.findIndex(tile => tile.matches(':focus')) + (steps[event.key] ?? Number.NaN)
    moveTo(event, place < 0 ? searchRef.current : all[place])
  }

  return (
    <section data-testid="pos-products" className="flex h-full min-h-0 flex-col gap-3">
      <input
        ref={searchRef}
        data-testid="pos-search"
        // biome-ignore lint/a11y/noAutofocus: whoever opens a till begins to sell
        autoFocus
        autoComplete="off"
        aria-label={cartText(lang, 'search')}
        placeholder={`${cartText(lang, 'search_hint')}  (${keys.focus})`}
        value={text}
        onChange={({ target }) => search(target.value)}
        onKeyDown={pickByKey}
        className={`${inputCls} min-h-12 text-base!`}
      />
      {categories.length > 0 && (
        <div>
          <TabBar
            label={cartText(lang, 'categories')}
            testId="pos-category"
            tabs={['', ...categories].map(key => ({ key, label: key || t('all') }))}
            selected={category}
            onSelect={key => {
              setWanted(key)
              setCount(TILES_AT_ONCE)
            }}
          />
        </div>
      )}
      <div className="min-h-0 grow overflow-y-auto lg:overscroll-contain">
        {found.length === 0 && partial && (onRetry ? <NotLoaded id="pos-items" onRetry={onRetry} /> : <Outline />)}
        {found.length === 0 && !partial && (
          <div className="grid justify-items-center gap-2 py-12 text-slate-500 text-sm">
            <PackageOpen aria-hidden className="size-10 text-slate-300" />
            {cartText(lang, 'no_items')}
          </div>
        )}
        {/* biome-ignore lint/a11y/noStaticElementInteractions: its buttons have the focus */}
        <div ref={tiles} onKeyDown={moveByKey} className="grid grid-cols-[repeat(auto-fill,minmax(9rem,1fr))] gap-2">
          {found.slice(0, count).map((item, place) => (
            <ItemTile key={item.id} item={item} isFirst={place === 0} lowStock={lowStock} actions={actions} />
          ))}
        </div>
        {found.length > count && (
          <button
            type="button"
            data-testid="pos-more"
            onClick={() => setCount(count + TILES_AT_ONCE)}
            className={`${secondaryBtnCls} mt-3 min-h-11 w-full`}
          >
            {cartText(lang, 'more')} ({formatInt(found.length - count)})
          </button>
        )}
      </div>
    </section>
  )
}

/** Prepares the search while nothing else happens. The first letter would have to wait for it. */
function useReadySearch(items: readonly GridItem[]): void {
  useEffect(() => {
    let ready = 0
    const preparing = setInterval(() => {
      searchItems(items.slice(ready, ready + 1000), 'x')
      ready += 1000
      if (ready >= items.length) clearInterval(preparing)
    }, 20)
    return () => clearInterval(preparing)
  }, [items])
}

function moveTo(event: KeyboardEvent, element: Element | null | undefined): void {
  if (!(element instanceof HTMLElement)) return
  event.preventDefault()
  element.focus()
}

interface ItemTileProps extends Required<Pick<ProductGridProps, 'lowStock'>> {
  item: GridItem
  isFirst: boolean
  actions: Pick<ProductGridProps, 'onPick'>
}

const ItemTile = memo(function ItemTile({ item, isFirst, lowStock, actions }: ItemTileProps) {
  const { lang } = useLanguage()
  const qty = num(item.qty)
  const isLow = qty <= (num(item.min_stock) || lowStock)
  return (
    <button
      type="button"
      data-testid={`pos-item-${item.code}`}
      tabIndex={isFirst ? 0 : -1}
      onClick={() => actions.onPick(item)}
      className="flex min-h-24 cursor-pointer flex-col justify-between gap-2 rounded-xl border border-slate-200 bg-white p-3 text-start transition-colors hover:border-brand active:bg-brand-soft"
    >
      <ItemName name={item.name} />
      <span className="flex flex-wrap items-center justify-between gap-1">
        <strong className="text-brand-dark text-sm">{SAR(priceWithVat(item.sale_price))}</strong>
        {qty <= 0 ? (
          <Badge tone="risk" text={cartText(lang, 'out')} />
        ) : (
          <Badge tone={isLow ? 'warn' : 'good'} text={formatInt(qty)} />
        )}
      </span>
    </button>
  )
})
