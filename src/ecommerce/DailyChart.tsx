/*
 * Draws one figure per day as an SVG, either as bars or as a line over a tinted area, and hands
 * the same figures to ChartValues as formatted text, because the drawing itself is hidden from
 * assistive technology. Both shapes share one vertical scale, measured up from a base line and set
 * by the highest value. Without rows it ends early in EmptyNote, so the code after that may count
 * on a first and a last day.
 */
import { ChartValues } from '../foundation/charts/ChartValues'
import { EmptyNote } from '../foundation/kit/notices/EmptyNote'
import { formatInt } from '../foundation/text/numbers'

const COLOURS = { violet: '#4A2FE0', emerald: '#10b981' }

/** Of the parts of a whole, which are too many for the shades of one colour. */
export const SLICE_COLOURS = [
  ...[COLOURS.violet, COLOURS.emerald, '#f59e0b', '#ef4444'],
  ...['#06b6d4', '#8b5cf6', '#ec4899', '#64748b'],
]

interface DailyChartProps {
  /** Every day of a period, the oldest first. */
  rows: readonly { day: string; value: number }[]
  shape: 'line' | 'bars'
  colour?: keyof typeof COLOURS
  empty?: string
}

/**
 * Units of the viewBox, not pixels: the svg stretches to its box without keeping proportions. They
 * leave 584 units across and put the base line at 142.
 */
const [WIDTH, HEIGHT, MARGIN] = [600, 150, 8]
const ACROSS = WIDTH - 2 * MARGIN
const BASE = HEIGHT - MARGIN
/**
 * With more days than this the line gets no dots, and so no tooltips either, since those hang on
 * the dots.
 */
const DOTS_UP_TO = 31

/** A figure day by day. Time runs left to right in both languages. */
export function DailyChart({ rows, shape, colour = shape === 'bars' ? 'emerald' : 'violet', empty }: DailyChartProps) {
  const drawn = COLOURS[colour]
  if (rows.length === 0) return <EmptyNote text={empty} />
  // At least 1, so that a period of nothing but zeros isn't divided by zero; the caption then
  // reads 1 as its maximum.
  const top = Math.max(1, ...rows.map(({ value }) => value))
  // The highest value fills 134 units. With a top of 200, a value of 50 is 33.5 high and ends at y
  // 108.5.
  const high = (value: number) => (value / top) * (BASE - MARGIN)
  const tip = ({ day, value }: (typeof rows)[number]) => <title>{`${day}: ${formatInt(value)}`}</title>

  // Each bar gives up one unit on either side as a gap: 4 rows make slots of 146, with bars 144
  // wide, the first at x 9.
  const slot = ACROSS / rows.length
  // The line runs from edge to edge, so n days have n - 1 gaps: 5 days stand 146 apart, from 8 to
  // 592. The divisor stays at 1 for a single day, which would otherwise give 0 / 0 and no valid x.
  const points = rows.map((row, at) => ({
    row,
    x: MARGIN + (at / Math.max(1, rows.length - 1)) * ACROSS,
    y: BASE - high(row.value),
  }))
  const line = points.map(({ x, y }) => `${x},${y}`).join(' ')
  return (
    <div dir="ltr">
      <ChartValues points={rows.map(({ day, value }) => ({ label: day, values: [formatInt(value)] }))} />
      <svg
        aria-hidden
        viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
        preserveAspectRatio="none"
        className="h-36 w-full [&>*]:[vector-effect:non-scaling-stroke]"
      >
        {shape === 'bars' ? (
          rows.map((row, at) => (
            <rect
              key={row.day}
              x={MARGIN + at * slot + 1}
              y={BASE - high(row.value)}
              width={Math.max(1, slot - 2)}
              height={high(row.value)}
              rx={2}
              fill={drawn}
            >
              {tip(row)}
            </rect>
          ))
        ) : (
          <>
            <polygon points={`${MARGIN},${BASE} ${line} ${WIDTH - MARGIN},${BASE}`} fill={drawn} opacity={0.12} />
            <polyline points={line} fill="none" stroke={drawn} strokeWidth={2} strokeLinejoin="round" />
            {rows.length <= DOTS_UP_TO &&
              points.map(({ row, x, y }) => (
                // A line without length and with round ends stays round while the drawing is stretched.
                <path key={row.day} d={`M${x} ${y}h0`} stroke={drawn} strokeWidth={5} strokeLinecap="round">
                  {tip(row)}
                </path>
              ))}
          </>
        )}
      </svg>
      <div className="flex justify-between text-[11px] text-slate-600 leading-5">
        <span>{rows[0].day}</span>
        <span>max {formatInt(top)}</span>
        <span>{rows.at(-1)?.day}</span>
      </div>
    </div>
  )
}
