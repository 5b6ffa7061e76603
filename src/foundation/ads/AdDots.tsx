import { Pause, Play } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { useLanguage } from '../text/language'
import { adText } from './texts'
import type { useAdSlideIndex } from './useAdSlideIndex'

const STEPS: Record<string, number | undefined> = { ArrowLeft: -1, ArrowRight: 1 }

/** One dot for each ad of a slideshow, and a button that stops it. */
export function AdDots({ slides }: { slides: ReturnType<typeof useAdSlideIndex> }) {
  const { lang } = useLanguage()
  const { i, setI, n, stopped, setStopped } = slides
  if (n < 2) return null

  function step(event: KeyboardEvent<HTMLElement>) {
    const by = STEPS[event.key]
    if (!by) return
    const next = (i + by + n) % n
    setI(next)
    event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]')[next].focus()
  }

  const stopLabel = adText(lang, stopped ? 'play' : 'pause')
  return (
    <div dir="ltr" className="flex items-center rounded-full bg-white/80 px-2 shadow-xs backdrop-blur-sm">
      <div role="tablist" aria-label={adText(lang, 'ads')} onKeyDown={step} className="flex">
        {Array.from({ length: n }, (_, position) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its position
            key={position}
            type="button"
            role="tab"
            aria-label={String(position + 1)}
            aria-selected={position === i}
            tabIndex={position === i ? 0 : -1}
            data-testid={`ad-dot-${position}`}
            onClick={() => setI(position)}
            className="group cursor-pointer px-1.5 py-3"
          >
            <span
              className={`block h-2 rounded-full transition-all duration-300 motion-reduce:transition-none ${
                position === i ? 'w-6 bg-brand' : 'w-2 bg-slate-400 group-hover:bg-slate-600'
              }`}
            />
          </button>
        ))}
      </div>
      <button
        type="button"
        aria-label={stopLabel}
        title={stopLabel}
        data-testid="ad-pause"
        onClick={() => setStopped(!stopped)}
        className="cursor-pointer p-2 text-slate-600 hover:text-brand"
      >
        {stopped ? <Play aria-hidden className="size-4" /> : <Pause aria-hidden className="size-4" />}
      </button>
    </div>
  )
}
