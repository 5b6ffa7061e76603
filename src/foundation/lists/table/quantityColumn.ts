import { formatInt } from '../../text/numbers'
import { type FieldOf, isMissing, type ReportColumn } from './columns'

/** A column of quantities, whose thousandths count: 18 grams of coffee are no 0.02 kg. */
export const quantityColumn = <Row extends object>(key: FieldOf<Row>, label: string): ReportColumn<Row> => {
  const value = (row: Row): unknown => Reflect.get(row, key)
  return {
    key,
    label,
    type: 'num',
    value,
    render: row => (isMissing(value(row)) ? '' : formatInt(value(row))),
  }
}
