import { CircleHelp } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { iconBtnCls } from '../foundation/kit/theme'

interface HelpBubbleProps {
  /** Numbers the bubbles of a screen, and names their test ids. */
  n: number
  ar: string
  en: string
}

const seeWhole = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' })

/**
 * A word of help, in both languages at once: for what is read out to somebody else. On narrow screens it is as wide as the
 * positioned element around it.
 */
export function HelpBubble({ n, ar, en }: HelpBubbleProps) {
  const [open, setOpen] = useState(false)
  const frame = useRef<HTMLSpanElement>(null)
  const id = useId()
  const testId = `bubble-${n}`

  useEffect(() => {
    if (!open) return
    function onPress({ target }: MouseEvent) {
      if (!(target instanceof Node && frame.current?.contains(target))) setOpen(false)
    }
    // Before the dialog around hears of it, which would close too.
    function onKey(event: KeyboardEvent) {
      if (event.key !== 'Escape') return
      event.stopPropagation()
      setOpen(false)
    }
    document.addEventListener('mousedown', onPress)
    window.addEventListener('keydown', onKey, true)
    return () => {
      document.removeEventListener('mousedown', onPress)
      window.removeEventListener('keydown', onKey, true)
    }
  }, [open])

  return (
    <span ref={frame} className="inline-block md:relative">
      <button
        type="button"
        data-testid={testId}
        aria-expanded={open}
        aria-describedby={open ? id : undefined}
        aria-label={`Help ${n}`}
        onClick={() => setOpen(!open)}
        className={iconBtnCls}
      >
        <CircleHelp aria-hidden className="size-5" />
      </button>
      {open && (
        <span
          ref={seeWhole}
          id={id}
          role="tooltip"
          data-testid={`${testId}-popover`}
          className="absolute top-full z-20 mt-1 block rounded-xl max-md:inset-x-0 md:start-0 md:w-[22rem] border border-slate-200 bg-white p-4 font-normal text-slate-800 text-sm leading-6 shadow-lg"
        >
          <span lang="ar" dir="rtl" data-testid={`${testId}-ar`} className="block">
            <span aria-hidden>🎈 </span>
            {ar}
          </span>
          <span
            lang="en"
            dir="ltr"
            data-testid={`${testId}-en`}
            className="mt-3 block border-slate-200 border-t pt-3 text-slate-600 text-xs leading-5"
          >
            {en}
          </span>
        </span>
      )}
    </span>
  )
}
