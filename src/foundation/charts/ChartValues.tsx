import { createContext, useContext } from 'react'

/** The id of what a chart is called, such as the heading of its card. */
export const ChartTitle = createContext<string | undefined>(undefined)

interface ChartValuesProps {
  /** From left to right, each with a value of every kind. */
  points: readonly { label: string; values: readonly string[] }[]
  /** Where there are several. */
  kinds?: readonly string[]
}

/** Says what a chart draws to whoever doesn't see it. */
export function ChartValues({ points, kinds = [] }: ChartValuesProps) {
  return (
    <div className="sr-only">
      <table aria-labelledby={useContext(ChartTitle)}>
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
                <td key={kinds[at] ?? at}>{value}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}
