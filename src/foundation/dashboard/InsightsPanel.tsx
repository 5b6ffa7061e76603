import { EmptyNote } from '../kit/notices/EmptyNote'
import { cardCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { dashboardText } from './texts'

const INSIGHT_TONES: Record<string, { mark: string; look: string }> = {
  good: { mark: '✓', look: 'bg-brand-tint text-brand-dark' },
  info: { mark: 'i', look: 'bg-slate-100 text-slate-700' },
  warn: { mark: '!', look: 'bg-amber-50 text-amber-900' },
  risk: { mark: '!!', look: 'bg-rose-50 text-rose-800' },
}

interface InsightsPanelProps {
  title?: string
  badge?: string
  items: { id: string; tone: string; text: string }[]
  empty?: string
}

/** Sentences that say what the figures around them mean. */
export function InsightsPanel({ title, badge, items, empty }: InsightsPanelProps) {
  const { lang } = useLanguage()
  return (
    <section data-testid="dash-insights" className={`${cardCls} p-4`}>
      <header className="mb-3 flex items-center gap-2.5">
        <span aria-hidden className="grid size-7 shrink-0 place-content-center rounded-lg bg-brand text-sm text-white">
          ✦
        </span>
        <h2 className="min-w-0 grow font-semibold text-slate-900">{title ?? dashboardText(lang, 'insights')}</h2>
        <span className="rounded-full bg-brand-soft px-2.5 text-xs leading-6 text-brand-dark">
          {badge ?? dashboardText(lang, 'insights_badge')}
        </span>
      </header>
      {items.length === 0 ? (
        <EmptyNote text={empty} />
      ) : (
        <ul className="grid gap-2 lg:grid-cols-2">
          {items.map(({ id, tone, text }) => {
            const { mark, look } = INSIGHT_TONES[tone] ?? INSIGHT_TONES.info
            return (
              <li
                key={id}
                data-testid={`insight-${id}`}
                className={`flex gap-2.5 rounded-lg p-3 text-sm leading-6 ${look}`}
              >
                <span className="w-4 shrink-0 text-center font-semibold">{mark}</span>
                <span className="min-w-0 break-words">{text}</span>
              </li>
            )
          })}
        </ul>
      )}
    </section>
  )
}
