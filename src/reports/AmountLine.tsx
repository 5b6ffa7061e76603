import type { ReactNode } from 'react'
import { SAR } from '../foundation/text/numbers'

/** Figures below each other, each with its name. */
export const AmountLines = ({ children }: { children: ReactNode }) => (
  <dl className="grid grid-cols-[1fr_auto] gap-x-3 text-slate-700 text-sm leading-6">{children}</dl>
)

interface AmountLineProps {
  label: string
  amount: number
  look?: string
}

export const AmountLine = ({ label, amount, look = '' }: AmountLineProps) => (
  <div className={`col-span-full grid grid-cols-subgrid items-baseline py-1 ${look}`}>
    <dt>{label}</dt>
    {/* Decimal points stand below each other, in Arabic too. */}
    <dd className="whitespace-nowrap text-right">{SAR(amount)}</dd>
  </div>
)

/** What the figures above come to. */
export const SUM_LOOK = 'border-slate-200 border-t font-semibold text-slate-900'
