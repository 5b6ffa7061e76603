import { CartesianGrid, Line, LineChart, ReferenceLine, Tooltip, XAxis, YAxis } from 'recharts'
import { SAR } from '../text/numbers'
import { ChartTooltip } from './ChartTooltip'
import { ChartValues } from './ChartValues'
import { CHART_X_AXIS, CHART_Y_AXIS } from './chartSettings'
import { LtrChart } from './LtrChart'
import { CHART_GRID, CHART_MARGIN } from './MoneyBars'
import { niceTicks } from './niceTicks'

interface NetLineProps {
  name: string
  /** Null where nothing happened: there the line has a gap. */
  periods: readonly { label: string; netPlot: number | null }[]
}

/** What was left of each period. */
export function NetLine({ name, periods }: NetLineProps) {
  const { domain, ticks } = niceTicks(periods.map(({ netPlot }) => netPlot))
  const known = periods.flatMap(({ label, netPlot }) => (netPlot === null ? [] : { label, values: [SAR(netPlot)] }))
  return (
    <>
      <ChartValues points={known} />
      <LtrChart>
        <LineChart accessibilityLayer={false} data={periods} margin={CHART_MARGIN}>
          <CartesianGrid {...CHART_GRID} />
          <XAxis
            dataKey="label"
            interval="equidistantPreserveStart"
            padding={{ left: 24, right: 24 }}
            {...CHART_X_AXIS}
          />
          <YAxis domain={domain} ticks={ticks} {...CHART_Y_AXIS} />
          <ReferenceLine y={0} stroke="#334155" strokeWidth={1.5} />
          <Tooltip content={ChartTooltip} isAnimationActive={false} />
          <Line
            dataKey="netPlot"
            name={name}
            type="linear"
            stroke="#1D3F8F"
            strokeWidth={2.5}
            connectNulls={false}
            isAnimationActive={false}
            dot={NetDot}
          />
        </LineChart>
      </LtrChart>
    </>
  )
}

function NetDot({ cx, cy, value }: { cx?: number; cy?: number; value?: unknown }) {
  if (typeof value !== 'number') return null
  const lost = value < 0
  return (
    <circle
      data-node={lost ? 'loss' : 'profit'}
      cx={cx}
      cy={cy}
      r={5}
      fill={lost ? '#D0566B' : '#4A2FE0'}
      stroke="#fff"
      strokeWidth={2}
    />
  )
}
