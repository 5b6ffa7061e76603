import type { LookTable } from './lookTable'
import { columnLetter, quotedSheet } from './names'
import type { PackedCell, PackedRow } from './packedRows'
import type { FormulaCell, LinkCell, Look, SheetCell, SheetRow } from './sheet'

const DAY = 86_400_000
/** The number that spreadsheet programs give to 1970-01-01. */
const DAYS_TO_1970 = 25_569
/** 1 March 1900: programs disagree about the days before it. */
const FIRST_DAY = 61

function dateCell(date: Date): PackedCell {
  const days = date.getTime() / DAY + DAYS_TO_1970
  if (Number.isNaN(days)) return null
  return days < FIRST_DAY ? date.toISOString().slice(0, 10) : days
}

/** LibreOffice can't show a link of another kind in Arabic. */
function linkCell({ text, sheet }: LinkCell): FormulaCell {
  const texts = [`#${quotedSheet(sheet)}!A1`, text].map(one => `"${one.replaceAll('"', '""')}"`)
  return { formula: `HYPERLINK(${texts.join()})`, result: text }
}

function packedCell(cell: SheetCell): PackedCell {
  if (typeof cell === 'string') return cell || null
  if (typeof cell === 'number') return Number.isFinite(cell) ? cell : null
  if (typeof cell !== 'object') return cell ?? null
  if (cell instanceof Date) return dateCell(cell)
  return cell && 'sheet' in cell ? linkCell(cell) : cell
}

/** In points. */
const HIGHEST_ROW = 409

/** Makes the rows of a sheet into what the workers take, one after the other, and notes which cells are merged. */
export function rowPacker(looks: LookTable, mergedCells: string[]): (row: SheetRow) => PackedRow {
  const numbers = new WeakMap<(Look | undefined)[], number[]>()
  let rowNumber = 0

  function lookNumbers({ cells = [], looks: given, merged }: SheetRow): number[] {
    if (!given) return []
    if (!Array.isArray(given)) return Array(Math.max(cells.length, merged?.[1] ?? 0)).fill(looks.numberOf(given))
    const known = numbers.get(given) ?? given.map(looks.numberOf)
    numbers.set(given, known)
    return known
  }

  return row => {
    rowNumber += 1
    const { cells = [], merged, height } = row
    if (merged && merged[1] > merged[0]) {
      mergedCells.push(merged.map(column => columnLetter(column) + rowNumber).join(':'))
    }
    return { cells: cells.map(packedCell), looks: lookNumbers(row), height: height && Math.min(height, HIGHEST_ROW) }
  }
}
