import type { RankedItem } from '../../reports/series'
import { EmptyNote } from '../EmptyNote'
import { OneLine } from '../OneLine'
import { colourUpTo, sharePercent } from './chartParts'

interface BarListProps {
  rows: readonly RankedItem[]
  nameOf?: (name: string) => string
  fmt?: (value: number) => string
  empty: string
  /** What the shares are of, when the rows are only a part of it. */
  total?: number
}

export function BarList({ rows, nameOf = name => name, fmt = String, empty, total }: BarListProps) {
  const top = Math.max(0, ...rows.map(({ value }) => value))
  if (top === 0) return <EmptyNote text={empty} />
  const whole = total ?? rows.reduce((sum, { value }) => sum + value, 0)
  return (
    <ul className="grid grid-cols-1 gap-2 text-sm">
      {rows.map(({ name, value }, at) => (
        <li key={name}>
          <div className="flex items-baseline gap-2">
            <OneLine text={nameOf(name)} className="grow text-slate-600" />
            <bdi dir="ltr" className="shrink-0 font-semibold">
              {fmt(value)}
            </bdi>
            <bdi dir="ltr" className="w-9 shrink-0 text-end text-xs text-slate-600">
              {sharePercent(value, whole)}
            </bdi>
          </div>
          <div className="mt-0.5 h-1 overflow-hidden rounded-full bg-slate-100">
            <div
              className="h-full rounded-full"
              style={{ width: `${Math.max(0, (value / top) * 100)}%`, background: colourUpTo(at, 3) }}
            />
          </div>
        </li>
      ))}
    </ul>
  )
}
