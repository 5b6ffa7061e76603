import { textOf } from '../../foundation/text/numbers'
import { codeOrder } from '../../foundation/text/order'

/** The rows by the texts of some fields, one after the other. What shares them keeps its order. */
export const sorted = <Row>(rows: Row[], ...fields: (keyof Row)[]): Row[] =>
  [...rows].sort((a, b) => {
    for (const field of fields) {
      const order = codeOrder(textOf(a[field]), textOf(b[field]))
      if (order !== 0) return order
    }
    return 0
  })

export const byDate = <Row extends { date: string | null; created_at: string }>(rows: Row[]): Row[] =>
  sorted(rows, 'date', 'created_at')

export const byCodeAndName = <Row extends { code: string | null; name: string }>(rows: Row[]): Row[] =>
  sorted(rows, 'code', 'name')
