interface SparklineProps {
  data?: readonly number[]
  width?: number
  height?: number
  color?: string
}

/** The trend of something that should not grow, such as a debt: it turns red when it ends higher than it began. */
export function Sparkline({ data = [], width = 84, height = 26, color = '#4A2FE0' }: SparklineProps) {
  if (data.length < 2) return <span className="text-slate-500">—</span>
  const top = Math.max(0.0001, ...data)
  const bottom = Math.min(0, ...data)
  const points = data.map((value, at) => {
    const x = (at * width) / (data.length - 1)
    const y = height - ((value - bottom) / (top - bottom)) * height
    return `${x.toFixed(1)},${y.toFixed(1)}`
  })
  return (
    <svg
      aria-hidden
      viewBox={`0 0 ${width} ${height}`}
      width={width}
      height={height}
      className="inline-block shrink-0 overflow-visible align-middle"
    >
      <polyline
        points={points.join(' ')}
        fill="none"
        stroke={data[data.length - 1] > data[0] ? '#e11d48' : color}
        strokeWidth={1.8}
        strokeLinejoin="round"
        strokeLinecap="round"
      />
    </svg>
  )
}
