import { type LucideIcon, RotateCw, TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { ScrollArea } from '../kit/screens/ScrollArea'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { type ArtKey, hubArt } from './art'

const ICON_LOOKS = {
  requests: 'bg-rose-50 text-rose-700',
  people: 'bg-emerald-50 text-emerald-700',
  news: 'bg-amber-50 text-amber-800',
}

interface HubDataCardProps {
  testId: string
  title: string
  icon: LucideIcon
  /** What the card is about; cards of one kind have icons of one colour. */
  about: keyof typeof ICON_LOOKS
  /** Stands at the end of the header. */
  action?: ReactNode
  /** Of what the card shows, where that comes from the server. */
  state?: { loading: boolean; failed: boolean; retry: () => void }
  children: ReactNode
}

/** A card of the hub. Whatever it holds, it has the same height, so that nothing moves while its content arrives. */
export function HubDataCard({ testId, title, icon: Icon, about, action, state, children }: HubDataCardProps) {
  return (
    <section
      data-testid={testId}
      aria-busy={state?.loading}
      className={`${cardCls} flex h-112 min-w-0 flex-col overflow-hidden`}
    >
      <header className="flex min-h-13 shrink-0 items-center gap-3 px-4 py-2">
        <span className={`grid size-8 shrink-0 place-content-center rounded-lg ${ICON_LOOKS[about]}`}>
          <Icon aria-hidden className="size-4.5" />
        </span>
        <h2 className="min-w-0 grow font-semibold text-slate-900">{title}</h2>
        {action}
      </header>
      <ScrollArea className="min-h-0 grow px-4 pb-4 [scrollbar-width:thin]">
        {state?.loading || state?.failed ? <Unanswered failed={state.failed} onRetry={state.retry} /> : children}
      </ScrollArea>
    </section>
  )
}

export const CardSkeleton = () => (
  <div className="grid gap-3 pt-2 motion-safe:animate-pulse">
    {['w-[90%]', 'w-[76%]', 'w-[62%]', 'w-[48%]'].map(width => (
      <div key={width} className={`h-5 rounded-lg bg-slate-100 ${width}`} />
    ))}
  </div>
)

/** Stands in place of what the server hasn't said yet. */
export function Unanswered({ failed, onRetry }: { failed: boolean; onRetry: () => void }) {
  const { t } = useLanguage()
  if (!failed) return <CardSkeleton />
  return (
    <div role="alert" data-testid="card-error" className="grid justify-items-center gap-3 py-12 text-slate-600 text-sm">
      <TriangleAlert aria-hidden className="size-6 text-amber-600" />
      {t('ss_err_load')}
      <button
        type="button"
        data-testid="card-retry"
        onClick={onRetry}
        className={`${secondaryBtnCls} ${compactBtnCls}`}
      >
        <RotateCw aria-hidden className="size-3.5" />
        {t('ss_retry')}
      </button>
    </div>
  )
}

/** A picture beside words that say the same. */
export const HubArt = ({ name, className }: { name: ArtKey; className: string }) => (
  <img src={hubArt(name)} alt="" className={className} />
)

/** Stands in a card that has nothing to show. */
export const HubEmptyState = ({ text, hint, art }: { text: string; hint?: string; art: ArtKey }) => (
  <div
    data-testid="empty-state"
    className="grid h-full content-center justify-items-center gap-1 px-4 text-balance text-center text-sm text-slate-600"
  >
    <HubArt name={art} className="mb-2 size-20" />
    <p className="font-medium text-slate-800">{text}</p>
    {hint && <p>{hint}</p>}
  </div>
)

interface ShowMoreListProps<Item> {
  items: Item[]
  /** How many are shown at first. */
  limit: number
  testId: string
  children: (item: Item) => ReactNode
}

/** The first of a list, and the rest on demand. */
export function ShowMoreList<Item>({ items, limit, testId, children }: ShowMoreListProps<Item>) {
  const { t } = useLanguage()
  const [isWhole, setWhole] = useState(false)
  return (
    <>
      <div className="divide-y divide-slate-100">{(isWhole ? items : items.slice(0, limit)).map(children)}</div>
      {items.length > limit && (
        <button
          type="button"
          data-testid={testId}
          aria-expanded={isWhole}
          onClick={() => setWhole(!isWhole)}
          className="w-full cursor-pointer rounded-lg py-2 font-medium text-brand text-sm hover:bg-brand-tint"
        >
          {isWhole ? t('ss_show_less') : `${t('ss_show_more')} (${items.length - limit})`}
        </button>
      )}
    </>
  )
}
