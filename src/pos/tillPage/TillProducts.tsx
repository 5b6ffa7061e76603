import { type KeyboardEvent, type ReactNode, type RefObject, useMemo, useState } from 'react'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { inputCls } from '../../foundation/kit/theme'
import { priceWithVat } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { SaleItem } from '../offlineOutbox/cart'
import { searchItems } from '../offlineOutbox/items'
import { tillText } from './texts'
import { canAdd } from './tillItems'

const MOST_TILES = 30

interface TillProductsProps {
  items: readonly SaleItem[]
  available: (item: SaleItem) => number
  onAdd: (item: SaleItem) => void
  /** False when no item has the code. */
  onCode: (text: string) => boolean
  searchRef: RefObject<HTMLInputElement | null>
  /** Lies over the lowest ones. */
  children?: ReactNode
}

/** What the device can sell, by its barcode, its name or a touch. */
export function TillProducts({ items, available, onAdd, onCode, searchRef, children }: TillProductsProps) {
  const { lang } = useLanguage()
  const [text, setText] = useState('')
  const found = useMemo(() => searchItems(items, text).slice(0, MOST_TILES), [items, text])
  const isSoldOut = found.length > 0 && found.every(item => !canAdd(available(item)))

  function addByKey(event: KeyboardEvent) {
    if (event.key !== 'Enter') return
    event.preventDefault()
    if (text.trim() && onCode(text)) setText('')
  }

  return (
    <section className="relative flex min-h-0 flex-col gap-2 md:grow md:basis-0">
      <input
        ref={searchRef}
        data-testid="till-search"
        // biome-ignore lint/a11y/noAutofocus: whoever opens a till begins to sell
        autoFocus
        autoComplete="off"
        enterKeyHint="done"
        aria-label={tillText(lang, 'search')}
        placeholder={tillText(lang, 'search')}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={addByKey}
        // What was looked for last would stand before the next code.
        onFocus={({ target }) => target.select()}
        className={`${inputCls} min-h-12 shrink-0 text-lg!`}
      />
      <div className="min-h-0 grow overflow-y-auto max-md:h-64 md:overscroll-contain">
        {found.length === 0 && <EmptyNote text={tillText(lang, 'none_found')} />}
        {/* The device can't tell a service from goods that are gone. */}
        {isSoldOut && text.trim() && <p className="mb-2 text-slate-600 text-sm">{tillText(lang, 'new_service')}</p>}
        <div className="grid grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-2">
          {found.map(item => (
            <ItemTile key={item.id} item={item} left={available(item)} onAdd={onAdd} />
          ))}
        </div>
      </div>
      {children}
    </section>
  )
}

function ItemTile({ item, left, onAdd }: { item: SaleItem; left: number; onAdd: (item: SaleItem) => void }) {
  const { lang } = useLanguage()
  return (
    <button
      type="button"
      data-testid={`till-item-${item.code}`}
      disabled={!canAdd(left)}
      onClick={() => onAdd(item)}
      className="flex min-h-28 cursor-pointer flex-col rounded-xl border border-slate-200 bg-white p-3 text-start transition-colors not-disabled:hover:border-brand not-disabled:active:bg-brand-soft disabled:cursor-not-allowed disabled:bg-slate-50 disabled:text-slate-500"
    >
      <span className="line-clamp-2 break-words font-semibold leading-5">{item.name}</span>
      <bdi dir="ltr" className="text-slate-500 text-xs">
        {item.code}
      </bdi>
      <span className="mt-auto flex flex-wrap items-baseline justify-between gap-x-2 pt-1.5">
        <strong className="text-base">{SAR(priceWithVat(item.sale_price))}</strong>
        {Number.isFinite(left) && (
          <span className="text-xs">
            {tillText(lang, 'available')}: {formatInt(left)}
          </span>
        )}
      </span>
    </button>
  )
}
