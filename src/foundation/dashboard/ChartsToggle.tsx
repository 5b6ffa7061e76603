import { ChartColumn, ChevronDown } from 'lucide-react'
import { cardCls } from '../kit/theme'
import { listSummaryText } from '../lists/texts'
import { useLanguage } from '../text/language'

interface ChartsToggleProps {
  testId: string
  open: boolean
  onToggle: () => void
}

/** Unfolds the charts of a list, beside its figures: the list itself comes first. */
export function ChartsToggle({ testId, open, onToggle }: ChartsToggleProps) {
  const { lang } = useLanguage()
  return (
    <button
      type="button"
      data-testid={testId}
      aria-expanded={open}
      title={listSummaryText(lang, 'charts')}
      onClick={onToggle}
      className={`${cardCls} grid shrink-0 cursor-pointer content-center justify-items-center gap-0.5 px-2 text-xs leading-4 text-slate-600 transition-colors hover:border-slate-300 hover:text-brand aria-expanded:text-brand sm:px-3`}
    >
      <ChartColumn aria-hidden className="size-4.5" />
      <span className="max-sm:sr-only">{listSummaryText(lang, 'charts')}</span>
      <ChevronDown aria-hidden className={`size-3.5 transition-transform ${open ? 'rotate-180' : ''}`} />
    </button>
  )
}
