import type { RankedItem } from '../charts/series'
import { EmptyNote } from '../kit/notices/EmptyNote'
import { OneLine } from '../kit/OneLine'
import { colourUpTo } from './chartParts'

interface FunnelProps {
  stages: readonly RankedItem[]
  nameOf?: (name: string) => string
  empty?: string
}

export function Funnel({ stages, nameOf = name => name, empty }: FunnelProps) {
  const top = Math.max(0, ...stages.map(({ value }) => value))
  if (top === 0) return <EmptyNote text={empty} />
  return (
    <ol className="grid gap-2 text-sm">
      {stages.map(({ name, value }, at) => (
        <li key={name} className="flex items-center gap-3">
          <OneLine text={nameOf(name)} className="w-28 shrink-0 text-slate-600" />
          <span className="flex grow justify-center">
            <span
              className="grid h-7 min-w-fit place-items-center rounded-md px-1.5"
              style={{ width: `${Math.max(12, (value / top) * 100)}%`, background: colourUpTo(at, 4) }}
            >
              <bdi dir="ltr" className="rounded bg-white px-1.5 text-xs font-semibold leading-5">
                {value}
              </bdi>
            </span>
          </span>
        </li>
      ))}
    </ol>
  )
}
