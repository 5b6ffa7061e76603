import { afterEach, expect, test, vi } from 'vitest'
import type { AnyColumn } from '../lists/table/columns'
import { keyValueRowsHtml, letterheadHtml } from './letterhead'
import { printReportSpec, printReportSpecs } from './printReport'
import { printHtmlWindow } from './printWindow'
import { MOST_PRINTED_ROWS, reportSpecHtml, reportSpecsHtml } from './reportHtml'
import type { ReportSection, ReportSpec } from './reportSpec'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const page = (html: string) => new DOMParser().parseFromString(html, 'text/html')
const report = (spec: Partial<ReportSpec>) => page(reportSpecHtml({ title: 'Sales', lang: 'en', ...spec }))
const texts = (root: ParentNode, selector: string) => [...root.querySelectorAll(selector)].map(el => el.textContent)
/** The rows of the table as a reader sees them. */
const rowsOf = (section: ReportSection, lang = 'en') =>
  [...report({ lang, sections: [section] }).querySelectorAll('tr')].map(row => texts(row, 'th,td').join('|'))

const columns: AnyColumn[] = [
  { key: 'name', label: { ar: 'الاسم', en: 'Name' } },
  { key: 'amount', label: 'Amount', type: 'money', total: 'sum' },
]

test('a table runs from the opening balance to the closing one, and numbers and counts only the records', () => {
  const rows = [
    { _group: 'Riyadh' },
    { name: 'Ali', amount: 10 },
    { name: '', amount: null },
    { _subtotal: { amount: 10 }, _label: 'Riyadh' },
    { name: 'Void', amount: 99, off: true },
  ]
  const section: ReportSection = {
    columns,
    rows,
    index: true,
    totalWhere: row => !('off' in row),
    opening: { label: 'Opening', values: { amount: 5 } },
    closing: { label: 'Closing', values: { name: 'Balance', amount: '—' } },
  }
  expect(rowsOf(section)).toEqual([
    '#|Name|Amount',
    '|Opening|5.00',
    'Riyadh',
    '1|Ali|10.00',
    '2|—|',
    '|Riyadh|10.00',
    '3|Void|99.00',
    '|Total (2)|10.00',
    '|Balance|—',
  ])
})

test('paper holds as many rows as a browser can print, says so, and sums up all', () => {
  const rows = Array(MOST_PRINTED_ROWS + 5).fill({ name: 'Ali', amount: 1 })
  const printed = report({ sections: [{ columns, rows }] })
  expect(texts(printed, '.cap')).toEqual(['These are the first 10,000 of 10,005 records.'])
  expect(printed.querySelectorAll('tbody tr:not(.tot)')).toHaveLength(MOST_PRINTED_ROWS)
  expect(texts(printed, '.tot td')).toEqual(['Total (10005)', '10,005.00'])
})

test('a section without rows says so, in the language of the report', () => {
  expect(rowsOf({ columns, totals: false })).toEqual(['Name|Amount', 'No data for this period'])
  expect(rowsOf({ columns, totals: false }, 'fr')).toEqual(['الاسم|Amount', 'لا توجد بيانات في هذه الفترة'])
  expect(rowsOf({ columns, totals: false, empty: 'None' })[1]).toBe('None')
})

test('a date behind Arabic words keeps its order', () => {
  const rows = [{ name: 'آجل (2027-01-22)' }, { name: '2027-01-22' }]
  const html = report({ lang: 'ar', sections: [{ columns, rows, totals: false }] })
  expect(texts(html, 'td bdi[dir=ltr]')).toEqual(['2027-01-22'])
})

test('only real losses are red', () => {
  const rows = [{ amount: -0.001 }, { amount: -0.01 }]
  expect(texts(report({ sections: [{ columns, rows }] }), '.neg')).toEqual(['-0.01'])
})

test('nothing that comes from records can become markup', () => {
  const evil = '"><img src=x onerror=alert(1)>'
  const spec: ReportSpec = {
    title: evil,
    subtitle: evil,
    docNo: evil,
    settings: { company_name: evil, company_name_en: evil, logo: 'javascript:alert(1)', address: evil, phone: evil },
    period: { from: evil },
    filters: [[evil, evil]],
    parties: [{ title: evil, rows: [[evil, evil]] }],
    kpis: [{ label: evil, value: evil }],
    sections: [
      {
        title: evil,
        caption: evil,
        columns: [{ key: 'name', label: evil }],
        rows: [{ name: evil }, { _group: evil }, { _subtotal: { name: evil } }],
        opening: { label: evil, values: {} },
      },
    ],
    notes: [evil],
    signatures: [evil],
    printedBy: evil,
  }
  expect(page(reportSpecHtml(spec)).querySelectorAll('img')).toHaveLength(0)
  expect(
    page(
      letterheadHtml({ title: evil, settings: spec.settings, body: keyValueRowsHtml([[evil, evil]]) }),
    ).querySelectorAll('img'),
  ).toHaveLength(0)
})

test('the head tells company, period and filters that are set', () => {
  const doc = report({
    settings: { company_name: '  navo', phone: '+966 11', email: 'a@navo.sa' },
    period: { from: '2026-01-01' },
    filters: [
      ['Status', 'Paid'],
      ['Branch', ''],
    ],
  })
  expect(texts(doc, '.ph, .lh-meta div, .flt span')).toEqual([
    'N',
    'Tel: +966 11 · a@navo.sa',
    'Period: From 2026-01-01 To …',
    'Status: Paid',
  ])
  expect(texts(report({}), '.ph')).toEqual(['A'])
})

test.each<[ReportSpec['signatures'], string[] | undefined]>([
  [undefined, ['Prepared by', 'Reviewed by', 'Approved by']],
  [['Receiver'], ['Receiver']],
  [[], []],
  [false, undefined],
])('signatures %j', (signatures, shown) => {
  const row = report({ signatures }).querySelector('.sign')
  expect(row ? texts(row, 'div') : undefined).toEqual(shown)
})

test('several reports share a document, each on pages of its own', () => {
  const doc = page(reportSpecsHtml([{ title: 'One' }, { title: 'Two' }]))
  expect([doc.title, doc.documentElement.dir]).toEqual(['One', 'rtl'])
  expect([...doc.querySelectorAll('.rp')].map(el => el.parentElement?.style.breakBefore)).toEqual(['', 'page'])
})

test('printing waits for the page to be laid out and tells when the browser refused the window', () => {
  vi.useFakeTimers()
  const opened = document.body.appendChild(document.createElement('iframe')).contentWindow!
  const print = vi.spyOn(opened, 'print').mockImplementation(() => {
    throw new Error('closed')
  })
  const open = vi.spyOn(window, 'open').mockReturnValueOnce(opened).mockReturnValue(null)
  expect(printReportSpec({ title: 'Sales' })).toBe(true)
  expect(opened.document.title).toBe('Sales')
  expect(print).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(print).toHaveBeenCalledOnce()
  // Long tables show to their end again.
  expect(opened.document.documentElement.className).toBe('')
  expect(printReportSpec({ title: 'Sales' })).toBe(false)
  expect(printHtmlWindow('')).toBe(false)
  open.mockClear()
  expect(printReportSpecs([])).toBe(false)
  expect(open).not.toHaveBeenCalled()
})
