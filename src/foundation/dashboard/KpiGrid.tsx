import type { LucideIcon } from 'lucide-react'
import { unbroken } from '../text/fillTemplate'
import type { CardAction } from './DetailCard'
import { KpiTile } from './KpiTile'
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

function KpiCard({ id, label, value, icon, delta, goodUp = true, sub, spark, warn, onClick, detail }: KpiItem) {
  return (
    <KpiTile
      label={label}
      value={value}
      icon={icon}
      onClick={onClick}
      detail={detail}
      testId={`dash-kpi-${id}`}
      bad={warn}
      beside={<DeltaChip pct={delta} goodUp={goodUp} />}
    >
      {(sub || spark) && (
        <span className="mt-auto flex items-center gap-2">
          {/* Cut to one line, an amount in it would lose its first digits in Arabic. */}
          {sub && (
            <span title={sub} className="line-clamp-2 min-w-0 text-xs leading-5 text-slate-600">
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
    </KpiTile>
  )
}
