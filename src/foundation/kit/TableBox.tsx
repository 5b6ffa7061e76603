import { type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'

const SCROLLS = 'overflow-x-auto overflow-y-clip'
/** In older browsers a box that scrolls sideways is all that its headings can stick to. */
const SCROLLS_WITH_HEADINGS = `${SCROLLS} [--page-top:0px]`

interface TableBoxProps {
  className: string
  children: ReactNode
  /** Hears whether the table is wider than the room for it. */
  onScrolls?: (scrolls: boolean) => void
}

/** Around a table of records. It scrolls sideways only where it must, so that headings stay in view of the page. */
export function TableBox({ className, children, onScrolls }: TableBoxProps) {
  const box = useRef<HTMLDivElement>(null)
  const [look, setLook] = useState(SCROLLS_WITH_HEADINGS)
  const tell = useEffectEvent((scrolls: boolean) => onScrolls?.(scrolls))

  useLayoutEffect(() => {
    const around = box.current
    const table = around?.querySelector('table')
    // Where nothing is laid out, nothing is too wide.
    if (!around || !table || !window.ResizeObserver) return
    const scrollsCls = getComputedStyle(around).overflowY === 'clip' ? SCROLLS : SCROLLS_WITH_HEADINGS

    const measure = () => {
      const scrolls = table.offsetWidth > around.clientWidth
      setLook(scrolls ? scrollsCls : 'overflow-clip')
      tell(scrolls)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(around)
    observer.observe(table)
    return () => observer.disconnect()
  }, [])

  return (
    <div ref={box} className={`@container relative ${look} ${className}`}>
      {children}
    </div>
  )
}
