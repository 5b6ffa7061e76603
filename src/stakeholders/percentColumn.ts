import type { ReportColumn } from '../foundation/lists/table/columns'
import { formatRiyals, num } from '../foundation/text/numbers'

/** 33.33 % is a share that somebody signed: it keeps its hundredths. */
export const percentText = (value: unknown): string => `${formatRiyals(value)}%`

export const percentColumn = <Row extends object>(key: keyof Row & string, label: string): ReportColumn<Row> => ({
  key,
  label,
  type: 'num',
  value: row => num(row[key]),
  render: row => percentText(row[key]),
})
