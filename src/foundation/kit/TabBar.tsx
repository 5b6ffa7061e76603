import type { LucideIcon } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef } from 'react'

interface TabBarProps {
  label: string
  /** A badge shows when it is above 0. */
  tabs: { key: string; label: string; icon?: LucideIcon; badge?: number }[]
  selected: string
  onSelect: (key: string) => void
  /** Each tab's test id is this and its key. */
  testId: string
  /** "line" underlines the selected tab, "block" lifts it: for a bar above another one. */
  look?: 'line' | 'block'
}

const LOOKS = {
  block: {
    bar: 'gap-1 rounded-xl bg-slate-200/60 p-1',
    tab: 'rounded-lg px-3.5 py-2',
    selected: 'bg-white text-brand shadow-xs',
    other: 'text-slate-700 hover:bg-white/60',
  },
  line: {
    bar: 'gap-1 border-b border-slate-200',
    tab: '-mb-px border-b-2 px-3 py-2.5',
    selected: 'border-brand text-brand',
    other: 'border-transparent text-slate-600 hover:border-slate-300 hover:text-slate-900',
  },
}

/** A row of tabs. Arrow keys move between them, Enter opens one. */
export function TabBar({ label, tabs, selected, onSelect, testId, look = 'line' }: TabBarProps) {
  const bar = useRef<HTMLDivElement>(null)
  const { bar: barCls, tab: tabCls, selected: selectedCls, other } = LOOKS[look]
  const entry = tabs.some(({ key }) => key === selected) ? selected : tabs[0]?.key

  // On a phone the bar scrolls, and the tab may have been chosen from elsewhere.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it scrolls whenever another tab is selected
  useEffect(() => {
    bar.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [selected])

  const move = (event: KeyboardEvent<HTMLDivElement>) => {
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')]
    const at = buttons.findIndex(button => button.matches(':focus'))
    const forward = getComputedStyle(event.currentTarget).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
    const next = { ArrowLeft: at - 1, ArrowRight: at - 1, [forward]: at + 1, Home: 0, End: -1 }[event.key]
    if (next === undefined) return
    event.preventDefault()
    buttons.at(next % buttons.length)?.focus()
  }

  return (
    <div ref={bar} role="tablist" aria-label={label} onKeyDown={move} className={`flex overflow-x-auto ${barCls}`}>
      {tabs.map(({ key, label: text, icon: Icon, badge = 0 }) => (
        <button
          key={key}
          type="button"
          role="tab"
          data-testid={`${testId}-${key}`}
          aria-selected={key === selected}
          tabIndex={key === entry ? 0 : -1}
          onClick={() => onSelect(key)}
          className={`inline-flex shrink-0 cursor-pointer items-center gap-2 whitespace-nowrap text-sm font-medium transition-colors focus-visible:-outline-offset-2 ${tabCls} ${key === selected ? selectedCls : other}`}
        >
          {Icon && <Icon aria-hidden className="size-4" />}
          {text}
          {badge > 0 && (
            <span className="min-w-5 rounded-full bg-brand-soft px-1.5 text-center text-xs leading-5 text-brand-dark">
              {badge}
            </span>
          )}
        </button>
      ))}
    </div>
  )
}
