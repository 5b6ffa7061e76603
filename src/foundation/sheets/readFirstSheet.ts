/*
 * Reads an uploaded spreadsheet in a worker, so that the page stays responsive, and can turn its
 * rows into records. Name and size are checked before any content is read. The worker may answer
 * in several messages, whose rows are collected until one says that it's done.
 */
import { textOf } from '../text/numbers'
import { MAX_SHEET_BYTES, type SheetOptions, type SheetValue, SpreadsheetError, sheetRows } from './sheetRows'
import type { SheetAnswer, SheetRequest } from './sheetWorker'

function readInWorker(request: SheetRequest): Promise<SheetValue[][]> {
  const worker = new Worker(new URL('./sheetWorker.ts', import.meta.url), { type: 'module' })
  const rows: SheetValue[][] = []
  return new Promise<SheetValue[][]>((resolve, reject) => {
    worker.onerror = event => reject(new Error(event.message || 'sheet worker failed'))
    // An error loses its class on the way out of a worker, so a code is made into a
    // SpreadsheetError again here, for callers that check with instanceof.
    worker.onmessage = ({ data }: MessageEvent<SheetAnswer>) => {
      if ('rows' in data) rows.push(...data.rows)
      else if ('done' in data) resolve(rows)
      else reject('code' in data ? new SpreadsheetError(data.code) : data.failure)
    }
    worker.postMessage(request)
  }).finally(() => worker.terminate())
}

/** The rows of an uploaded spreadsheet. */
export function readFirstSheet(file: File, options: SheetOptions & { asText: true }): Promise<string[][]>
export function readFirstSheet(file: File, options?: SheetOptions): Promise<SheetValue[][]>
export async function readFirstSheet(file: File, options: SheetOptions = {}): Promise<SheetValue[][]> {
  const name = textOf(file.name)
  // Comes before the general check, which would call the old format bad_type and so lose its own
  // message.
  if (/\.xls$/i.test(name)) throw new SpreadsheetError('xls_unsupported')
  if (!/\.(xlsx|csv)$/i.test(name)) throw new SpreadsheetError('bad_type')
  if (file.size > MAX_SHEET_BYTES) throw new SpreadsheetError('too_large')
  // Tests run where there are no workers.
  return typeof Worker === 'undefined' ? sheetRows(file, options) : readInWorker({ file, options })
}

/** A record for each row after the first, which names the fields. No two columns share a name. @spare */
export function aoaToObjects<Value>(rows: Value[][]): Record<string, Value | ''>[] {
  const [headers = [], ...records] = rows
  const names = new Set<string>()
  for (const header of headers) {
    const wanted = textOf(header).trim() || '_'
    let name = wanted
    // "Amount", "Amount", "Amount_2" become "Amount", "Amount_2", "Amount_2_2".
    for (let count = 2; names.has(name); count++) name = `${wanted}_${count}`
    names.add(name)
  }
  // Every header added exactly one name and a Set keeps their order, so positions match the
  // columns. Cells beyond the last header are dropped, and absent ones become ''.
  return records.map(row => Object.fromEntries([...names].map((name, position) => [name, row[position] ?? ''])))
}
