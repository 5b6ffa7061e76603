import ExcelJS, { type Worksheet } from 'exceljs'
import { expect, test } from 'vitest'
import { harmlessText } from '../lists/table/cellText'
import { type AnyColumn, columnTotals } from '../lists/table/columns'
import type { ReportSection, ReportSpec } from '../paper/reportSpec'
import { ltr } from '../text/ltr'
import { reportFileStem } from './download'
import { readFirstSheet } from './readFirstSheet'
import { reportCsv } from './reportCsv'
import type { SheetOptions } from './sheetRows'
import { buildStyledWorkbook } from './styledWorkbook'
import { uniqueSheetName } from './workbook/names'

const columns: AnyColumn[] = [
  { key: 'name', label: { ar: 'الاسم', en: 'Name' } },
  { key: 'amount', label: 'Amount', type: 'money', total: 'sum' },
]

test.each([
  ['=SUM(A1)', "'=SUM(A1)"],
  ['@cmd', "'@cmd"],
  ['+1+cmd', "'+1+cmd"],
  ['-2+3', "'-2+3"],
  ['\t=1', "'\t=1"],
  ['-1,250.50', '-1,250.50'],
  ['\u2066-1,250.50 SAR\u2069', '-1,250.50 SAR'],
  ['+966 50 123 4567', '+966 50 123 4567'],
  ['a=b', 'a=b'],
  ['\u2066INV-7\u2069 — \u2068نجد\u2069', 'INV-7 — نجد'],
  ['\u2068=SUM(A1)\u2069', "'=SUM(A1)"],
])('a spreadsheet shows %j as text that is found there', (text, written) => {
  expect(harmlessText(text)).toBe(written)
})

test('CSV holds raw values, quoted where a separator or a line end would break them', () => {
  const section: ReportSection = {
    title: 'Sales',
    columns,
    rows: [
      { _group: 'Riyadh' },
      { name: 'Ali, "Sons"', amount: 0.1 + 0.2 },
      { name: 'a;b', amount: 1234567.5 },
      { _subtotal: { amount: 1 } },
      { name: 'two\nlines' },
      { name: '=1+1', amount: -5 },
    ],
    totals: { amount: 7 },
    opening: { label: 'Opening', values: { amount: 5 } },
    closing: { label: 'Closing', values: { name: '' } },
  }
  expect(reportCsv({ title: '', lang: 'en', sections: [section, { columns }] })).toBe(
    [
      '\ufeffSales',
      'Name,Amount',
      'Opening,5',
      'Riyadh',
      '"Ali, ""Sons""",0.3',
      'a;b,1234567.5',
      '"two\nlines",',
      "'=1+1,-5",
      'Total,7',
      ',',
      '',
      'Name,Amount',
      'Total,0',
      '',
    ].join('\r\n'),
  )
})

test.each([
  [' Sales / Q1', 'Sales_Q1'],
  ['تقرير المبيعات', 'تقرير_المبيعات'],
  ['', 'report'],
  ['///', 'report'],
])('%j names the file %s', (name, stem) => {
  expect(reportFileStem(name)).toBe(stem)
})

test('sheet names are ones that spreadsheet programs open', () => {
  const used = new Set<string>()
  const wanted = ['Sales', 'sales', 'Sales', 'a/b', '', ' ', 'History', "'quoted'", 'x'.repeat(40)]
  expect(wanted.map(name => uniqueSheetName(name, used))).toEqual([
    'Sales',
    'sales 2',
    'Sales 3',
    'a b',
    'Sheet',
    'Sheet 2',
    'History 2',
    ' quoted ',
    'x'.repeat(28),
  ])
})

/** What a spreadsheet program gives for a cell when it calculates anew. */
function recalculated(sheet: Worksheet, address: string): unknown {
  const { value, formula } = sheet.getCell(address)
  if (!formula) return value
  const range = /^SUBTOTAL\(9,([A-Z]+)(\d+):\1(\d+)\)$/.exec(formula)
  if (!range) throw new Error(`unknown formula ${formula}`)
  let sum = 0
  for (let row = Number(range[2]); row <= Number(range[3]); row++) {
    const cell = sheet.getCell(`${range[1]}${row}`)
    // Subtotals skip each other.
    if (!cell.formula && typeof cell.value === 'number') sum += cell.value
  }
  return Math.round(sum * 100) / 100
}

async function written(spec: Partial<ReportSpec>): Promise<Worksheet[]> {
  const file = await buildStyledWorkbook({ title: 'Sales', lang: 'en', ...spec })
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load(await file.arrayBuffer())
  return workbook.worksheets
}

/** The table of a sheet: its first cells, and its amounts as formulas and as calculated anew. */
function amounts(sheet: Worksheet) {
  const rows: [label: unknown, formula: string | undefined, value: unknown][] = []
  const [view] = sheet.views
  const header = (view.state === 'frozen' && view.ySplit) || 0
  for (let row = header + 1; row <= sheet.rowCount; row++) {
    rows.push([sheet.getCell(row, 1).value, sheet.getCell(row, 2).formula, recalculated(sheet, `B${row}`)])
  }
  return rows
}

const records = [
  { name: 'Ali', amount: 0.1 },
  { name: 'Noor', amount: 0.2 },
  { name: 'Gulf', amount: 99.7 },
]
const [ali, noor, gulf] = records

test('totals are formulas that give what the screen shows, each record counted once', async () => {
  const rows = [
    { _group: 'Riyadh' },
    ali,
    noor,
    { _subtotal: { amount: 0.3 }, _label: 'Riyadh' },
    { _group: 'Jeddah' },
    gulf,
    { _subtotal: { amount: 99.7 }, _label: 'Jeddah' },
    { _subtotal: { amount: 100 }, _label: 'Both' },
  ]
  const [sheet] = await written({ sections: [{ columns, rows }] })
  expect(amounts(sheet).filter(([, formula]) => formula)).toEqual([
    ['Riyadh', 'SUBTOTAL(9,B6:B7)', 0.3],
    ['Jeddah', 'SUBTOTAL(9,B10:B10)', 99.7],
    ['Both', 'SUBTOTAL(9,B6:B11)', 100],
    ['Total (3)', 'SUBTOTAL(9,B5:B12)', columnTotals(columns, records).amount],
  ])
})

test.each<[string, Partial<ReportSection>, number]>([
  ['some records do not count', { totalWhere: row => row !== gulf }, 0.3],
  ['the total was given and is another one', { totals: { amount: 55 } }, 55],
  ['a subtotal carries more than its rows', { rows: [ali, { _subtotal: { amount: 7 } }, noor] }, 0.3],
  ['fractions of a halala were rounded in each row', { rows: Array(5).fill({ amount: 0.333 }) }, 1.65],
])('a total stays a number when %s', async (_, section, total) => {
  const [sheet] = await written({ sections: [{ columns, rows: records, ...section }] })
  expect(amounts(sheet).at(-1)?.slice(1)).toEqual([undefined, total])
})

test.each([
  ['num', [3, 1200], '#,##0'],
  ['num', [3, 2.5], '#,##0.00'],
  ['qty', [3, 1200], '#,##0'],
  ['qty', [3, 0.018], '#,##0.000'],
] as const)('numbers of the kind "%s" have the same decimals: %j', async (type, quantities, format) => {
  const qty: AnyColumn = { key: 'qty', label: 'Qty', type, total: 'sum' }
  const [sheet] = await written({ sections: [{ columns: [qty], rows: quantities.map(value => ({ qty: value })) }] })
  const cells = [5, 6, 7].map(row => sheet.getCell(row, 1))
  expect(cells.map(({ numFmt }) => numFmt.split(';')[0])).toEqual([format, format, format])
  expect(cells[2].formula).toBe('SUBTOTAL(9,A5:A6)')
})

test.each(['ar', 'en'] as const)('days are days to a spreadsheet, and read as they were written (%s)', async lang => {
  const days = ['2026-12-31', '2028-02-29', '2026-12', '2026-12-31 08:00', '1448-07-12', '—']
  const sections = [{ columns: [{ key: 'due', label: 'Due' }], rows: days.map(due => ({ due })) }]
  const file = new File([await buildStyledWorkbook({ title: '', lang, sections })], 'due.xlsx')
  const read = async (options: SheetOptions = {}) => {
    const cells = (await readFirstSheet(file, options)).map(([due]) => due)
    return cells.slice(cells.indexOf('Due') + 1).slice(0, days.length)
  }
  expect(await read()).toEqual([new Date(days[0]), new Date(days[1]), ...days.slice(2)])
  expect(await read({ asText: true })).toEqual(days)
  const [sheet] = await written({ lang, sections })
  expect(sheet.getCell('A5').numFmt).toBe('yyyy-mm-dd')
  const late = { columns: sections[0].columns, rows: [...Array(300).fill({}), { due: days[0] }] }
  expect((await written({ lang, sections: [late] }))[0].getColumn(1).width).toBe(12)
})

test('a formula finds its column beyond Z', async () => {
  const many: AnyColumn[] = Array.from({ length: 28 }, (_, at) => ({ ...columns[1], key: `c${at + 1}` }))
  const [sheet] = await written({ sections: [{ columns: many, rows: [{ c26: 1, c27: 2, c28: 3 }] }] })
  const totals = sheet.getRow(sheet.rowCount)
  expect([26, 27, 28].map(column => totals.getCell(column).formula)).toEqual([
    'SUBTOTAL(9,Z5:Z5)',
    'SUBTOTAL(9,AA5:AA5)',
    'SUBTOTAL(9,AB5:AB5)',
  ])
})

test('a workbook reads in its language, with one sheet a section and the key figures on the first', async () => {
  const sheets = await written({
    lang: 'ar',
    settings: { company_name: 'A & B', tax_number: '300' },
    period: { from: '2026-01-01' },
    kpis: [1, 2, '-3.00 SAR', 4, 5, 6].map(value => ({ label: `k${value}`, value })),
    sections: [
      { title: 'One', columns, rows: [{ name: '=1', amount: 'n/a' }], index: true },
      { title: 'One', columns },
    ],
  })
  expect(sheets.map(sheet => sheet.name)).toEqual(['One', 'One 2'])
  const [first, second] = sheets
  expect(first.views[0]).toMatchObject({ rightToLeft: true, state: 'frozen', ySplit: 9 })
  expect(first.pageSetup).toMatchObject({ orientation: 'landscape', printTitlesRow: '9:9' })
  expect(first.headerFooter.oddFooter).toContain('&LA && B&C')
  // The column of row numbers is too narrow for one.
  expect(first.getRow(7).values).toEqual([undefined, undefined, 1, 2, '-3.00 SAR'])
  expect(first.getCell('D7').alignment.readingOrder).toBe('ltr')
  expect(first.getRow(10).values).toEqual([undefined, 1, "'=1", 'n/a'])
  expect(first.autoFilter).toBe('B9:C10')
  expect(second.getCell('D3').master.value).toBe('Sales — One')
  expect(second.getRow(6).values).toEqual([undefined, 'الاسم', 'Amount'])
})

test('a workbook says whose account it is, and of which days', async () => {
  const sections = [{ columns, rows: records }]
  const period = { from: '2026-01-01', to: '2026-03-31' }
  const [sheet] = await written({ lang: 'ar', subtitle: `نجد · ${ltr('2026-01-01 → 2026-03-31')}`, period, sections })
  expect(sheet.getCell('A3').value).toBe('نجد · \u200e2026-01-01 → 2026-03-31\u200e')
  expect(sheet.getCell('A4').value).toContain('2026-03-31')
  expect(amounts(sheet).at(-1)).toEqual(['الإجمالي (3)', 'SUBTOTAL(9,B7:B9)', 100])
})

test('a report without sections still opens', async () => {
  const [sheet] = await written({ sections: [], notes: ['None yet'] })
  expect([sheet.name, sheet.getCell('A2').value, sheet.getCell('A5').value]).toEqual(['Sales', 'Sales', 'None yet'])
})
