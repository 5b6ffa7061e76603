import type { ReactNode } from 'react'
import type { RankedItem } from '../charts/series'
import { EmptyNote } from '../kit/notices/EmptyNote'
import { CHART_COLOURS, Legend, sharePercent } from './chartParts'

interface DonutChartProps {
  slices: readonly RankedItem[]
  center: ReactNode
  nameOf: (name: string) => string
  fmt?: (value: number) => string
  empty?: string
  /** What the shares are of, when the slices are only a part of it. */
  total?: number
  /** Those of the slices, where their names have some. */
  colours?: Readonly<Record<string, string>>
  /** In the order of the slices, from the first on again after the last. */
  palette?: readonly string[]
}

export function DonutChart(props: DonutChartProps) {
  const { slices, center, nameOf, fmt = String, empty, total: whole, colours, palette = CHART_COLOURS } = props
  const total = whole ?? slices.reduce((sum, { value }) => sum + value, 0)
  if (total === 0) return <EmptyNote text={empty} />

  const colourOf = (at: number) => colours?.[slices[at].name] ?? palette[at % palette.length]
  let end = 0
  const ring = slices.map(({ value }, at) => {
    const start = end
    end += (value / total) * 100
    return `${colourOf(at)} ${start}% ${end}%`
  })
  if (whole !== undefined) ring.push(`#E2E8F0 ${end}% 100%`)

  return (
    <div className="flex flex-wrap items-center justify-center gap-4">
      <div
        className="grid size-24 shrink-0 place-content-center rounded-full"
        style={{ background: `conic-gradient(${ring.join(', ')})` }}
      >
        <div className="grid size-16 place-content-center rounded-full bg-white p-1 text-center text-sm font-semibold leading-5">
          {center}
        </div>
      </div>
      <Legend
        className="min-w-0 flex-auto"
        items={slices.map(({ name, value }, at) => ({
          label: nameOf(name),
          value: fmt(value),
          share: sharePercent(value, total),
          colour: colourOf(at),
        }))}
      />
    </div>
  )
}
