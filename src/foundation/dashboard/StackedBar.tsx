import type { RankedItem } from '../charts/series'
import { EmptyNote } from '../kit/notices/EmptyNote'
import { Legend } from './chartParts'

const COLOURS = ['#4A2FE0', '#7B5CFF', '#F59E9E', '#E11D48']

interface StackedBarProps {
  buckets: readonly RankedItem[]
  nameOf?: (name: string) => string
  fmt?: (value: number) => string
  empty?: string
}

/** The parts of a whole, from the good to the bad: amounts due by their age. */
export function StackedBar({ buckets, nameOf = name => name, fmt = String, empty }: StackedBarProps) {
  const total = buckets.reduce((sum, { value }) => sum + value, 0)
  if (total === 0) return <EmptyNote text={empty} />
  const parts = buckets.map(({ name, value }, at) => ({
    share: (value / total) * 100,
    label: nameOf(name),
    value: fmt(value),
    colour: COLOURS[at % COLOURS.length],
  }))
  return (
    <div className="grid gap-3">
      <div className="flex h-4 overflow-hidden rounded-full bg-slate-100">
        {parts
          .filter(({ share }) => share !== 0)
          .map(({ label, value, share, colour }) => (
            <span key={label} title={`${label}: ${value}`} style={{ width: `${share}%`, background: colour }} />
          ))}
      </div>
      <Legend items={parts.map(({ label, value, colour }) => ({ label, value, colour }))} />
    </div>
  )
}
