import { ListFilter } from 'lucide-react'
import { createContext, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { secondaryBtnCls } from '../../kit/theme'
import { useMedia } from '../../kit/useMedia'
import { useLanguage } from '../../text/language'
import { reportText } from '../texts'

/** Whether there is no room for the buttons that print a list, so that they stand in a menu. */
export const OutputFolded = createContext(false)

interface ReportToolbarProps {
  controls: ReactNode
  output: ReactNode
  /** Whether the records can be sorted by some column. */
  sorts?: boolean
}

/** What steps back where not all fits into one line: first what prints the list, then its filters. The search stays. */
type Folded = 'nothing' | 'output' | 'filters'
const NEXT: Record<Folded, Folded> = { nothing: 'output', output: 'filters', filters: 'filters' }

const HIDES_FILTERS = '[&>:not([data-stays],.contents)]:hidden [&>.contents>:not([data-stays])]:hidden'

/** A list's controls and, across from them, what prints it, in one line. */
export function ReportToolbar({ controls, output, sorts = true }: ReportToolbarProps) {
  const { lang } = useLanguage()
  const bar = useRef<HTMLDivElement>(null)
  const [folded, setFolded] = useState<Folded>('nothing')
  const [unfolded, setUnfolded] = useState(false)
  /** Whether somebody has chosen by a filter. From then on they take a line of their own rather than go away. */
  const isUsed = useRef(false)

  useLayoutEffect(() => {
    const active = document.activeElement
    if (bar.current?.contains(active) && !active?.closest('[data-stays]')) isUsed.current = true
    if (!bar.current || unfolded || !wraps(bar.current)) return
    setFolded(NEXT[folded])
    if (folded === 'output') setUnfolded(isUsed.current)
  })

  // Another width begins anew.
  const [width, setWidth] = useState(0)
  const [measuredWidth, setMeasuredWidth] = useState(0)
  if (width !== measuredWidth) {
    setMeasuredWidth(width)
    setFolded('nothing')
  }
  useEffect(() => {
    const around = bar.current
    if (!around || !window.ResizeObserver) return
    const observer = new ResizeObserver(() => setWidth(around.clientWidth))
    observer.observe(around)
    return () => observer.disconnect()
  }, [])

  // On a phone it also hides by what the records can be sorted.
  const phone = useMedia('(width < 48rem)', false)
  const hidesFilters = folded === 'filters'
  return (
    <div
      ref={bar}
      className={`flex flex-wrap items-center gap-2 ${hidesFilters && !unfolded ? HIDES_FILTERS : ''} ${hidesFilters ? '[&>.contents>:not([data-stays])]:order-1 [&>:not([data-stays])]:order-1' : ''}`}
    >
      {controls}
      {(hidesFilters || (phone && sorts)) && (
        <button
          type="button"
          data-stays
          data-filters
          aria-expanded={unfolded}
          aria-label={reportText(lang, 'filters')}
          title={reportText(lang, 'filters')}
          onClick={() => setUnfolded(!unfolded)}
          className={`${secondaryBtnCls} aria-expanded:border-brand aria-expanded:text-brand`}
        >
          <ListFilter aria-hidden className="size-4" />
        </button>
      )}
      <OutputFolded value={folded !== 'nothing'}>
        <div data-stays className="ms-auto flex gap-2 empty:hidden">
          {output}
        </div>
      </OutputFolded>
    </div>
  )
}

/** Whether the parts of a bar take several lines, where they should share one. */
function wraps(bar: HTMLElement): boolean {
  const parts = (box: Element): HTMLElement[] =>
    [...box.children].flatMap(part => {
      if (part.matches('.contents')) return parts(part)
      return part instanceof HTMLElement && part.offsetWidth > 0 && !part.matches('[data-own-line], [popover]')
        ? part
        : []
    })
  const middles = parts(bar).map(({ offsetTop, offsetHeight }) => offsetTop + offsetHeight / 2)
  return Math.max(...middles) - Math.min(...middles) > 10
}
