import { Briefcase, CalendarDays, Gavel, Megaphone, PartyPopper, ShieldCheck } from 'lucide-react'
import { useMemo } from 'react'
import type { HubNews } from '../../foundation/collaboration/jsonColumns'
import { useHubToday } from '../../foundation/collaboration/useHubToday'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { buildTickerItems, type TickerItem } from './tickerItems'

const TICKER_ICONS = {
  decree: Gavel,
  compliance: ShieldCheck,
  calendar: CalendarDays,
  job: Briefcase,
  celebration: PartyPopper,
}
const TICKER_LABELS = { job: 'ss_tk_job', celebration: 'ss_tk_celebration' } as const
const SECONDS_A_LETTER = 0.16

/** The news in one line that goes by. It waits under the pointer and the focus, and stands still where motion isn't wanted. */
export function NewsTicker({ news, variant }: { news: HubNews; variant: 'hub' | 'bar' }) {
  const { t, dir, lang } = useLanguage()
  const today = todayISO()
  const items = useMemo(() => buildTickerItems(news, today, lang), [news, today, lang])
  if (items.length === 0) return null

  const letters = items.reduce((sum, { title, body }) => sum + title.length + body.length + 12, 0)
  return (
    <section
      data-testid="ticker"
      data-variant={variant}
      aria-label={t('ann_wall')}
      className={`flex min-w-0 overflow-hidden text-sm ${
        variant === 'hub' ? 'h-8 rounded-lg border border-brand-line bg-white' : 'h-7 rounded-lg bg-brand-tint'
      }`}
    >
      {variant === 'hub' && (
        <span className="flex shrink-0 items-center gap-1.5 bg-brand px-3 font-medium text-white">
          <Megaphone aria-hidden className="size-4" />
          <span className="max-sm:sr-only">{t('ss_tk_title')}</span>
        </span>
      )}
      {/* The focus stops it, and the arrow keys move it where it stands. */}
      <ScrollArea className="group min-w-0 grow [scrollbar-width:none]">
        <div
          data-dir={dir}
          style={{ animationDuration: `${Math.max(20, letters * SECONDS_A_LETTER)}s` }}
          className="flex h-full w-max min-w-[200%] motion-safe:animate-ticker group-focus-within:[animation-play-state:paused] group-hover:[animation-play-state:paused] group-focus:[animation-play-state:paused] motion-reduce:min-w-0"
        >
          <TickerLine items={items} />
          <TickerLine items={items} isCopy />
        </div>
      </ScrollArea>
    </section>
  )
}

/** All of them once. The copy behind it lets the line begin again without a gap. */
function TickerLine({ items, isCopy = false }: { items: TickerItem[]; isCopy?: boolean }) {
  const { t } = useLanguage()
  return (
    <ul
      aria-hidden={isCopy}
      className={`flex shrink-0 grow items-center gap-8 px-4 ${isCopy ? 'motion-reduce:hidden' : ''}`}
    >
      {items.map(({ id, key, kind, title, body }) => {
        const Icon = TICKER_ICONS[kind ?? 'decree']
        const label = kind === 'job' || kind === 'celebration' ? `${t(TICKER_LABELS[kind])}: ` : ''
        return (
          <li
            key={key}
            data-testid={isCopy ? undefined : key.startsWith('ann-') ? `ticker-item-${id}` : `ticker-${key}`}
            className="flex items-center gap-2 whitespace-nowrap text-slate-700"
          >
            <Icon aria-hidden className="size-4 shrink-0 text-brand" />
            <span>
              <strong className="font-semibold text-slate-900">
                {label}
                <bdi>{title}</bdi>
              </strong>
              {body && (
                <>
                  {' — '}
                  <bdi>{body}</bdi>
                </>
              )}
            </span>
          </li>
        )
      })}
    </ul>
  )
}

/** The same above every screen but the hub. */
export function NewsTickerBar() {
  const { today } = useHubToday()
  return today?.news && <NewsTicker news={today.news} variant="bar" />
}
