import { type SheetErrorCode, type SheetOptions, type SheetValue, SpreadsheetError, sheetRows } from './sheetRows'

export interface SheetRequest {
  file: File
  options: SheetOptions
}

export type SheetAnswer = { rows: SheetValue[][] } | { done: true } | { code: SheetErrorCode } | { failure: unknown }

const answer = (message: SheetAnswer) => self.postMessage(message)

// The page takes in each message at once, so none may be long.
const ROWS_PER_MESSAGE = 1000

/** Reads a spreadsheet beside the page, which stays usable meanwhile. */
self.onmessage = async ({ data }: MessageEvent<SheetRequest>) => {
  try {
    const rows = await sheetRows(data.file, data.options)
    for (let from = 0; from < rows.length; from += ROWS_PER_MESSAGE) {
      answer({ rows: rows.slice(from, from + ROWS_PER_MESSAGE) })
    }
    answer({ done: true })
  } catch (error) {
    answer(error instanceof SpreadsheetError ? { code: error.code } : { failure: error })
  }
}
