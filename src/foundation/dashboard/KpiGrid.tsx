import type { LucideIcon } from 'lucide-react'
import { cardCls, iconTiltCls } from '../kit/theme'
import { unbroken } from '../text/fillTemplate'
import { type CardAction, DetailCard } from './DetailCard'
import { FittingFigure } from './FittingFigure'
import { DeltaChip, MiniSparkline } from './trend'

export interface KpiItem extends CardAction {
  id?: string
  icon: LucideIcon
  label: string
  /** As it is shown. */
  value: string | number
  /** The change against the previous period, in percent. */
  delta?: number | null
  /** False when a rise is bad: spending, late orders. */
  goodUp?: boolean
  sub?: string
  spark?: readonly unknown[]
  warn?: boolean
}

/** The key figures of a dashboard. */
export function KpiGrid({ items }: { items: KpiItem[] }) {
  return (
    <div className="grid grow grid-cols-2 gap-2 sm:gap-3 md:grid-cols-4">
      {items.map((item, at) => (
        <KpiCard key={item.id ?? at} {...item} id={item.id ?? String(at)} />
      ))}
    </div>
  )
}

function KpiCard({ id, icon: Icon, label, value, delta, goodUp = true, sub, spark, warn, onClick, detail }: KpiItem) {
  return (
    <DetailCard
      onClick={onClick}
      detail={detail}
      testId={`dash-kpi-${id}`}
      className={`${cardCls} @container group relative flex min-w-0 flex-col overflow-hidden py-2 ps-4 pe-2.5`}
      buttonClassName="transition-shadow hover:shadow-md"
    >
      <span aria-hidden className={`absolute inset-y-0 start-0 w-1 ${warn ? 'bg-rose-600' : 'bg-brand'}`} />
      <span className="flex items-start gap-2">
        <span className="min-w-0 grow text-xs leading-5 text-slate-600">{label}</span>
        <span
          className={`hidden size-6 shrink-0 place-content-center rounded-md xl:grid ${iconTiltCls} ${warn ? 'bg-rose-50 text-rose-700' : 'bg-brand-soft text-brand'}`}
        >
          <Icon aria-hidden className="size-4" />
        </span>
      </span>
      <span className="flex flex-wrap items-center gap-x-2">
        <span className={`text-base font-semibold leading-6 xl:text-lg ${warn ? 'text-rose-700' : 'text-slate-900'}`}>
          <FittingFigure value={value} />
        </span>
        <DeltaChip pct={delta} goodUp={goodUp} />
      </span>
      {(sub || spark) && (
        <span className="mt-auto flex items-center gap-2">
          {/* Cut to one line, an amount in it would lose its first digits in Arabic. */}
          {sub && (
            <span dir="auto" title={sub} className="line-clamp-2 min-w-0 text-xs leading-5 text-slate-600">
              {unbroken(sub)}
            </span>
          )}
          {spark && (
            <span className="ms-auto max-sm:hidden">
              <MiniSparkline data={spark} color={warn ? '#E11D48' : undefined} />
            </span>
          )}
        </span>
      )}
    </DetailCard>
  )
}
