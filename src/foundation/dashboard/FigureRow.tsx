import { ChartColumn, ChevronDown } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { cardCls } from '../kit/theme'
import { listSummaryText } from '../lists/texts'
import { useLanguage } from '../text/language'
import { DetailCard } from './DetailCard'
import type { KpiItem } from './KpiGrid'
import { DeltaChip } from './trend'

interface RowFigure extends Omit<KpiItem, 'icon' | 'spark'> {
  /** Where they aren't made of the id. */
  testId?: string
  valueTestId?: string
}

interface FigureRowProps {
  items: RowFigure[]
  /** Unfolds the charts of the list below the figures. */
  charts?: { testId: string; open: boolean; onToggle: () => void }
}

/** What a list comes to, in one slim row above it. Figures that don't fit stand in rows that somebody unfolds. */
export function FigureRow({ items, charts }: FigureRowProps) {
  const { t, lang } = useLanguage()
  const row = useRef<HTMLDivElement>(null)
  const [hasMore, setHasMore] = useState(false)
  const [open, setOpen] = useState(false)

  useLayoutEffect(() => {
    const figures = row.current
    if (!figures || !window.ResizeObserver) return
    const observer = new ResizeObserver(() => {
      const [first, last] = [figures.firstElementChild, figures.lastElementChild]
      if (!(first instanceof HTMLElement && last instanceof HTMLElement)) return
      setHasMore(last.offsetTop > first.offsetTop || figures.scrollWidth > figures.clientWidth)
    })
    // A row as wide as before has no room for figures that came later, or for longer ones.
    for (const one of [figures, ...figures.children]) observer.observe(one)
    return () => observer.disconnect()
  })

  const toggleCls =
    'inline-flex shrink-0 cursor-pointer items-center gap-1 border-s border-slate-200 px-2.5 text-slate-600 text-xs ' +
    'transition-colors hover:text-brand focus-visible:-outline-offset-2 aria-expanded:text-brand'
  const chevron = (unfolded: boolean) => (
    <ChevronDown aria-hidden className={`size-3.5 transition-transform ${unfolded ? 'rotate-180' : ''}`} />
  )
  return (
    <div className={`${cardCls} flex overflow-clip`}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it shows what the keyboard reached, and takes no key itself */}
      <div
        ref={row}
        // Unfolded for good: a row that folds when the focus leaves moves what is being pressed below it.
        onFocus={({ target, currentTarget }) => {
          if (currentTarget.contains(target) && target.offsetTop > currentTarget.clientHeight) setOpen(true)
        }}
        // Where all fit, each column takes what its words need before the rest is shared out.
        className={`relative min-w-0 grow gap-px overflow-clip ${hasMore ? 'flex flex-wrap *:w-min *:grow' : 'grid auto-cols-[minmax(min-content,auto)] grid-flow-col'} ${open ? '' : 'h-11'}`}
      >
        {items.map(({ id, ...item }, at) => (
          <Figure key={id ?? at} id={id ?? String(at)} {...item} />
        ))}
      </div>
      {hasMore && (
        <button
          type="button"
          aria-expanded={open}
          aria-label={t('ss_more')}
          onClick={() => setOpen(!open)}
          className={toggleCls}
        >
          {chevron(open)}
        </button>
      )}
      {charts && (
        <button
          type="button"
          data-testid={charts.testId}
          aria-expanded={charts.open}
          title={listSummaryText(lang, 'charts')}
          onClick={charts.onToggle}
          className={toggleCls}
        >
          <ChartColumn aria-hidden className="size-4" />
          <span className="max-lg:sr-only">{listSummaryText(lang, 'charts')}</span>
          {chevron(charts.open)}
        </button>
      )}
    </div>
  )
}

function Figure({ id, label, value, delta, goodUp = true, sub, warn, onClick, detail, ...tests }: RowFigure) {
  return (
    <DetailCard
      onClick={onClick}
      detail={detail}
      testId={tests.testId ?? `dash-kpi-${id}`}
      className="h-11 min-w-28 px-3.5 py-1 shadow-[0_0_0_1px_var(--color-slate-200)]"
      buttonClassName="transition-colors hover:bg-slate-50 focus-visible:-outline-offset-2"
    >
      <span title={label} className="line-clamp-1 break-all text-slate-600 text-xs leading-4">
        {label}
      </span>
      {/* What has no room beside the figure is left out whole. */}
      <span className="flex h-5 flex-wrap items-baseline gap-x-2 overflow-clip leading-5">
        <bdi
          dir="ltr"
          data-testid={tests.valueTestId}
          className={`whitespace-nowrap font-semibold text-sm lg:text-base ${warn ? 'text-rose-700' : 'text-slate-900'}`}
        >
          {value}
        </bdi>
        <DeltaChip pct={delta} goodUp={goodUp} />
        {sub && (
          <span dir="auto" title={sub} className="whitespace-nowrap text-slate-600 text-xs">
            {sub}
          </span>
        )}
      </span>
    </DetailCard>
  )
}
