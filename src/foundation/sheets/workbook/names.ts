import { withoutMarks } from '../../text/ltr'

/** "A" for column 1, "AA" for column 27. */
export function columnLetter(column: number): string {
  const last = (column - 1) % 26
  const before = (column - 1 - last) / 26
  return (before ? columnLetter(before) : '') + String.fromCharCode(65 + last)
}

/** A sheet's name as formulas and links write it. */
export const quotedSheet = (name: string): string => `'${name.replaceAll("'", "''")}'`

/** A name that the workbook's other sheets don't have; it joins the used ones. */
export function uniqueSheetName(wanted: string, used: Set<string>, length = 28): string {
  const allowed = withoutMarks(wanted)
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
