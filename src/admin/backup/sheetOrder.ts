import { textOf } from '../../foundation/text/numbers'

/** The rows by the texts of some fields, one after the other. What shares them keeps its order. */
export const sorted = <Row>(rows: Row[], ...fields: (keyof Row)[]): Row[] =>
  [...rows].sort((a, b) => {
    for (const field of fields) {
      const [left, right] = [textOf(a[field]), textOf(b[field])]
      if (left !== right) return left < right ? -1 : 1
    }
    return 0
  })

export const byDate = <Row extends { date: string | null; created_at: string }>(rows: Row[]): Row[] =>
  sorted(rows, 'date', 'created_at')

export const byCodeAndName = <Row extends { code: string | null; name: string }>(rows: Row[]): Row[] =>
  sorted(rows, 'code', 'name')
