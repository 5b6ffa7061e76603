import type { RankedItem } from '../charts/series'
import { EmptyNote } from '../kit/notices/EmptyNote'
import { OneLine } from '../kit/OneLine'
import { colourUpTo, Figure, Share, sharePercent } from './chartParts'

interface BarListProps {
  /** What stands in place of its share, where a row says more of itself. */
  rows: readonly (RankedItem & { sub?: string })[]
  nameOf?: (name: string) => string
  fmt?: (value: number) => string
  empty?: string
  /** What the shares are of, when the rows are only a part of it. */
  total?: number
}

export function BarList({ rows, nameOf = name => name, fmt = String, empty, total }: BarListProps) {
  const top = Math.max(0, ...rows.map(({ value }) => value))
  if (top === 0 && rows.every(({ sub }) => sub === undefined)) return <EmptyNote text={empty} />
  const whole = total ?? rows.reduce((sum, { value }) => sum + value, 0)
  const figures = rows.map(({ value }) => fmt(value))
  return (
    <ul className="grid grid-cols-[minmax(0,1fr)_auto_auto] gap-x-2 gap-y-2 text-sm">
      {rows.map(({ name, value, sub }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two records can have one name
        <li key={`${at} ${name}`} className="col-span-3 grid grid-cols-subgrid items-baseline">
          <OneLine text={nameOf(name)} className="text-slate-600" />
          <Figure text={fmt(value)} among={figures} />
          {sub === undefined ? (
            <Share text={sharePercent(value, whole)} />
          ) : (
            <span className="text-slate-600 text-xs">{sub}</span>
          )}
          <div className="col-span-3 mt-0.5 h-1 overflow-hidden rounded-full bg-slate-100">
            <div
              className="h-full rounded-full"
              style={{ width: `${Math.max(0, (value / (top || 1)) * 100)}%`, background: colourUpTo(at, 3) }}
            />
          </div>
        </li>
      ))}
    </ul>
  )
}
