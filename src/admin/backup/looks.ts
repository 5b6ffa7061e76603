import type { Line, Look } from '../../foundation/sheets/workbook/sheet'
import { BACKUP_COLOURS } from './sheetSpec'

const { navy, navyDark, azure, ice, zebra, border, head, headLine, total, text, muted, white } = BACKUP_COLOURS

const thin = (colour: string): Line => ({ style: 'thin', colour })
const around = (line: Line) => ({ left: line, right: line, top: line, bottom: line })
const medium: Line = { style: 'medium', colour: navy }
// Arabic stands before English in all texts of a backup, whatever a text begins with.
export const centred = { horizontal: 'center', vertical: 'middle', direction: 'rtl' } as const
const atStart = { horizontal: 'right', vertical: 'middle' } as const

export const bordered = around(thin(border))

const title: Look = { font: { size: 15, bold: true, colour: white }, fill: navy, ...centred, wrap: true }
const heading: Look = { font: { bold: true, colour: white }, fill: navy, borders: bordered, ...centred, wrap: true }

/** What the sheets of a backup have in common. */
export const LOOKS = {
  title,
  about: { font: { size: 10, colour: navyDark }, fill: ice, ...centred, wrap: true },
  columnHead: {
    font: { bold: true, colour: navyDark },
    fill: head,
    borders: { ...around(thin(headLine)), bottom: medium },
    ...centred,
    wrap: true,
  },
  total: {
    font: { bold: true, colour: navyDark },
    fill: total,
    borders: { ...around(thin(headLine)), top: medium, bottom: medium },
    ...atStart,
  },
  record: { font: { size: 10.5, colour: text }, borders: bordered, ...atStart },
  cancelled: { font: { size: 10.5, colour: muted, strike: true }, borders: bordered, ...atStart },
  heading,
  countHeading: { ...heading, fill: azure },
  label: {
    font: { bold: true, colour: navyDark },
    fill: ice,
    borders: bordered,
    ...atStart,
    direction: 'rtl',
    wrap: true,
  },
  value: { borders: bordered, ...atStart, wrap: true },
  words: { borders: bordered, ...atStart, direction: 'rtl', wrap: true },
  note: { font: { colour: muted }, horizontal: 'right', vertical: 'top', direction: 'rtl', wrap: true },
} satisfies Record<string, Look>

/** The look of every second row. */
export const striped = (look: Look): Look => ({ ...look, fill: zebra })
