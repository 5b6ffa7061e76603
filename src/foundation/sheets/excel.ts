/*
 * Builds plain workbooks and downloads them: each sheet is brought into rows of cells, gets its
 * widths from its longest texts and a bold first row, and goes to the workbook writer.
 */
import { textOf } from '../text/numbers'
import { downloadFile, XLSX_TYPE } from './download'
import { uniqueSheetName } from './workbook/names'
import type { Look, Sheet, SheetCell } from './workbook/sheet'
import { writeWorkbook } from './workbook/writeWorkbook'

/** A sheet without styling: rows of cells below a header row, or records. */
interface PlainSheet {
  name: string
  aoa?: SheetCell[][]
  rows?: object[]
}

function sheetRows({ aoa, rows = [] }: PlainSheet): SheetCell[][] {
  if (aoa) return aoa
  if (rows.length === 0) return [[' '], ['']]
  // The first record alone decides the fields and their order; a key that only later records have
  // isn't written.
  const fields = Object.keys(rows[0])
  return [fields, ...rows.map(row => fields.map(field => Reflect.get(row, field)))]
}

const HEADER: Look = { font: { bold: true } }

/** Templates and simple lists. */
export async function downloadXlsx(sheets: PlainSheet[], fileName: string): Promise<void> {
  // Shared by all sheets of the workbook, so that a repeated name is noticed.
  const names = new Set<string>()
  const written = sheets.map((sheet): Sheet => {
    const rows = sheetRows(sheet)
    const columns = Math.max(...rows.map(row => row.length))
    const widths = Array.from({ length: columns }, (_, position) => {
      const longest = rows.reduce((length, row) => Math.max(length, textOf(row[position]).length), 0)
      // Two characters of room, kept within 8 and 60: a longest text of 20 gives 22, one of 3
      // gives 8.
      return Math.min(60, Math.max(8, longest + 2))
    })
    return {
      name: uniqueSheetName(sheet.name, names, 31),
      widths,
      rows: rows.map((cells, position) => ({ cells, looks: position ? undefined : HEADER })),
    }
  })
  downloadFile(await writeWorkbook(written), XLSX_TYPE, fileName)
}
