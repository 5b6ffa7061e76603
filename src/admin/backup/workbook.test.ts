/*
 * Checks the backup workbook from the outside: stored tables go in as plain rows, the whole
 * workbook is built, and the finished sheets are read back cell by cell. The helpers chain into
 * each other, with table() making the input, sheetOf() building the workbook and picking a sheet,
 * and recordsOf() turning its rows into objects keyed by English header. Expected amounts are
 * worked out by hand from the small inputs. Links between tables rest on the ids that table()
 * gives, which are the places of the rows counted from '0'. One group of cases checks by itself
 * which column names count as secrets.
 */
import { expect, test } from 'vitest'
import type { SheetCell, SheetRow } from '../../foundation/sheets/workbook/sheet'
import { isProtected } from './protectedColumns'
import type { StoredRow, StoredTable, TableStatus } from './readTables'
import { MAIN_BACKUP_TABLES } from './tables'
import { buildBackupWorkbook } from './workbook'

const meta = {
  ...{ company: 'Blue Sea Co.', vatNo: '310122393500003', crNo: '', address: '', phone: '', logo: '' },
  ...{ email: 'owner@company.test', exportedAt: '2026-03-15 10:00:00 (GMT+3)', appVersion: 'v3' },
}

/** A table as it was read; ids and moments are made up. */
function table(rows: Record<string, unknown>[], status: TableStatus = 'ok'): StoredTable {
  // The row is spread last, so a test can set its own id or moment. Otherwise the first row has id
  // '0', which is what supplier_id: '0' or invoice_id: '1' in the tests below refer to.
  const stored = rows.map(
    (row, place): StoredRow => ({ id: `${place}`, created_at: '2026-01-01T22:30:00+00:00', ...row }),
  )
  // Columns are the union over all rows in order of first appearance, so a field that stands in
  // one row alone still gets its column.
  return { columns: [...new Set(stored.flatMap(row => Object.keys(row)))], rows: stored, status }
}

/** The rows of the sheet whose name holds a word. */
function sheetOf(tables: Record<string, StoredTable>, word: string): SheetCell[][] {
  // Each call builds the complete workbook again, so a test that reads three sheets builds it
  // three times and nothing carries over between them.
  const { sheets } = buildBackupWorkbook(new Map(Object.entries(tables)), meta)
  // The first match wins, so the order of the sheets matters: '- Sales' is also part of '2b … -
  // Sales Lines', but the sheet of invoices comes before it.
  const sheet = sheets.find(({ name }) => name.includes(word))
  // A word that is in no sheet name gives an empty list here, and recordsOf then gives no records
  // instead of throwing.
  return Array.from(sheet?.rows ?? [], ({ cells = [] }: SheetRow) => cells)
}

/** Its records by the English halves of their headers, and its totals. */
function recordsOf(tables: Record<string, StoredTable>, word: string) {
  // Three rows stand above the headers, so the headers are row 4 and the first record is row 5.
  // The cell ranges in the expected formulas count on this.
  const [, , , headers, ...rows] = sheetOf(tables, word)
  // Headers read 'Arabic / English' and the last part becomes the key. A header without a slash,
  // such as the plain column names on the X sheets, stays whole.
  const records = rows.map(cells =>
    Object.fromEntries(headers.map((header, column) => [String(header).split(' / ').at(-1), cells[column]])),
  )
  // The totals row is known by 'Total (' in its first cell. Without records this becomes the text
  // 'undefined', which does not match, so totals is null.
  const last = String(Object.values(records.at(-1) ?? {})[0])
  return last.includes('Total (')
    ? { records: records.slice(0, -1), totals: records.at(-1)! }
    : { records, totals: null }
}

const day = { date: '2026-01-05' }

// The rows are stored out of order on purpose: by date the balance goes 100, then 100 − 40.2 =
// 59.8, then 69.9, and a movement of 0 leaves it there and counts as incoming.
test('the cash book runs by date and tells what there was after each movement', () => {
  const cashbox = table([
    { date: '2026-01-03', amount: 10.1 },
    { date: '2026-01-01', amount: 100 },
    { date: '2026-01-02', amount: -40.2 },
    { date: '2026-01-04', amount: 0 },
  ])
  const { records, totals } = recordsOf({ cashbox }, 'Ledger')
  expect(
    records.map(row => [row['Inflow SAR'], row['Outflow SAR'], row['Running Balance SAR'], row.Direction]),
  ).toEqual([
    [100, 0, 100, 'وارد / In'],
    [0, 40.2, 59.8, 'صادر / Out'],
    [10.1, 0, 69.9, 'وارد / In'],
    [0, 0, 69.9, 'وارد / In'],
  ])
  // Four records fill rows 5 to 8, and the result stored beside the formula is 100 + 10.1 = 110.1.
  // A running balance has no meaningful sum, so its total stays empty.
  expect(totals).toMatchObject({
    Date: 'الإجمالي / Total (4)',
    'Inflow SAR': { formula: 'SUBTOTAL(9,G5:G8)', result: 110.1 },
    'Running Balance SAR': null,
  })
})

test('each main table stands whole on a sheet of the same title', () => {
  const stored = { name: 'Sara', hire_date: '2024-02-01', iban: 'SA0380000000608010167519' }
  // The tables are keyed by their stored names, which are the values of MAIN_BACKUP_TABLES,
  // because the workbook looks them up by those and not by the keys.
  const tables = Object.fromEntries(Object.values(MAIN_BACKUP_TABLES).map(name => [name, table([stored])]))
  const names = buildBackupWorkbook(new Map(Object.entries(tables)), meta).sheets.map(({ name }) => name)
  const whole = names.filter(name => /^X\d+ /.test(name))
  expect(whole).toHaveLength(Object.keys(tables).length)
  // With 'X07 ' or '2b ' cut off, the title of the whole table must equal that of a numbered
  // sheet, so a reader can go from one to the other.
  for (const name of whole) {
    expect(names.map(other => other.replace(/^\d+[a-d]? /, ''))).toContain(name.replace(/^X\d+ /, ''))
    // Stored dates and long codes come back as the same text. The moment is loosely matched
    // because the sheet rewrites it in Riyadh time.
    expect(recordsOf(tables, name).records).toEqual([{ id: '0', created_at: expect.any(String), ...stored }])
  }
})

test.each([
  [
    'a percent discount at the standard rate',
    { qty: 2, unit_price: 50, discount_type: 'percent', discount_value: 10 },
    [50, 90, 15, 13.5],
  ],
  [
    'a discount larger than the price',
    { qty: '2', unit_price: '50', discount_type: 'amount', discount_value: 60 },
    [50, 0, 15, 0],
  ],
  ['a price under another name', { qty: 3, cost_price: 7, tax_rate: 0 }, [7, 21, 0, 0]],
  ['an exempt line', { qty: 1, unit_price: 10, tax_rate: 15, vat_category: 'E' }, [10, 10, 0, 0]],
])('a line shows what it counts in its document: %s', (_, line, [price, net, rate, vat]) => {
  // Worked through: 2 × 50 less 10% is 90, with 15% VAT 13.5. A discount given as an amount comes
  // off each unit, so 50 − 60 stops at 0, where taking it off the line would leave 40. A tax rate
  // of 0 is kept and not replaced by the standard 15, and category E gives 0 even where the line
  // says 15.
  const invoices = table([{ ...day, status: 'active', items: [line] }])
  expect(recordsOf({ invoices }, 'Sales Lines').records).toMatchObject([
    { 'Unit Price SAR': price, 'Line Net SAR': net, 'VAT Rate %': rate, 'Line VAT SAR': vat },
  ])
})

test('lines bear their share of the discount of their invoice, in riyals', () => {
  const dollars = {
    currency_code: 'USD',
    functional_currency_code: 'SAR',
    exchange_rate: 3.75,
    exchange_rate_date: '2026-01-01',
  }
  const items = [
    { qty: 1, unit_price: 60 },
    { qty: 1, unit_price: 40 },
  ]
  const invoices = table([{ ...day, ...dollars, status: 'active', items, discount_type: 'amount', discount_value: 10 }])
  const { totals } = recordsOf({ invoices }, 'Sales Lines')
  // The net column stays before the invoice discount: (60 + 40) × 3.75 = 375. The VAT is on what
  // remains after it: the lines bear 6 and 4 dollars, so 54 and 36 dollars give 30.38 and 20.25
  // riyals, together 50.63.
  expect(totals).toMatchObject({ 'Line Net SAR': { result: 375 }, 'Line VAT SAR': { result: 50.63 } })
})

test('the lines of a bill that was taken back in a later month come to nothing together, as its two bills do', () => {
  // A side of −1 turns the quantities and sums of the same bill round: 50 + 100 = 150 net and 22.5
  // VAT against their negatives. Both statuses have to count, since leaving out the reversed bill
  // alone would make the total −150.
  const bill = (side: number) => {
    const items = [1, 2].map(qty => ({ qty: side * qty, unit_price: 50 }))
    return { ...day, status: side < 0 ? 'reversal' : 'reversed', items, total: side * 172.5, vat_total: side * 22.5 }
  }
  const { totals } = recordsOf({ purchases: table([bill(1), bill(-1)]) }, 'المشتريات - Lines')
  expect(totals).toMatchObject({ 'Line Net SAR': { result: 0 }, 'Line VAT SAR': { result: 0 } })
})

test('cancelled documents are listed, but no total counts them', () => {
  const bill = { ...day, supplier_id: '0', total: 115, vat_total: 15, items: [{ qty: 1, unit_price: 100 }] }
  // A missing status counts as a live bill, and 'Canceled' is recognised with its capital and its
  // single l.
  const purchases = table([
    { ...bill, number: 'a', freight_cost: 0, status: null },
    { ...bill, number: 'b', freight_cost: 7, status: 'Canceled' },
  ])
  const suppliers = table([{ name: 'Noor' }])
  const sheet = recordsOf({ purchases }, 'Purchases')
  // SUBTOTAL skips cells that themselves hold a SUBTOTAL. The added 0*SUBTOTAL(9,A6) therefore
  // keeps the amount of the cancelled bill visible but out of the sum below it, also when a reader
  // filters the sheet.
  expect(sheet.records.map(row => [row['Purchase No'], row['Total SAR'], row['Freight SAR']])).toEqual([
    ['a', 115, 0],
    ['b', { formula: '115+0*SUBTOTAL(9,A6)', result: 115 }, { formula: '7+0*SUBTOTAL(9,A6)', result: 7 }],
  ])
  expect(sheet.totals).toMatchObject({ 'Total SAR': { result: 115 }, 'Freight SAR': { result: 0 } })
  expect(sheetOf({ purchases }, 'Purchases')[1][0]).toContain('leave out cancelled')
  expect(recordsOf({ purchases }, '5b').totals).toMatchObject({ 'Line Net SAR': { result: 100 } })
  expect(recordsOf({ purchases, suppliers }, 'Suppliers').records).toMatchObject([
    { 'Purchase Bills': 1, 'Total Purchases SAR': 115 },
  ])
  // The total of a return is without its VAT, so the completed one takes 20 + 3 = 23 off the 115
  // and leaves 92. The draft takes off nothing.
  const sentBack = { supplier_id: '0', total: 20, vat_total: 3 }
  const purchase_returns = table([
    { ...sentBack, status: 'completed' },
    { ...sentBack, status: 'draft' },
  ])
  expect(recordsOf({ purchases, suppliers, purchase_returns }, 'Suppliers').records).toMatchObject([
    { 'Purchase Bills': 1, 'Total Purchases SAR': 92 },
  ])
  const summary = sheetOf({ purchases }, 'Summary')
  expect(summary).toContainEqual(['المشتريات / Purchases', 115])
  expect(summary).toContainEqual(['ضريبة المدخلات / Input VAT', 15])
})

test('an invoice that was taken back whole leaves the totals with its credit notes', () => {
  const sale = { ...day, status: 'active', total: 115, vat_total: 15, customer_id: '0', items: [] }
  const back = { ...day, type: 'credit', total: 57.5, vat_total: 7.5, customer_id: '0', items: [] }
  // Two notes of 57.5 take back the whole 115 of invoice '0', so it leaves the totals together
  // with both of them. Invoice '1' has one such note and stays, which leaves sales of 115 and
  // credit notes of 57.5.
  const tables = {
    invoices: table([sale, sale]),
    invoice_notes: table([0, 0, 1].map(invoice => ({ ...back, invoice_id: `${invoice}` }))),
    customers: table([{ name: 'Noor' }]),
  }
  expect(recordsOf(tables, '- Sales').totals).toMatchObject({ 'Total SAR': { result: 115 } })
  expect(recordsOf(tables, '- Notes').totals).toMatchObject({ 'Total SAR': { result: 57.5 } })
  expect(recordsOf(tables, 'Customers').records).toMatchObject([
    { Invoices: 1, 'Total Sales SAR': 115, 'Credit Notes SAR': 57.5 },
  ])
  const summary = sheetOf(tables, 'Summary')
  expect(summary).toContainEqual(['المبيعات (فواتير نشطة) / Sales', 115])
  expect(summary).toContainEqual(['المرتجعات (إشعارات دائنة) / Credit notes', -57.5])
})

test('what was sold to a customer is not that of another one of the name', () => {
  // All three invoices carry the name Noor, which two customers share. The id decides where there
  // is one, so 230 goes to Noor Trading, and the 460 without an id goes to nobody, because the
  // name alone can't tell the two apart.
  const sale = { ...day, status: 'active', customer_name: 'Noor', items: [] }
  const tables = {
    customers: table([{ name: 'Noor' }, { name: 'Noor Trading' }, { name: 'Noor' }]),
    invoices: table([
      { ...sale, customer_id: '0', total: 115 },
      { ...sale, customer_id: '1', total: 230 }, // before it took another name
      { ...sale, customer_id: null, total: 460 },
    ]),
    invoice_notes: table([{ ...day, type: 'credit', customer_id: '2', invoice_id: '?', total: 5, items: [] }]),
  }
  const { records } = recordsOf(tables, 'Customers')
  expect(records.map(row => [row.Name, row['Net Sales SAR']])).toEqual([
    ['Noor', 115],
    ['Noor', -5],
    ['Noor Trading', 230],
  ])
})

test('an item has a row for each warehouse, or one for its own', () => {
  // Item A gets a row for each warehouse in its stock map, even South with 0. The map of B is
  // empty, so its own qty counts, 4 × 2.5 = 10, and its blank warehouse is shown under the main
  // warehouse's name.
  const inventory = table([
    { code: 'B', name: 'new', qty: 4, warehouse: '', stock_by_warehouse: {}, cost_price: 2.5 },
    { code: 'A', name: 'kept', qty: 3, stock_by_warehouse: { South: 0, North: 3 }, cost_price: 2 },
  ])
  expect(
    recordsOf({ inventory }, 'Inventory').records.map(row => [row['Item Code'], row.Warehouse, row['Stock Value SAR']]),
  ).toEqual([
    ['A', 'North', 6],
    ['A', 'South', 0],
    ['B', 'المستودع الرئيسي', 10],
  ])
})

test('a payroll run without payslips stands for itself', () => {
  // The February run has a total but no payslips. It gets one row of its own with 900, or the
  // month would be missing from the sheet.
  const payroll = table([
    { month: '2026-02', total: 900, details: [] },
    { month: '2026-01', total: 700, details: [{ employee_id: 'e', name: 'Amal', net: 700, absences: 1 }] },
  ])
  expect(recordsOf({ payroll }, 'Payroll').records).toMatchObject([
    { Month: '2026-01', Employee: 'Amal', 'Net Salary SAR': 700, 'Absence Days': 1 },
    { Month: '2026-02', Employee: 'إجمالي المسيّر / Run total', 'Net Salary SAR': 900, 'Bonus SAR': 0 },
  ])
})

test('days of colleagues who share a name are told apart', () => {
  const employees = table([
    { name: 'Ali', employee_code: 'E1' },
    { name: 'Ali', employee_code: 'E2' },
    { name: 'Sara', employee_code: 'E3' },
  ])
  // The code is added where a name occurs twice, so Sara stays without one. The id 'left' belongs
  // to no employee and is shown as it is, so the day is not lost.
  const attendance = table(['0', '1', '2', 'left'].map(employee_id => ({ ...day, employee_id })))
  expect(recordsOf({ employees, attendance }, 'Attendance').records.map(row => row.Employee)).toEqual([
    ...['Ali (E1)', 'Ali (E2)', 'Sara', 'left'],
  ])
})

test('a request without a day is of the day on which it was made in Riyadh', () => {
  // The moment from table() is 22:30 UTC on 1 January, which is 01:30 on 2 January in Riyadh.
  expect(recordsOf({ hr_requests: table([{ type: 'advance' }]) }, 'Requests').records).toMatchObject([
    { Date: new Date('2026-01-02') },
  ])
})

test('further tables stand as they are stored, without secrets, photos and endless texts', () => {
  const photo = `data:image/png;base64,${'A'.repeat(3000)}`
  // The photo stands both as a column and deep inside tags, next to a pin. The nested pin has to
  // go with its key, while the photos leave a marker in their place.
  const projects = table([{ name: 'Tower', budget: 5, open: true, photo_file: photo, tags: { pin: 1234, a: [photo] } }])
  const { records } = recordsOf({ projects }, 'Projects')
  expect(records).toEqual([
    {
      ...{ id: '0', created_at: '2026-01-02 01:30:00+03:00', name: 'Tower', budget: 5, open: true },
      ...{ photo_file: '[binary omitted]', tags: '{"a":["[binary omitted]"]}' },
    },
  ])
})

test('a count of the whole stock is complete: its lines have a sheet of their own', () => {
  // As JSON, 400 such lines run to over 50,000 characters, more than the 32,767 that an Excel cell
  // can hold.
  const lines = Array.from({ length: 400 }, (_, at) => ({
    id: `l${at}`,
    code: `A${at}`,
    note: 'x'.repeat(90),
    qty: at,
  }))
  const tables = {
    stocktakes: table([
      { number: 'C1', lines },
      { number: 'C2', lines: lines.slice(0, 2) },
    ]),
  }
  const { incomplete, sheets } = buildBackupWorkbook(new Map(Object.entries(tables)), meta)
  expect(incomplete).toEqual([])
  const { records } = recordsOf(tables, 'Stocktakes')
  const { name } = sheets.find(sheet => /^X\d+b/.test(sheet.name))!
  // The long list is replaced by a pointer to its sheet, while the short one still fits its cell
  // and stays there as JSON.
  expect(records.map(row => row.lines)).toEqual([`→ ${name}`, JSON.stringify(lines.slice(0, 2))])
  const counted = recordsOf(tables, name).records
  expect(counted).toHaveLength(402)
  expect(counted[399]).toEqual({ document: '0', line: 400, id: 'l399', code: 'A399', note: 'x'.repeat(90), qty: 399 })
  expect(counted[400]).toMatchObject({ document: '1', line: 1, code: 'A0' })
})

test('a long invoice has its lines on a sheet, without those of all others', () => {
  const long = Array.from({ length: 400 }, (_, qty) => ({ qty, description: 'x'.repeat(90) }))
  const tables = { invoices: table([{ items: long.slice(0, 2) }, { items: long }]) }
  const { sheets } = buildBackupWorkbook(new Map(Object.entries(tables)), meta)
  const { name } = sheets.find(sheet => /^X\d+b/.test(sheet.name))!
  // Unlike with stocktakes, the short invoice '0' is left out here: all 400 rows belong to
  // document '1'.
  expect(recordsOf(tables, name).records.map(row => row.document)).toEqual(long.map(() => '1'))
})

test.each([
  ['login_pin', true],
  ['has_login', true],
  ['pinHash', true],
  ['api_key', true],
  ['access_token', true],
  ['password_hash', true],
  ['permissions', true],
  ['shipping_cost', false],
  ['passport_number', false],
  ['key', false],
  ['opinion', false],
])('%s is a secret: %s', (column, secret) => {
  // Names are judged by their words and not by letters in a row: 'shipping_cost' and 'opinion'
  // both contain 'pin' and still pass, as does 'key' when it stands alone.
  expect(isProtected(column)).toBe(secret)
})

test('the first sheet says which sheets lack something, and why', () => {
  // Three ways to be incomplete, and one table that is merely empty: invoices changed while being
  // read, journal_lines could not be read, and the project has a name of 40,000 characters, too
  // long for a cell.
  const tables = new Map<string, StoredTable>([
    ['invoices', table([], 'mismatch')],
    ['journal_lines', table([], 'failed')],
    ['projects', table([{ name: 'x'.repeat(40_000) }])],
    ['branches', table([])],
  ])
  const { incomplete, sheets } = buildBackupWorkbook(tables, meta)
  // The state of invoices reaches each sheet made from it, Customers included, and its whole table
  // at the end. The numbered sheets come first, then the X sheets.
  expect(incomplete).toEqual([
    ...['2 المبيعات والفواتير - Sales', '2b بنود الفواتير - Sales Lines', '7 العملاء - Customers'],
    ...['X02 سطور القيود - Journal Lines', expect.stringMatching(/^X\d+ المشاريع - Projects$/)],
    expect.stringMatching(/^X\d+ المبيعات والفواتير - Sales$/),
  ])
  const info = Array.from(sheets[0].rows, ({ cells = [] }) => cells)
  expect(info).toContainEqual([incomplete[0], 0, 'غير مكتمل / Incomplete', expect.stringContaining('kept changing')])
  expect(info).toContainEqual([
    incomplete[4],
    1,
    'غير مكتمل / Incomplete',
    expect.stringContaining('more than a sheet'),
  ])
  // An empty table that was read well is not listed at all, so its absence does not look like a
  // loss.
  expect(info.some(([name]) => String(name).includes('Branches'))).toBe(false)
})
