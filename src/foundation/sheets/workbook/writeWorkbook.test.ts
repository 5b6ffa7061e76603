import { crc32 as reference } from 'node:zlib'
import ExcelJS from 'exceljs'
import { expect, test } from 'vitest'
import { readFirstSheet } from '../readFirstSheet'
import { crc32, joinedCrc32 } from './crc32'
import type { Sheet, SheetCell, SheetRow } from './sheet'
import { writeWorkbook } from './writeWorkbook'

const sheet = (rows: Iterable<SheetRow>, more: Partial<Sheet> = {}): Sheet => ({
  name: 'Data',
  widths: [],
  rows,
  ...more,
})

async function opened(...sheets: Sheet[]): Promise<ExcelJS.Workbook> {
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load(await (await writeWorkbook(sheets)).arrayBuffer())
  return workbook
}

const day = (date: string) => new Date(`${date}T00:00:00Z`)

test.each<[string, SheetCell, unknown]>([
  ['text that could be a formula', '=1+1', "'=1+1"],
  ['markup, quotes and line ends', ' <a href="x">&amp;\n', ' <a href="x">&amp;\n'],
  ['characters that XML lacks', 'a\u0000b\u001fc\uffffd', 'abcd'],
  ['half of a character', 'a\ud800b', 'a\ufffdb'],
  ['what Excel takes for a character code', '_x0041_', '_x0041_'],
  ['text longer than a cell', 'x'.repeat(32_768), `${'x'.repeat(32_766)}…`],
  ['a day', day('2026-03-15'), day('2026-03-15')],
  ['the first day that all programs agree about', day('1900-03-01'), day('1900-03-01')],
  ['a day before it', day('1899-12-31'), '1899-12-31'],
  ['no day', new Date(Number.NaN), ''],
  ['no number', Number.POSITIVE_INFINITY, ''],
  ['a large number', 1.5e21, 1.5e21],
  ['false', false, false],
  ['a formula', { formula: 'IF(1<2,"a","b")', result: 'a' }, 'a'],
  ['a link', { text: 'Sales "1"', sheet: 'Data' }, 'Sales "1"'],
])('a cell opens with %s', async (_, cell, read) => {
  const looks = cell instanceof Date ? { format: 'yyyy-mm-dd' } : undefined
  const file = await writeWorkbook([sheet([{ cells: ['first', cell], looks }])])
  expect((await readFirstSheet(new File([file], 'a.xlsx')))[0][1] ?? '').toEqual(read)
})

test('many rows stand in their order, told as they are written', async () => {
  const told: number[] = []
  function* rows() {
    for (let row = 1; row <= 9000; row++) yield { cells: [row, `No. ${row}`] }
  }
  const file = await writeWorkbook([sheet([]), sheet(rows(), { name: 'Many' })], {
    onProgress: count => told.push(count),
  })
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load(await file.arrayBuffer())
  const read = workbook.getWorksheet('Many')!
  expect(read.rowCount).toBe(9000)
  const wrong = Array.from({ length: 9000 }, (_, at) => read.getCell(at + 1, 2).value !== `No. ${at + 1}`)
  expect(wrong).not.toContain(true)
  expect(told.length).toBeGreaterThan(1)
  expect(told.at(-1)).toBe(9000)
})

test('looks, merged cells and the logo stand where they belong', async () => {
  const total = { font: { bold: true }, fill: 'FFEAF2FF', format: '0.00', horizontal: 'right' } as const
  const logo = { left: 0, top: 0, width: 70, height: 70 }
  const png = 'data:image/jpeg;base64,iVBORw0KGgo='
  const rows = [
    { cells: ['Title'], looks: total, merged: [1, 3] as [number, number] },
    { cells: [1, 2], looks: [undefined, { ...total }] },
  ]
  const workbook = await opened(
    sheet(rows, { image: { ...logo, source: png } }),
    sheet([], { name: 'Other', image: { ...logo, source: 'data:image/png;base64,R0lGODlh' } }),
  )
  const [first, second] = workbook.worksheets
  expect(first.getCell('C1').master.address).toBe('A1')
  const [merged, plain, own] = ['C1', 'A2', 'B2'].map(address => first.getCell(address).style)
  expect(merged).toMatchObject({ numFmt: '0.00', font: { bold: true }, alignment: { horizontal: 'right' } })
  expect(own).toEqual(merged)
  expect(plain.font?.bold).toBeUndefined()
  expect([first, second].map(one => one.getImages().length)).toEqual([1, 0])
  // A JPEG by its name only.
  expect(workbook.model.media.map(({ extension }) => extension)).toEqual(['png'])
})

test.each([['x'.repeat(32)], ['a/b'], ["'a"], [''], ['DATA']])(
  'no sheet is called %j, which Excel refuses',
  async name => {
    await expect(writeWorkbook([sheet([]), sheet([], { name })])).rejects.toThrow('No name for a sheet')
  },
)

test.each([0, 1, 300, 65_537])(
  'the checksum of a file follows from those of its parts, the last of %i bytes',
  length => {
    const [first, last] = [Buffer.from('parts of a file'), Buffer.alloc(length, 'ab')]
    expect(joinedCrc32(crc32(first), crc32(last), length)).toBe(reference(Buffer.concat([first, last])))
  },
)
