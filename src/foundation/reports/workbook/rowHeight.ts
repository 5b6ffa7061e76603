export const ROW_HEIGHT = 15

/** How high a row must be for a wrapped text, where the spreadsheet program doesn't see to it. */
export function heightOf(text: string, width: number): number {
  if (text.length <= width && !text.includes('\n')) return ROW_HEIGHT
  const lines = text.split('\n').map(line => Math.max(1, Math.ceil(line.length / width)))
  return ROW_HEIGHT * lines.reduce((sum, count) => sum + count, 0)
}
