import { useLanguage } from '../text/language'
import { num } from '../text/numbers'

interface GaugeProps {
  /** Percent. */
  value: unknown
  /** Null while there is nothing to measure. */
  label: string | null
  sub?: string
  /** Good from here on up. */
  goodAbove?: number
  /** Good up to here; then `goodAbove` doesn't count. */
  goodBelow?: number
}

const HALF_CIRCLE = 'M14 64A46 46 0 0 1 106 64'

export function Gauge({ value, label, sub, goodAbove = 50, goodBelow }: GaugeProps) {
  const { t } = useLanguage()
  const percent = Math.min(100, Math.max(0, num(value)))
  const good = goodBelow === undefined ? percent >= goodAbove : percent <= goodBelow
  const arc = { d: HALF_CIRCLE, fill: 'none', strokeWidth: 11, strokeLinecap: 'round' } as const
  return (
    <div className="mx-auto max-w-44 text-center">
      <svg viewBox="0 0 120 70" role="img" aria-label={`${Math.round(percent)}%`} className="w-full">
        <path {...arc} stroke="#E8EEF7" />
        {percent > 0 && (
          <path {...arc} stroke={good ? '#4A2FE0' : '#E11D48'} pathLength={100} strokeDasharray={`${percent} 200`} />
        )}
        <text x={60} y={60} textAnchor="middle" fontSize={19} fontWeight={600} fill="#0F172A" direction="ltr">
          {Math.round(percent)}%
        </text>
      </svg>
      <p className="mt-1 text-sm font-medium leading-5">{label ?? t('no_data')}</p>
      {sub && <p className="text-xs leading-5 text-slate-600">{sub}</p>}
    </div>
  )
}
