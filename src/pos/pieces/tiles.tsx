import type { ReactNode } from 'react'
import { FittingFigure } from '../../foundation/dashboard/FittingFigure'

/** The buttons of a till, large enough for a finger in a hurry. Colours are added. */
export const POS_TOUCH_BUTTON =
  'inline-flex min-h-11 cursor-pointer items-center justify-center gap-2 rounded-xl px-4 font-bold transition ' +
  'motion-safe:not-disabled:active:scale-[0.97] disabled:cursor-not-allowed disabled:opacity-50'

/** Of a button that means it. */
export const POS_SURE = 'bg-rose-700 text-white not-disabled:hover:bg-rose-800'

interface PosStatTileProps {
  label: ReactNode
  value: string
  strong?: boolean
  tid?: string
}

/** A figure to be read at a glance. */
export const PosStatTile = ({ label, value, strong = false, tid }: PosStatTileProps) => (
  <div
    data-testid={tid}
    className={`min-w-0 rounded-xl border px-3 py-2 text-center ${strong ? 'border-brand bg-brand text-white' : 'border-slate-200 bg-white text-slate-900'}`}
  >
    <div className={`text-xs ${strong ? 'text-white' : 'text-slate-600'}`}>{label}</div>
    <div className="@container text-xl font-bold tabular-nums">
      <FittingFigure value={value} />
    </div>
  </div>
)

interface PosSummaryLineProps {
  label: ReactNode
  v: ReactNode
  tid?: string
}

/** One of the sums below a cart. */
export const PosSummaryLine = ({ label, v, tid }: PosSummaryLineProps) => (
  <div className="flex items-baseline justify-between gap-3 text-sm">
    <span className="text-slate-600">{label}</span>
    <strong data-testid={tid} className="tabular-nums text-slate-900">
      {v}
    </strong>
  </div>
)
