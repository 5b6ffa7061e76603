/** "A" for column 1, "AA" for column 27. */
export function columnLetter(column: number): string {
  const last = (column - 1) % 26
  const before = (column - 1 - last) / 26
  return (before ? columnLetter(before) : '') + String.fromCharCode(65 + last)
}

/** A sheet's name as formulas and links write it. */
export const quotedSheet = (name: string): string => `'${name.replaceAll("'", "''")}'`
