import { type ReactNode, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import { columnsThatLeave } from './columnsThatLeave'

const SCROLLS = 'overflow-x-auto overflow-y-clip'
/** In older browsers a box that scrolls sideways is all that its headings can stick to. */
const SCROLLS_WITH_HEADINGS = `${SCROLLS} [--page-top:0px]`

/** What shows a state or an alert leaves last, in whatever list: people look for that first. */
function statesLast(leaving: number[], table: HTMLTableElement): number[] {
  const marks = table.querySelectorAll('tbody :is([data-badge], [role="switch"])')
  const states = new Set([...marks].map(mark => mark.closest<HTMLTableCellElement>('tr > *')?.cellIndex))
  return leaving.toSorted((a, b) => Number(states.has(a)) - Number(states.has(b)))
}

interface TableBoxProps {
  className: string
  children: ReactNode
  /** The places of the columns that can leave where there isn't room for all, the least important first. */
  leaving?: number[]
  /** Whether they are periods, of which none may be missed between two others. */
  periods?: boolean
  /** Hears how many of them have left. */
  onLeft?: (columns: number) => void
  /** Whether what can be done with a row stands in a menu, and the way to change that. */
  folded?: boolean
  onFold?: (folded: boolean) => void
}

/**
 * Around a table of records. It shows whole columns or none, and scrolls sideways only where even the important ones
 * don't fit, so that headings stay in view of the page.
 */
export function TableBox(props: TableBoxProps) {
  const { className, children, leaving = [], periods, onLeft, folded = false, onFold } = props
  const box = useRef<HTMLDivElement>(null)
  const hiding = useRef<HTMLStyleElement>(null)
  const id = useId()
  const [{ look, scrolls }, setState] = useState({ look: SCROLLS_WITH_HEADINGS, scrolls: false })
  /** How wide the whole table is with its actions side by side. */
  const unfoldedWidth = useRef(0)
  const scrollsCls = useRef('')

  const measure = useEffectEvent(() => {
    const around = box.current
    const table = around?.querySelector('table')
    if (!around || !table || !hiding.current) return
    const room = around.clientWidth
    hiding.current.textContent = ''
    const excess = table.offsetWidth - room
    if (onFold && !folded && excess > 0) {
      unfoldedWidth.current = table.offsetWidth
      return onFold(true)
    }
    if (onFold && folded && room >= unfoldedWidth.current) return onFold(false)

    const widths = [...(table.tHead?.rows[0]?.cells ?? [])].map(({ offsetWidth }) => offsetWidth)
    const left = excess > 0 ? columnsThatLeave(statesLast(leaving, table), widths, excess, periods) : []
    hiding.current.textContent = left
      .map(at => `[data-box="${id}"] > table > * > tr > :nth-child(${at + 1}):not([colspan]) { display: none }`)
      .join('\n')
    onLeft?.(left.length)

    // Told by the look that it begins with.
    scrollsCls.current ||= getComputedStyle(around).overflowY === 'clip' ? SCROLLS : SCROLLS_WITH_HEADINGS
    const scrolls = table.offsetWidth > room
    const look = scrolls ? scrollsCls.current : 'overflow-clip'
    setState(last => (last.look === look && last.scrolls === scrolls ? last : { look, scrolls }))
  })

  // Other rows, columns or actions take other room. Where nothing is laid out, nothing is too wide.
  useLayoutEffect(() => {
    if (window.ResizeObserver) measure()
  })

  useEffect(() => {
    const around = box.current
    const table = around?.querySelector('table')
    if (!around || !table || !window.ResizeObserver) return
    let frame = 0
    // In the next frame: browsers report an observer that changes what it observes as an error.
    const observer = new ResizeObserver(() => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(measure)
    })
    observer.observe(around)
    observer.observe(table)
    return () => {
      cancelAnimationFrame(frame)
      observer.disconnect()
    }
  }, [])

  return (
    <div
      ref={box}
      data-box={id}
      // Where it scrolls, the arrow keys scroll it once it has the focus.
      tabIndex={scrolls ? 0 : undefined}
      className={`@container relative ${look} ${className}`}
    >
      <style ref={hiding} />
      {children}
    </div>
  )
}
