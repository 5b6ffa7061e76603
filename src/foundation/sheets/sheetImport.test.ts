/*
 * Pins down how spreadsheets are imported: how CSV text is split, which files are refused and with
 * what code, which encodings are understood, and how workbook cells and headers come out. The CSV
 * parser is called directly where a text is enough, while the file cases go through readFirstSheet
 * as an upload would. Workbooks are built in memory with ExcelJS, so the reader meets files that
 * another library wrote.
 */
import ExcelJS from 'exceljs'
import { expect, test } from 'vitest'
import { aoaToObjects, readFirstSheet } from './readFirstSheet'
import { MAX_SHEET_BYTES, MAX_SHEET_ROWS, parseCsv } from './sheetRows'

// In 'a;b;c,d' two semicolons outweigh one comma, so the comma stays in its cell; in 'a;b,c' it's
// one against one, and the comma wins.
test.each<[string, string, string[][]]>([
  ['all line ends', 'a,b\r\nc,d\ne,f\rg', [['a', 'b'], ['c', 'd'], ['e', 'f'], ['g']]],
  [
    'the separator that the first line uses more',
    'a;b;c,d\n1;2;3',
    [
      ['a', 'b', 'c,d'],
      ['1', '2', '3'],
    ],
  ],
  ['commas when the first line has as many of both', 'a;b,c', [['a;b', 'c']]],
  ['quoted separators, quotes and line breaks', '"a,b","say ""hi""\r\nthere"', [['a,b', 'say "hi"\r\nthere']]],
  ['the text behind the mark of UTF-8, without blank lines', '\ufeffa\n\n , \nb\n\n', [['a'], ['b']]],
  ['an empty file', '', []],
])('CSV: %s', (_, text, rows) => {
  expect(parseCsv(text)).toEqual(rows)
})

test('CSV may have as many lines as a sheet, not one more', () => {
  // The parser counts line ends, not rows. A last line without an end therefore still fits, giving
  // one row more than the limit, while its line end is the one that throws.
  const lines = 'a\n'.repeat(MAX_SHEET_ROWS)
  expect(parseCsv(`${lines}b`)).toHaveLength(MAX_SHEET_ROWS + 1)
  expect(() => parseCsv(`${lines}b\n`)).toThrow('too_many_rows')
})

test.each([
  ['old.XLS', 1, 'xls_unsupported'],
  ['notes.txt', 1, 'bad_type'],
  ['', 1, 'bad_type'],
  ['big.csv', MAX_SHEET_BYTES + 1, 'too_large'],
])('a file named "%s" of %i bytes is refused: %s', async (name, size, code) => {
  // Zero bytes will do as content, because name and size are judged before anything is read.
  await expect(readFirstSheet(new File([new Uint8Array(size)], name))).rejects.toMatchObject({ code })
})

test('Arabic CSV is read in either encoding that spreadsheet programs write', async () => {
  // Not valid UTF-8, so the strict decoder throws and the Windows code page is used instead.
  const windows = new Uint8Array([0xe3, 0xc8, 0xe1, 0xdb])
  expect(await readFirstSheet(new File(['\ufeffمبلغ'], 'a.CSV'))).toEqual([['مبلغ']])
  expect(await readFirstSheet(new File([windows], 'a.csv'))).toEqual([['مبلغ']])
})

test('cells of a workbook come as a reader sees them', async () => {
  const workbook = new ExcelJS.Workbook()
  const sheet = workbook.addWorksheet('Statement')
  // Midnight in UTC (month 2 is March), as dates are turned into text by their UTC day; local time
  // could shift it to the day before.
  const date = new Date(Date.UTC(2026, 2, 15))
  sheet.addRows([
    ['Date', 'Amount'],
    [],
    [date, 12.5, true, { richText: [{ text: 'Al ' }, { text: 'Noor' }] }],
    [{ formula: 'B3*2', result: 25 }, { text: 'site', hyperlink: 'https://navo.sa' }, { error: '#N/A' }],
  ])
  const file = new File([await workbook.xlsx.writeBuffer()], 'statement.xlsx')
  // The empty row is gone, short rows are filled up to the widest one, the formula gives its
  // stored result and the error cell counts as empty.
  expect(await readFirstSheet(file)).toEqual([
    ['Date', 'Amount', '', ''],
    [date, 12.5, true, 'Al Noor'],
    [25, 'site', '', ''],
  ])
  expect((await readFirstSheet(file, { asText: true }))[1]).toEqual(['2026-03-15', '12.5', 'true', 'Al Noor'])
  // The name passes the check, so this failure comes from reading the content.
  await expect(readFirstSheet(new File(['no workbook'], 'x.xlsx'))).rejects.toThrow()
})

test('every column of a sheet gets a field of its own', () => {
  // The trimmed second header takes Amount_2, so the column that is really called that has to move
  // on to Amount_2_2.
  const headers = ['Amount', ' Amount ', '', 'Date', 'Amount_2']
  expect(aoaToObjects([headers, ['1', '2', '3', '4', '5'], ['6']])).toEqual([
    { Amount: '1', Amount_2: '2', _: '3', Date: '4', Amount_2_2: '5' },
    { Amount: '6', Amount_2: '', _: '', Date: '', Amount_2_2: '' },
  ])
  expect(aoaToObjects([])).toEqual([])
})
