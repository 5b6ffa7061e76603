import type { Look, SheetRow } from './sheet'

export const ROW_HEIGHT = 15

/** How high a row must be for a wrapped text, where the spreadsheet program doesn't see to it. */
export function heightOf(text: string, width: number): number {
  if (text.length <= width && !text.includes('\n')) return ROW_HEIGHT
  const lines = text.split('\n').map(line => Math.max(1, Math.ceil(line.length / width)))
  return ROW_HEIGHT * lines.reduce((sum, count) => sum + count, 0)
}

/** A text across the columns of a sheet, from the first on. */
export function band(text: string, look: Look, widths: number[], height = 0): SheetRow {
  const width = widths.reduce((sum, column) => sum + column, 0)
  // Widths and heights are those of the usual size, 11.
  const scale = Math.max(1, (look.font?.size ?? 11) / 11)
  const needed = scale * heightOf(text.replace(/[\u200e\u200f]/g, ''), width / scale)
  return { cells: [text], looks: look, merged: [1, widths.length], height: Math.max(height, needed) }
}
