import { ChevronDown } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useLanguage } from '../../text/language'

/** Words that begin with one line where they are to be brief, and the button that shows the others. */
export function useOneLine(brief: boolean) {
  const { t } = useLanguage()
  const words = useRef<HTMLDivElement>(null)
  const [hasMore, setHasMore] = useState(false)
  const [open, setOpen] = useState(false)

  useEffect(() => {
    const shown = words.current
    if (!brief || !shown || !window.ResizeObserver) return
    const observer = new ResizeObserver(() => setHasMore(shown.scrollHeight > shown.clientHeight + 4))
    observer.observe(shown)
    return () => observer.disconnect()
  }) // other words make its one line no higher
  return {
    words,
    look: brief && !open ? 'line-clamp-1' : '',
    more: brief && (hasMore || open) && (
      <button
        type="button"
        aria-expanded={open}
        aria-label={t('ss_more')}
        onClick={() => setOpen(!open)}
        className="-me-1 grid size-6 shrink-0 cursor-pointer place-content-center rounded-md pointer-coarse:size-8 hover:bg-black/5"
      >
        <ChevronDown aria-hidden className={`size-4 transition-transform ${open ? 'rotate-180' : ''}`} />
      </button>
    ),
  }
}
