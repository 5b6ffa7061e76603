import { Search } from 'lucide-react'
import { type KeyboardEvent, useId, useState } from 'react'
import { NAV_GROUPS, navGroupLeaves, type ViewKey } from '../../foundation/access/views'
import { useLanguage } from '../../foundation/text/language'
import { navigationText } from './texts'

const MAX_HITS = 8

interface HeaderScreenSearchProps {
  allowedViews: readonly string[]
  onGo: (view: ViewKey) => void
}

/** Finds a screen by its name. */
export function HeaderScreenSearch({ allowedViews, onGo }: HeaderScreenSearchProps) {
  const { t, lang } = useLanguage()
  const [query, setQuery] = useState('')
  const [open, setOpen] = useState(false)
  const list = useId()

  const wanted = query.trim().toLowerCase()
  const hits = !wanted
    ? []
    : NAV_GROUPS.flatMap(group =>
        navGroupLeaves(group, allowedViews).flatMap(key => {
          const label = t(`nav_${key}`)
          return label.toLowerCase().includes(wanted) ? [{ key, label, group: t(group.key) }] : []
        }),
      ).slice(0, MAX_HITS)

  function close() {
    setQuery('')
    setOpen(false)
  }

  function choose(view: ViewKey) {
    close()
    onGo(view)
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape') close()
    if (event.key === 'Enter' && hits.length > 0) choose(hits[0].key)
  }

  return (
    <div data-testid="header-search" className="relative w-56 min-w-24 xl:w-64">
      <Search aria-hidden className="pointer-events-none absolute start-3 top-2.5 size-4 text-slate-500" />
      <input
        type="search"
        role="combobox"
        aria-expanded={open && !!wanted}
        aria-controls={list}
        aria-autocomplete="list"
        aria-label={navigationText(lang, 'search_system')}
        placeholder={`${navigationText(lang, 'search_system')}…`}
        value={query}
        onChange={event => {
          setQuery(event.target.value)
          setOpen(true)
        }}
        onFocus={() => setOpen(true)}
        onBlur={() => setTimeout(() => setOpen(false), 150)}
        onKeyDown={onKeyDown}
        className="w-full rounded-lg border border-slate-200 bg-slate-50 py-2 ps-9 pe-3 text-sm placeholder:text-slate-500 focus:border-brand focus:bg-white focus:outline-hidden focus:ring-3 focus:ring-brand/25"
      />
      {open && wanted && (
        <div className="absolute inset-x-0 top-full z-30 mt-1 overflow-hidden rounded-xl border border-slate-200 bg-white py-1 shadow-lg">
          {hits.length === 0 && (
            <p role="status" className="px-3 py-2 text-sm text-slate-600">
              {navigationText(lang, 'no_screen')}
            </p>
          )}
          <div id={list} role="listbox" aria-label={navigationText(lang, 'screens')} hidden={hits.length === 0}>
            {hits.map(({ key, label, group }, at) => (
              <button
                key={key}
                type="button"
                role="option"
                aria-selected={at === 0}
                tabIndex={-1}
                // The press must not take the focus, or the list would close before the click lands.
                onMouseDown={event => event.preventDefault()}
                onClick={() => choose(key)}
                className="block w-full cursor-pointer px-3 py-1.5 text-start hover:bg-slate-100 aria-selected:bg-brand-tint"
              >
                <span className="block truncate text-sm text-slate-800">{label}</span>
                <span className="block truncate text-xs text-slate-600">{group}</span>
              </button>
            ))}
          </div>
        </div>
      )}
    </div>
  )
}
