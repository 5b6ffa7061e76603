/** Opaque colours begin with FF: "FF0F52BA". */
export type ArgbColour = string

export interface Line {
  style: 'thin' | 'medium'
  colour: ArgbColour
}

/** How cells look. Make each look once, before the rows: the writer knows it again by its object. */
export interface Look {
  font?: {
    /** In points; 11 when absent. */
    size?: number
    colour?: ArgbColour
    bold?: boolean
    italic?: boolean
    underline?: boolean
    strike?: boolean
  }
  fill?: ArgbColour
  borders?: { left?: Line; right?: Line; top?: Line; bottom?: Line }
  /** A number format, such as "#,##0.00". */
  format?: string
  horizontal?: 'left' | 'center' | 'right'
  vertical?: 'top' | 'middle' | 'bottom'
  wrap?: boolean
  /** Where the text doesn't say its direction by itself. */
  direction?: 'ltr' | 'rtl'
}

/** Without "=". Programs show the result until they calculate anew. */
export interface FormulaCell {
  formula: string
  result: number | string
}

/** A text that leads to the first cell of another sheet. */
export interface LinkCell {
  text: string
  sheet: string
}

/** Texts are written as they are, but never so that a program takes them for a formula. Dates are days, in UTC. */
export type SheetCell = string | number | boolean | Date | null | undefined | FormulaCell | LinkCell

export interface SheetRow {
  /** From the first column on; none in an empty row. */
  cells?: SheetCell[]
  /** One for all cells, or one for each column; these also colour cells without a value. */
  looks?: Look | (Look | undefined)[]
  /** In points. */
  height?: number
  /** Columns that are one cell in this row, counted from 1. */
  merged?: [first: number, last: number]
}

/** A picture over the first cell. */
export interface SheetImage {
  /** A data URL. Whatever isn't a PNG or JPEG picture is left out. */
  source: string
  /** All in pixels; the first two from the corner of the sheet. */
  left: number
  top: number
  width: number
  height: number
}

export interface SheetPage {
  landscape?: boolean
  /** The row that stands on every page, counted from 1. */
  titleRow?: number
  /** With the codes of spreadsheet programs: "&P / &N"; a plain "&" is written "&&". */
  header?: string
  footer?: string
  /** In inches. */
  margins?: { left: number; right: number; top: number; bottom: number; header: number; footer: number }
}

/** A sheet of a workbook, printed on A4 with all its columns on one page. */
export interface Sheet {
  /** At most 31 characters, see `uniqueSheetName`. */
  name: string
  /** The widths of the columns, in characters. */
  widths: number[]
  /**
   * Read once, a piece at a time, while the page stays usable: rows of large tables come from a generator, so that they
   * are never all in memory.
   */
  rows: Iterable<SheetRow>
  tab?: ArgbColour
  rightToLeft?: boolean
  gridLines?: boolean
  /** How many rows stay in place while the rest is scrolled. */
  frozenRows?: number
  /** What can be filtered, header included: "A4:L2000". */
  filter?: string
  page?: SheetPage
  image?: SheetImage
}

export interface WorkbookOptions {
  title?: string
  company?: string
  /** "NAVO ERP" when absent. */
  creator?: string
  /** Hears now and then how many rows of all sheets are written. */
  onProgress?: (rows: number) => void
}
