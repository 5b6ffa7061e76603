import type { CellValue } from 'exceljs'
import { textOf } from '../text/numbers'
import { harmlessText } from './cellText'
import { type AnyColumn, cellValue, isDataRow, isMissing, isNumericType } from './columns'
import type { ResolvedSection } from './reportSpec'

/** "A" for column 1, "AA" for column 27. */
function columnLetter(column: number): string {
  const last = (column - 1) % 26
  const before = (column - 1 - last) / 26
  return (before ? columnLetter(before) : '') + String.fromCharCode(65 + last)
}

/** A value that was computed or worded already. */
export const givenValue = (value: unknown): CellValue =>
  typeof value === 'number' && Number.isFinite(value) ? value : harmlessText(textOf(value))

export function recordValue(column: AnyColumn, row: object): CellValue {
  const value = cellValue(column, row)
  if (value instanceof Date) return value
  if (!isNumericType(column.type)) return harmlessText(textOf(value))
  return isMissing(value) ? null : givenValue(Number.isFinite(Number(value)) ? Number(value) : value)
}

/**
 * Writes sums as SUBTOTAL formulas. These skip each other, so that a total counts every record once.
 * A sum that its rows don't add up to stays the number that the screen shows, and so do the sums after it.
 */
export function sumFormulas({ columns, rows }: ResolvedSection, firstRow: number, firstColumn: number) {
  const sums = new Map<string, number[]>()
  for (const column of columns) {
    if (!isNumericType(column.type) || column.total !== 'sum') continue
    let sum = 0
    const upTo = rows.map(row => {
      const value = isDataRow(row) && recordValue(column, row)
      sum += typeof value === 'number' ? value : 0
      return sum
    })
    sums.set(column.key, [0, ...upTo])
  }

  /** The sum of the rows before `end`, counted from the nearest of `starts` that gives it. */
  return (column: AnyColumn, value: unknown, starts: number[], end: number): CellValue => {
    const upTo = sums.get(column.key)
    if (!upTo || typeof value !== 'number') return givenValue(value)
    const start = starts.findLast(from => from < end && Math.abs(upTo[end] - upTo[from] - value) < 0.005)
    if (start === undefined) {
      sums.delete(column.key)
      return givenValue(value)
    }
    const letter = columnLetter(firstColumn + columns.indexOf(column))
    return { formula: `SUBTOTAL(9,${letter}${firstRow + start}:${letter}${firstRow + end - 1})`, result: value }
  }
}
