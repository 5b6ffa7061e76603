/*
 * Searches the stock as the employee types and hands a tapped item to onPick. Each change of the
 * query starts a timer, and only a pause lets the call go out; the reply then replaces the list.
 * The first search runs with an empty query, soon after mounting.
 */
import { Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { callMobileApi } from '../callMobileApi'
import { SearchField } from '../pieces'
import type { StockItem } from './requestDraft'

/**
 * Milliseconds without typing before a search: three letters typed 100 ms apart make one call, not
 * three.
 */
const PAUSE_MS = 250

/** Finds what the stock has. */
export function StockSearch({ onPick }: { onPick: (item: StockItem) => void }) {
  const [query, setQuery] = useState('')
  const [items, setItems] = useState<StockItem[]>([])

  useEffect(() => {
    let over = false
    const timer = setTimeout(async () => {
      const reply = await callMobileApi<{ items: StockItem[] }>('inventory', { q: query.trim() })
      // A failed reply leaves the earlier results standing.
      if (reply.ok && !over) setItems(reply.items)
    }, PAUSE_MS)
    // Clearing the timer stops a search that has not begun; the flag covers one already under way,
    // whose late reply would otherwise overwrite the results of a newer query.
    return () => {
      over = true
      clearTimeout(timer)
    }
  }, [query])

  return (
    <div className="grid grid-cols-1 gap-2">
      <SearchField label="ابحث في المخزون" testId="stock-search" value={query} onChange={setQuery} />
      <ul className="grid grid-cols-1 max-h-56 gap-1 overflow-y-auto overscroll-contain">
        {items.length === 0 && <li className="p-3 text-center text-sm text-slate-600">لا نتائج.</li>}
        {items.map(item => (
          <li key={item.code}>
            <button
              type="button"
              data-testid="stock-item"
              onClick={() => onPick(item)}
              className="flex min-h-11 w-full items-center gap-2 rounded-xl border border-slate-200 px-3 py-2 text-start"
            >
              <span className="min-w-0 grow">
                <span className="block truncate">{item.name}</span>
                <span className="text-xs text-slate-600">{[item.code, item.uom].filter(Boolean).join(' · ')}</span>
              </span>
              <Plus aria-hidden className="size-5 shrink-0 text-brand" />
            </button>
          </li>
        ))}
      </ul>
    </div>
  )
}
