import { createContext, useContext } from 'react'
import { ScrollArea } from '../kit/screens/ScrollArea'
import { useLanguage } from '../text/language'

/** The id of what a chart is called, such as the heading of its card. */
export const ChartTitle = createContext<string | undefined>(undefined)

const CELLS =
  'whitespace-nowrap [&_:is(td,th)]:px-1.5 [&_:is(td,th)]:py-0.5 [&_:is(td,thead_th)]:text-right [&_td]:font-semibold [&_th]:font-normal'

interface ChartValuesProps {
  /** From left to right, each with a value of every kind. */
  points: readonly { label: string; values: readonly string[] }[]
  /** Where there are several. */
  kinds?: readonly string[]
}

/**
 * Says what a chart draws to whoever doesn't see it, and to whoever can't point at it: the values lie over the chart while
 * they have the focus, so that each chart is one stop of the keyboard.
 */
export function ChartValues({ points, kinds = [] }: ChartValuesProps) {
  const { dir } = useLanguage()
  return (
    <ScrollArea className="not-focus-visible:sr-only absolute z-20 max-h-80 max-w-full rounded-lg border border-slate-200 bg-white px-3 py-2 text-sm shadow-md">
      <table dir={dir} aria-labelledby={useContext(ChartTitle)} className={CELLS}>
        {kinds.length > 1 && (
          <thead>
            <tr>
              <td />
              {kinds.map(kind => (
                <th key={kind} scope="col">
                  {kind}
                </th>
              ))}
            </tr>
          </thead>
        )}
        <tbody>
          {points.map(({ label, values }) => (
            <tr key={label}>
              <th scope="row">{label}</th>
              {values.map((value, at) => (
                <td key={kinds[at] ?? at}>
                  <bdi dir="ltr">{value}</bdi>
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </ScrollArea>
  )
}
