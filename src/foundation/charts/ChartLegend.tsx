/*
 * Lists the entries of a chart's legend, each with its colour square, in the reading direction of
 * the language; without a payload the list is empty.
 */
import { useLanguage } from '../text/language'
import { ColourSquare } from './ColourSquare'

interface ChartLegendProps {
  /**
   * Values serve as React keys, so they should differ within a chart.
   */
  payload?: readonly { value?: string; color?: string }[]
}

/** What the colours of a chart stand for: `<Legend content={ChartLegend} />`. */
export function ChartLegend({ payload = [] }: ChartLegendProps) {
  const { dir } = useLanguage()
  return (
    <ul dir={dir} className="flex flex-wrap justify-center gap-x-4 gap-y-1 pt-2 text-slate-600 text-xs leading-5">
      {payload.map(({ value, color }) => (
        <li key={value} className="flex items-center gap-1.5">
          <ColourSquare colour={color} />
          {value}
        </li>
      ))}
    </ul>
  )
}
