import type { Workbook } from 'exceljs'
import { textOf } from '../text/numbers'
import { harmlessText } from './cellText'
import { downloadFile, XLSX_TYPE } from './download'

type Excel = typeof import('exceljs')

let engine: Promise<Excel> | undefined

/** The workbook engine, fetched when somebody first writes or reads a workbook. */
export function loadExcel(): Promise<Excel> {
  engine ??= import('exceljs').then(module => module.default)
  return engine
}

export async function saveWorkbook(workbook: Workbook, fileName: string): Promise<void> {
  downloadFile(await workbook.xlsx.writeBuffer(), XLSX_TYPE, fileName)
}

/** A name that the workbook's other sheets don't have; it joins the used ones. */
export function uniqueSheetName(wanted: string, used: Set<string>, length = 28): string {
  const allowed = wanted
    .replace(/[\\/?*[\]:]/g, ' ')
    .slice(0, length)
    .replace(/^'+|'+$/g, ' ')
  const base = allowed.trim() ? allowed : 'Sheet'
  // Spreadsheet programs ignore the case of names, and keep one for themselves.
  const taken = new Set(['history', ...[...used].map(name => name.toLowerCase())])
  let name = base
  for (let count = 2; taken.has(name.toLowerCase()); count++) name = `${base.slice(0, 26)} ${count}`
  used.add(name)
  return name
}

/** A sheet without styling: rows of cells below a header row, or records. */
interface PlainSheet {
  name: string
  aoa?: unknown[][]
  rows?: object[]
}

function sheetRows({ aoa, rows = [] }: PlainSheet): unknown[][] {
  if (aoa) return aoa
  if (rows.length === 0) return [[' '], ['']]
  const fields = Object.keys(rows[0])
  return [fields, ...rows.map(row => fields.map(field => Reflect.get(row, field)))]
}

/** Templates and simple lists. */
export async function downloadXlsx(sheets: PlainSheet[], fileName: string): Promise<void> {
  const { Workbook } = await loadExcel()
  const workbook = new Workbook()
  const names = new Set<string>()
  for (const sheet of sheets) {
    const rows = sheetRows(sheet)
    const worksheet = workbook.addWorksheet(uniqueSheetName(sheet.name, names, 31))
    worksheet.addRows(rows.map(row => row.map(cell => (typeof cell === 'string' ? harmlessText(cell) : cell))))
    worksheet.getRow(1).font = { bold: true }
    worksheet.columns.forEach((column, position) => {
      const longest = rows.reduce((length, row) => Math.max(length, textOf(row[position]).length), 0)
      column.width = Math.min(60, Math.max(8, longest + 2))
    })
  }
  await saveWorkbook(workbook, fileName)
}
