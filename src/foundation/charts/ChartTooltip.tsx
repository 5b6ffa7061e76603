import type { ReactNode } from 'react'
import { useLanguage } from '../text/language'
import { SAR } from '../text/numbers'
import { ColourSquare } from './ColourSquare'

interface ChartTooltipProps {
  active?: boolean
  payload?: readonly {
    name?: string | number
    value?: unknown
    color?: string
    /** The data point, whose own colour counts where its series has none. */
    payload?: { fill?: string }
  }[]
  label?: ReactNode
}

/** What a chart shows at the pointer: `<Tooltip content={ChartTooltip} />`. */
export function ChartTooltip({ active, payload = [], label }: ChartTooltipProps) {
  const { dir } = useLanguage()
  if (!active || payload.length === 0) return null
  return (
    <div
      dir={dir}
      className="grid min-w-[170px] grid-cols-[auto_1fr_auto] items-center gap-x-2 gap-y-1.5 rounded-lg border border-slate-200 bg-white px-3 py-2 text-sm shadow-md"
    >
      <p className="col-span-full font-semibold text-slate-900">{label || payload[0].name}</p>
      {payload.map(({ name, value, color, payload: point }) => (
        <p key={name} className="col-span-full grid grid-cols-subgrid items-center text-slate-600">
          <ColourSquare colour={color || point?.fill} />
          <span>{name}</span>
          <bdi dir="ltr" className="whitespace-nowrap ps-3 text-right font-semibold text-slate-900">
            {SAR(value)}
          </bdi>
        </p>
      ))}
    </div>
  )
}
