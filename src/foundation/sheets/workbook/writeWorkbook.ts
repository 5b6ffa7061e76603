import { Zip, type ZipInputFile } from 'fflate'
import { XLSX_TYPE } from '../download'
import { joinedCrc32 } from './crc32'
import { lookTable } from './lookTable'
import { type PackedPart, type PackedRow, packed } from './packedRows'
import { rowPacker } from './packSheet'
import { pageAnswers } from './pageAnswers'
import { startRowPackers } from './rowPackers'
import type { Sheet, SheetRow, WorkbookOptions } from './sheet'
import { sheetEnd, sheetStart } from './sheetXml'
import { pictureOf, workbookFiles } from './workbookFiles'

const MOST_ROWS = 1_048_576

/** What the page does at a stretch before it answers its user again. */
const PIECE = { rows: 1000, milliseconds: 6 }

/** For each worker, so that it finds its next piece when it has done one. */
const WAITING_PIECES = 2

function* piecesOf(rows: Iterable<SheetRow>, pack: (row: SheetRow) => PackedRow): Generator<PackedRow[]> {
  let piece: PackedRow[] = []
  let started = performance.now()
  for (const row of rows) {
    piece.push(pack(row))
    if (piece.length < PIECE.rows && performance.now() - started < PIECE.milliseconds) continue
    yield piece
    piece = []
    started = performance.now()
  }
  if (piece.length) yield piece
}

/** What the browser takes over at a time; the whole file at its end would hold up the page. */
const HANDED_OVER_BYTES = 2_000_000

/** A ZIP archive whose files are written one after the other, from parts that are compressed already. */
function startArchive() {
  const written: Blob[] = []
  let chunks: Uint8Array<ArrayBuffer>[] = []
  let size = 0
  const handOver = () => {
    written.push(new Blob(chunks))
    chunks = []
    size = 0
  }
  const zip = new Zip((error, chunk) => {
    if (error) throw error
    chunks.push(chunk as Uint8Array<ArrayBuffer>)
    size += chunk.length
    if (size >= HANDED_OVER_BYTES) handOver()
  })
  return {
    addFile(filename: string) {
      const file: ZipInputFile = { filename, size: 0, crc: 0, compression: 8 }
      zip.add(file)
      return {
        add({ bytes, size, crc }: PackedPart) {
          file.crc = joinedCrc32(file.crc, crc, size)
          file.size += size
          file.ondata?.(null, bytes, false)
        },
        /** Parts don't say which is the last; an empty one does. */
        end: () => file.ondata?.(null, new Uint8Array([3, 0]), true),
      }
    },
    end() {
      zip.end()
      handOver()
      return new Blob(written, { type: XLSX_TYPE })
    },
  }
}

/** Spreadsheet programs refuse the whole workbook for one name that they don't allow. */
function checkNames(sheets: Sheet[]): void {
  const names = new Set<string>()
  for (const { name } of sheets) {
    const known = names.has(name.toLowerCase())
    if (known || !/^(?!')[^\\/?*[\]:]{1,31}(?<!')$/.test(name)) throw new Error(`No name for a sheet: "${name}"`)
    names.add(name.toLowerCase())
  }
}

/** Writes a workbook beside the page, which stays usable meanwhile. */
export async function writeWorkbook(sheets: Sheet[], options: WorkbookOptions = {}): Promise<Blob> {
  checkNames(sheets)
  const archive = startArchive()
  const looks = lookTable()
  const pictures = sheets.map(({ image }) => image && pictureOf(image.source))
  const packers = startRowPackers()
  let written = 0

  async function writeSheet(sheet: Sheet, position: number): Promise<void> {
    const file = archive.addFile(`xl/worksheets/sheet${position + 1}.xml`)
    const mergedCells: string[] = []
    file.add(packed(sheetStart(sheet, position === 0)))

    const running: { rows: number; part: Promise<PackedPart> }[] = []
    const takeOldest = async () => {
      const [{ rows, part }] = running.splice(0, 1)
      file.add(await part)
      written += rows
      options.onProgress?.(written)
    }
    let nextRow = 1
    for (const rows of piecesOf(sheet.rows, rowPacker(looks, mergedCells))) {
      if (nextRow + rows.length > MOST_ROWS + 1) throw new Error(`Too many rows for a sheet: "${sheet.name}"`)
      running.push({ rows: rows.length, part: packers.pack(rows, nextRow) })
      nextRow += rows.length
      if (running.length >= packers.count * WAITING_PIECES) await takeOldest()
      await pageAnswers()
    }
    while (running.length) await takeOldest()

    file.add(packed(sheetEnd(sheet, mergedCells, !!pictures[position])))
    file.end()
  }

  function writeFile(name: string, content: string | Uint8Array): void {
    const file = archive.addFile(name)
    file.add(packed(content))
    file.end()
  }

  // Who looks only at the beginning of a file knows a workbook by these.
  for (const [name, content] of Object.entries(workbookFiles(sheets, pictures, options))) writeFile(name, content)
  await pageAnswers()
  try {
    for (const [position, sheet] of sheets.entries()) await writeSheet(sheet, position)
  } finally {
    packers.stop()
  }
  writeFile('xl/styles.xml', looks.xml())
  return archive.end()
}
