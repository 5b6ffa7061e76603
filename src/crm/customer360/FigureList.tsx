import type { ReactNode } from 'react'
import { SAR } from '../../foundation/text/numbers'

interface Figure {
  label: string
  /** An amount in riyals, or a text in its place. */
  value: number | string
  testId: string
  strong?: boolean
}

/** Amounts under each other, each behind what it is. */
export const FigureList = ({ figures, children }: { figures: Figure[]; children?: ReactNode }) => (
  <dl className="grid gap-2 text-sm">
    {children}
    {figures.map(({ label, value, testId, strong }) => (
      <div
        key={testId}
        className={`flex flex-wrap items-baseline justify-between gap-x-4 ${strong ? 'border-slate-200 border-t pt-2 font-semibold' : ''}`}
      >
        <dt className={strong ? 'text-slate-900' : 'text-slate-600'}>{label}</dt>
        <dd data-testid={testId} className="text-slate-900">
          {typeof value === 'number' ? SAR(value) : value}
        </dd>
      </div>
    ))}
  </dl>
)
