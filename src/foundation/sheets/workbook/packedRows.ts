import { Deflate } from 'fflate'
import { harmlessText } from '../../lists/table/cellText'
import { crc32 } from './crc32'
import { columnLetter } from './names'
import type { FormulaCell } from './sheet'
import { xmlText } from './xml'

/** What a cell holds once its look is known: dates are numbers, links are texts. */
export type PackedCell = string | number | boolean | null | FormulaCell

export interface PackedRow {
  cells: PackedCell[]
  /** The number of each cell's look, also of cells behind the last value. */
  looks: number[]
  height?: number
}

/** A part of a file of the archive, compressed so that parts can follow each other. */
export interface PackedPart {
  bytes: Uint8Array<ArrayBuffer>
  /** Of the text before it was compressed. */
  size: number
  crc: number
}

const encoder = new TextEncoder()

function joined(chunks: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(chunks.reduce((length, chunk) => length + chunk.length, 0))
  let at = 0
  for (const chunk of chunks) {
    bytes.set(chunk, at)
    at += chunk.length
  }
  return bytes
}

export function packed(file: string | Uint8Array): PackedPart {
  const content = typeof file === 'string' ? encoder.encode(file) : file
  const chunks: Uint8Array[] = []
  // A higher level takes twice as long for a tenth less; what more memory holds no processor keeps at hand.
  const deflate = new Deflate({ level: 3, mem: 4 }, chunk => chunks.push(chunk))
  deflate.push(content)
  deflate.flush(true)
  return { bytes: joined(chunks), size: content.length, crc: crc32(content) }
}

const LONGEST_TEXT = 32_767

/** A text as a cell may hold it; Excel takes "_x0041_" for an "A". */
function cellText(text: string): string {
  const harmless = harmlessText(text)
  const whole = harmless.length > LONGEST_TEXT ? `${harmless.slice(0, LONGEST_TEXT - 1)}…` : harmless
  return xmlText(whole.includes('_x') ? whole.replace(/_(?=x[\da-f]{4}_)/gi, '_x005F_') : whole)
}

function cellXml(start: string, cell: PackedCell): string {
  switch (typeof cell) {
    case 'number':
      return `${start}><v>${cell}</v></c>`
    case 'string': {
      const space = /^\s|\s$/.test(cell) ? ' xml:space="preserve"' : ''
      return `${start} t="inlineStr"><is><t${space}>${cellText(cell)}</t></is></c>`
    }
    case 'boolean':
      return `${start} t="b"><v>${cell ? 1 : 0}</v></c>`
  }
  if (!cell) return `${start}/>`
  const { formula, result } = cell
  const type = typeof result === 'string' ? ' t="str"' : ''
  return `${start}${type}><f>${xmlText(formula)}</f><v>${xmlText(String(result))}</v></c>`
}

const letters: string[] = []

/** In characters. Browsers take four times as long to encode a text that was put together of many thousands of pieces. */
const ENCODED_AT_ONCE = 8000

/** Some rows of a sheet, ready for the archive. */
export function packedRows(rows: PackedRow[], firstRow: number): PackedPart {
  const encoded: Uint8Array[] = []
  let xml = ''
  let number = firstRow
  for (const { cells, looks, height } of rows) {
    xml += `<row r="${number}"${height ? ` ht="${height}" customHeight="1"` : ''}>`
    const width = Math.max(cells.length, looks.length)
    for (let column = 0; column < width; column++) {
      const cell = cells[column] ?? null
      const look = looks[column] ?? 0
      if (cell === null && look === 0) continue
      letters[column] ??= columnLetter(column + 1)
      xml += cellXml(`<c r="${letters[column]}${number}"${look ? ` s="${look}"` : ''}`, cell)
    }
    xml += '</row>'
    number += 1
    if (xml.length < ENCODED_AT_ONCE) continue
    encoded.push(encoder.encode(xml))
    xml = ''
  }
  return packed(joined([...encoded, encoder.encode(xml)]))
}
