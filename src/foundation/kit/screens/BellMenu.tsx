import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { iconBtnCls } from '../theme'

interface BellMenuProps {
  /** Begins the test ids: "-bell", "-btn" and "-count". */
  id: string
  icon: LucideIcon
  label: string
  /** How many things wait. */
  count: number
  children: (close: () => void) => ReactNode
}

/** A sign in the header that tells how much waits, and unfolds it. */
export function BellMenu({ id, icon: Icon, label, count, children }: BellMenuProps) {
  const [open, setOpen] = useState(false)
  const bell = useRef<HTMLDivElement>(null)
  const button = useRef<HTMLButtonElement>(null)
  const menuId = useId()

  useEffect(() => {
    if (!open) return
    const onLeave = (event: Event) => {
      if (event.target instanceof Node && !bell.current?.contains(event.target)) setOpen(false)
    }
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      setOpen(false)
      button.current?.focus()
    }
    document.addEventListener('mousedown', onLeave)
    document.addEventListener('focusin', onLeave)
    document.addEventListener('keydown', onKey)
    return () => {
      document.removeEventListener('mousedown', onLeave)
      document.removeEventListener('focusin', onLeave)
      document.removeEventListener('keydown', onKey)
    }
  }, [open])

  return (
    <div ref={bell} data-testid={`${id}-bell`} className="relative">
      <button
        ref={button}
        type="button"
        data-testid={`${id}-btn`}
        aria-label={label + (count > 0 ? ` (${count})` : '')}
        aria-expanded={open}
        aria-controls={open ? menuId : undefined}
        title={label}
        onClick={() => setOpen(!open)}
        className={`${iconBtnCls} relative`}
      >
        <Icon aria-hidden className="size-5" />
        {count > 0 && (
          <span
            aria-hidden
            data-testid={`${id}-count`}
            className="absolute -end-0.5 -top-0.5 min-w-4 rounded-full bg-rose-700 px-1 text-center text-[11px] leading-4 font-semibold text-white"
          >
            {count}
          </span>
        )}
      </button>
      {open && (
        <section
          id={menuId}
          aria-label={label}
          tabIndex={-1}
          className="z-30 outline-hidden max-h-[70vh] overflow-y-auto border border-slate-200 bg-white px-3 pb-3 text-sm shadow-xl max-sm:fixed max-sm:inset-x-0 max-sm:top-14 sm:absolute sm:end-0 sm:top-full sm:mt-3.5 sm:w-96 sm:rounded-xl"
        >
          {children(() => setOpen(false))}
        </section>
      )}
    </div>
  )
}
