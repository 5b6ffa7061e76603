import { isMissing } from '../lists/table/columns'
import { num } from '../text/numbers'

/** "▲ 12%"; nothing without a change. */
export const deltaText = (pct: number | null | undefined): string =>
  isMissing(pct) || !pct ? '' : `${pct > 0 ? '▲' : '▼'} ${Math.abs(pct)}%`

/** Whether a change is welcome: a rise of the sales is, a rise of the costs isn't. */
export const isGoodDelta = (pct: number | null | undefined, goodUp: boolean): boolean => num(pct) > 0 === goodUp

interface DeltaChipProps {
  /** The change in percent. */
  pct: number | null | undefined
  goodUp?: boolean
}

export function DeltaChip({ pct, goodUp = true }: DeltaChipProps) {
  const text = deltaText(pct)
  if (!text) return null
  const look = isGoodDelta(pct, goodUp) ? 'bg-brand-tint text-brand' : 'bg-rose-50 text-rose-700'
  return (
    <span dir="ltr" className={`shrink-0 whitespace-nowrap rounded-md px-1.5 py-0.5 text-xs font-medium ${look}`}>
      {text}
    </span>
  )
}

export function MiniSparkline({ data, color = '#4A2FE0' }: { data: readonly unknown[]; color?: string }) {
  const values = data.map(num)
  const low = Math.min(0, ...values)
  const high = Math.max(0, ...values)
  if (values.length < 2 || high === low) return null
  const points = values.map(
    (value, at) => `${(at / (values.length - 1)) * 60},${22 - ((value - low) / (high - low)) * 20}`,
  )
  return (
    <svg aria-hidden viewBox="0 0 60 24" width={60} height={24} className="shrink-0">
      <polyline
        points={points.join(' ')}
        fill="none"
        stroke={color}
        strokeWidth={1.8}
        strokeLinejoin="round"
        strokeLinecap="round"
      />
    </svg>
  )
}
