import { type CardAction, DetailCard } from './DetailCard'
import { FittingFigure } from './FittingFigure'

interface KpiTileProps extends CardAction {
  label: string
  value: string | number
  bad?: boolean
  testId?: string
  valueTestId?: string
  className?: string
}

/** A small figure, for the head of a list. */
export function KpiTile({ label, value, bad = false, valueTestId, className = '', ...action }: KpiTileProps) {
  return (
    <DetailCard
      {...action}
      className={`@container grid min-w-0 gap-0.5 rounded-xl border px-3.5 py-2.5 ${bad ? 'border-rose-300 bg-rose-50' : 'border-slate-200 bg-white'} ${className}`}
      buttonClassName={`transition-colors ${bad ? 'hover:border-rose-400' : 'hover:border-slate-400'}`}
    >
      <span className="text-xs leading-5 text-slate-600">{label}</span>
      <span
        data-testid={valueTestId}
        className={`text-base font-semibold leading-6 sm:text-lg ${bad ? 'text-rose-700' : 'text-slate-900'}`}
      >
        <FittingFigure value={value} />
      </span>
    </DetailCard>
  )
}
