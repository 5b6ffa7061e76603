import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { cardCls, iconTiltCls } from '../kit/theme'
import { type CardAction, DetailCard } from './DetailCard'
import { FittingFigure } from './FittingFigure'

interface KpiTileProps extends CardAction {
  label: string
  value: string | number
  bad?: boolean
  icon?: LucideIcon
  /** Beside the value. */
  beside?: ReactNode
  /** Below it. */
  children?: ReactNode
  testId?: string
  valueTestId?: string
  className?: string
}

/** A key figure on a card of its own. */
export function KpiTile(props: KpiTileProps) {
  const { label, value, bad = false, icon: Icon, beside, children, valueTestId, className = '', ...action } = props
  return (
    <DetailCard
      {...action}
      className={`${cardCls} @container group relative flex min-w-0 flex-col overflow-hidden py-2 ps-4 pe-2.5 ${className}`}
      buttonClassName="transition-shadow hover:shadow-md"
    >
      <span aria-hidden className={`absolute inset-y-0 start-0 w-1 ${bad ? 'bg-rose-600' : 'bg-brand'}`} />
      <span className="flex items-start gap-2">
        <span className="min-w-0 grow text-xs leading-5 text-slate-600">{label}</span>
        {Icon && (
          <span
            className={`hidden size-6 shrink-0 place-content-center rounded-md xl:grid ${iconTiltCls} ${bad ? 'bg-rose-50 text-rose-700' : 'bg-brand-soft text-brand'}`}
          >
            <Icon aria-hidden className="size-4" />
          </span>
        )}
      </span>
      <span className="flex flex-wrap items-center gap-x-2">
        <span
          data-testid={valueTestId}
          className={`text-base font-semibold leading-6 xl:text-lg ${bad ? 'text-rose-700' : 'text-slate-900'}`}
        >
          <FittingFigure value={value} />
        </span>
        {beside}
      </span>
      {children}
    </DetailCard>
  )
}
