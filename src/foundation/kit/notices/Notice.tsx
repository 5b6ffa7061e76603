import { ChevronDown, CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react'
import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { useLanguage } from '../../text/language'

const TONES = {
  info: { look: 'border-brand-line bg-brand-tint text-brand-dark', Icon: Info },
  good: { look: 'border-emerald-200 bg-emerald-50 text-emerald-900', Icon: CircleCheck },
  warn: { look: 'border-amber-300 bg-amber-50 text-amber-950', Icon: TriangleAlert },
  risk: { look: 'border-rose-200 bg-rose-50 text-rose-900', Icon: CircleAlert },
} satisfies Record<string, { look: string; Icon: LucideIcon }>

/** Whether what comes below is more urgent than all that the notices say: then they begin with one line. */
export const BriefNotices = createContext(false)

interface NoticeProps {
  tone: keyof typeof TONES
  title?: ReactNode
  children?: ReactNode
  /** What can be done about it, at the end of the line. */
  action?: ReactNode
  /** "alert" for what interrupts the user, "status" for what follows from their own action. */
  role?: 'alert' | 'status' | 'note'
  testId?: string
  className?: string
}

/** What a screen has to tell beside its records. It stays until its reason is gone; what passes is a toast. */
export function Notice({ tone, title, children, action, role = 'note', testId, className = '' }: NoticeProps) {
  const { t } = useLanguage()
  const { look, Icon } = TONES[tone]
  const brief = useContext(BriefNotices)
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
  return (
    <div
      role={role}
      data-testid={testId}
      className={`flex items-start gap-2.5 rounded-xl border px-3.5 py-1.5 text-sm leading-6 ${look} ${className}`}
    >
      <Icon aria-hidden className="mt-1 size-4 shrink-0" />
      <div ref={words} className={`min-w-0 grow basis-40 break-words ${brief && !open ? 'line-clamp-1' : ''}`}>
        {title && <strong className="block font-semibold">{title}</strong>}
        {children}
      </div>
      {action}
      {(hasMore || open) && (
        <button
          type="button"
          aria-expanded={open}
          aria-label={t('ss_more')}
          onClick={() => setOpen(!open)}
          className="-me-1 grid size-6 shrink-0 cursor-pointer place-content-center rounded-md pointer-coarse:size-8 hover:bg-black/5"
        >
          <ChevronDown aria-hidden className={`size-4 transition-transform ${open ? 'rotate-180' : ''}`} />
        </button>
      )}
    </div>
  )
}
