import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, type } from '../../../../tests/screen'
import { RecordButton } from '../../forms/RecordButton'
import { mergeReportExtension } from '../../paper/reportExtension'
import type { ReportSpec } from '../../paper/reportSpec'
import { reportCsv } from '../../sheets/reportCsv'
import { LanguageContext } from '../../text/language'
import { setReportSettings } from '../report/reportSettings'
import type { ReportColumn } from './columns'
import { ReportTable } from './ReportTable'

afterEach(() => vi.restoreAllMocks())

interface Sale {
  id: string
  city?: string
  secret?: string
  amount: number
}

const columns: ReportColumn<Sale>[] = [
  { key: 'id', label: { ar: 'الرقم', en: 'No.' } },
  { key: 'city', label: { ar: 'المدينة', en: 'City' } },
  { key: 'amount', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money', total: 'sum' },
  { key: 'secret', label: 'Secret', noExport: true },
]
const sales: Sale[] = [
  { id: 'a', city: 'Riyadh', amount: 30 },
  { id: 'b', city: 'Jeddah', amount: 10 },
  { id: 'c', amount: -20 },
  { id: 'd', city: 'Riyadh', amount: 5 },
]

type Props = Partial<Parameters<typeof ReportTable<Sale>>[0]>

const table = (props: Props) => (
  <LanguageContext value={{ lang: 'en', dir: 'ltr', t: key => key, tryText: text => text }}>
    <ReportTable columns={columns} rows={sales} id="s" {...props} />
  </LanguageContext>
)
/** First and third cell of every row below the headers. */
const shown = () =>
  within(screen.getByRole('table'))
    .getAllByRole('row')
    .slice(1)
    .map(row => {
      const cells = [...row.children].map(cell => cell.textContent)
      return cells.length > 1 ? `${cells[0]} ${cells[2]}` : cells[0]
    })

test('records of the same name keep their places when the table is sorted', () => {
  render(table({ rowKey: 'city', rows: [...sales, { id: 'e', city: 'Riyadh', amount: 7 }] }))
  click('s-sort-amount')
  expect(shown()).toEqual(['c -20.00', 'd 5.00', 'e 7.00', 'b 10.00', 'a 30.00', 'Total (5) 32.00'])
  click('s-sort-amount')
  expect(shown()).toEqual(['a 30.00', 'b 10.00', 'e 7.00', 'd 5.00', 'c -20.00', 'Total (5) 32.00'])
})

test('what the user chose is on the screen and in the document alike', () => {
  const spec = createRef<() => ReportSpec>()
  setReportSettings({ company_name: 'Navo' })
  render(table({ specRef: spec, filters: [['Year', '2026']] }))
  expect(shown()).toEqual(['a 30.00', 'b 10.00', 'c -20.00', 'd 5.00', 'Total (4) 25.00'])

  click('s-sort-amount')
  click('s-options')
  click('s-cond-add')
  type('s-cond-col-0', 'amount')
  type('s-cond-val-0', '٠٫٥')
  expect(shown()).toEqual(['d 5.00', 'b 10.00', 'a 30.00', 'Total (3) 45.00'])

  type('s-group', 'city')
  click('s-col-id')
  expect(screen.getByTestId('s-options')).toHaveProperty('textContent', 'Report options3')
  const document = spec.current?.()
  expect(document).toMatchObject({ lang: 'en', orientation: 'portrait', settings: { company_name: 'Navo' } })
  expect(document?.filters).toEqual([
    ['Year', '2026'],
    ['Amount', '≥ 0.5'],
  ])
  expect(
    document?.sections?.map(({ title, rows, columns }) => [title, rows?.length, columns?.map(c => c.key)]),
  ).toEqual([
    ['City: Riyadh', 2, ['city', 'amount']],
    ['City: Jeddah', 1, ['city', 'amount']],
  ])
  expect(document && reportCsv(document)).toMatch(/Total,10\r\nTotal of all groups \(3\),45\r\n$/)

  click('s-options-reset')
  expect(shown()).toHaveLength(5)
})

test('a group shows its count, its rows and its totals', () => {
  render(table({ totalWhere: sale => sale.id !== 'd', index: true }))
  click('s-options')
  type('s-group', 'city')
  const rows = within(screen.getByRole('table')).getAllByRole('row')
  expect(rows.slice(1, 6).map(row => [...row.children].map(cell => cell.textContent).join('|'))).toEqual([
    'City: Riyadh (2)',
    '1|a|Riyadh|30.00|—',
    '2|d|Riyadh|5.00|—',
    '|Group total||30.00|',
    'City: Jeddah (1)',
  ])
})

test('a long list comes in pages, and begins again when its order or its filter changes', () => {
  const rows = Array.from({ length: 250 }, (_, at) => ({ id: `${at}`, amount: 1, city: 'Riyadh' }))
  const { rerender } = render(table({ rows }))
  const pager = () => screen.getByTestId('s-pager').textContent
  expect(screen.getAllByTestId(/^s-row-/)).toHaveLength(100)
  click('s-next')
  click('s-next')
  expect(pager()).toBe('201–250 / 2503 / 3')
  expect(screen.getByTestId('s-next')).toHaveProperty('disabled', true)
  expect(screen.getByTestId('s-totals').textContent).toContain('Total (250)')
  click('s-sort-id')
  expect(pager()).toBe('1–100 / 2501 / 3')
  click('s-next')
  // The other city has as many.
  rerender(table({ rows: rows.map(row => ({ ...row, city: 'Jeddah' })), filters: [['City', 'Jeddah']] }))
  expect(pager()).toBe('1–100 / 2501 / 3')

  click('s-options')
  type('s-group', 'city')
  expect(screen.queryByTestId('s-pager')).toBeNull()
  expect(screen.getAllByTestId(/^s-row-/)).toHaveLength(250)
})

test('a server page keeps its rows, and print and export fetch the others', async () => {
  const setPage = vi.fn()
  const write = vi.fn()
  const paper = {
    document: { write, close() {}, documentElement: document.createElement('html') },
    focus() {},
    print() {},
    close: vi.fn(),
  }
  const open = vi.spyOn(window, 'open').mockReturnValue(paper as never)
  let answer: (rows: Sale[]) => void = () => {}
  const exportAll = vi.fn(() => new Promise<Sale[]>(resolve => (answer = resolve)))
  render(table({ serverPage: { total: 1000, page: 9, setPage }, pageSize: 100, exportAll, hideTotals: true }))
  expect(screen.getByTestId('s-pager').textContent).toBe('901–1000 / 100010 / 10')
  expect(screen.queryByTestId('s-options')).toBeNull()
  click('s-prev')
  expect(setPage).toHaveBeenCalledWith(8)

  click('s-print')
  expect(screen.getByTestId('s-csv')).toHaveProperty('disabled', true)
  // Browsers refuse a window that opens after an answer.
  expect(open).toHaveBeenCalledOnce()
  await act(async () => answer(sales))
  // The totals of all rows, which the screen can't show.
  expect(write.mock.lastCall?.[0]).toContain('25.00')
  expect(screen.getByTestId('s-csv')).toHaveProperty('disabled', false)

  exportAll.mockRejectedValueOnce(new Error('offline'))
  click('s-print')
  await waitFor(() => expect(screen.getByTestId('s-csv')).toHaveProperty('disabled', false))
  expect(paper.close).toHaveBeenCalledOnce()
  expect(write).toHaveBeenCalledOnce()
})

test('a server sorts all pages and sums them; balances stand at the two ends of the list', () => {
  const onSort = vi.fn()
  const sort = { key: 'amount', dir: 'asc' } as const
  const page = (page: number, rows: Sale[]) =>
    table({
      rows,
      columns: columns.map(column => ({ ...column, noSort: column.key !== 'amount' })),
      serverPage: { total: 4, page, setPage() {}, sort, onSort, totals: { amount: 99 } },
      pageSize: 2,
      opening: { label: 'Opening', values: { amount: 7 } },
      closing: { label: 'Closing', values: { amount: 8 } },
    })
  const { rerender } = render(page(0, sales.slice(0, 2)))
  expect(shown()).toEqual(['Opening 7.00', 'a 30.00', 'b 10.00', 'Total (4) 99.00'])
  rerender(page(1, sales.slice(2)))
  expect(shown()).toEqual(['c -20.00', 'd 5.00', 'Total (4) 99.00', 'Closing 8.00'])

  click('s-sort-amount')
  expect(onSort).toHaveBeenCalledWith({ key: 'amount', dir: 'desc' })
  expect(screen.queryByTestId('s-sort-city')).toBeNull()
})

test('a row opens by a click and by its name, its own controls keep their meaning', () => {
  const onRowClick = vi.fn()
  const withButton: ReportColumn<Sale>[] = [
    { key: 'x', label: 'X', noExport: true, render: () => <button type="button">Pay</button> },
  ]
  render(table({ onRowClick, columns: [...columns, ...withButton], rows: [sales[0]] }))
  fireEvent.click(screen.getByText('Pay'))
  const name = screen.getByRole('button', { name: 'a' })
  // Of a double click on what lay over the row until then.
  for (const part of [screen.getByText('Riyadh'), name]) fireEvent.click(part, { detail: 2 })
  expect(onRowClick).not.toHaveBeenCalled()
  fireEvent.click(screen.getByText('Riyadh'))
  expect(document.activeElement).toBe(name)
  fireEvent.click(name)
  expect(onRowClick.mock.calls).toEqual([[sales[0]], [sales[0]]])
})

test('buttons of documents of one customer say their numbers as well', () => {
  const customer: ReportColumn<Sale> = { key: 'city', label: 'Customer', card: 'name' }
  const number: ReportColumn<Sale> = { key: 'id', label: 'No.', ltr: true }
  const rowActions = () => <RecordButton>Print</RecordButton>
  render(table({ columns: [number, customer], rows: [sales[0], sales[3]], onRowClick: vi.fn(), rowActions }))
  screen.getByRole('button', { name: 'Print Riyadh d' })
  screen.getByRole('button', { name: 'Riyadh', description: 'd' })
})

test('the card of a record on a phone begins with the amount that it has, whichever side of an account that is', () => {
  const side = (key: string, sign: number): ReportColumn<Sale> => {
    const value = ({ amount }: Sale) => (amount * sign > 0 ? Math.abs(amount) : null)
    return { key, label: key, type: 'money', value }
  }
  render(table({ columns: [columns[0], side('In', 1), side('Out', -1)], rows: [sales[0], sales[2]] }))
  const figures = [...document.querySelectorAll<HTMLElement>('[data-part="figure"]')]
  expect(figures.map(({ dataset, textContent }) => `${dataset.label} ${textContent}`)).toEqual([
    'In 30.00',
    'Out 20.00',
  ])
})

test('an empty table says so, below its opening balance', () => {
  render(table({ rows: [], opening: { label: 'Opening', values: { amount: 7 } }, empty: 'Nothing sold' }))
  expect(shown()).toEqual(['Opening 7.00', 'Nothing sold'])
})

test('an empty table names the period that was looked through', () => {
  render(table({ rows: [], period: { from: '2026-01-01', to: '2026-12-31' }, empty: 'Nothing sold' }))
  expect(shown().join()).toContain('Period: \u20662026-01-01 – 2026-12-31')
})

test('a condition that leaves nothing is no empty list', () => {
  render(table({ empty: 'No sales yet' }))
  click('s-options')
  click('s-cond-add')
  type('s-cond-col-0', 'city')
  type('s-cond-val-0', 'Tabuk')
  expect(shown()).toEqual(['Nothing matches.'])
})

test("a screen's own document takes over rows, columns and conditions of the table", () => {
  const own: ReportSpec = {
    title: 'Own',
    filters: [['A', 1]],
    sections: [{ title: 'Sales', caption: 'Kept', columns }],
  }
  const merged = mergeReportExtension(own, () => ({
    title: 'Table',
    filters: [['B', 2]],
    sections: [{ rows: sales, caption: undefined }, { title: 'Riyadh' }],
  }))
  expect(merged).toEqual({
    title: 'Own',
    filters: [
      ['A', 1],
      ['B', 2],
    ],
    sections: [
      { title: 'Sales', caption: 'Kept', columns, rows: sales },
      { title: 'Riyadh', caption: 'Kept', columns },
    ],
  })
  expect(mergeReportExtension(own, null)).toBe(own)
})

test('a statement in groups has its balances around all of them, on paper too', () => {
  const balances = {
    opening: { label: 'Before', values: { amount: 7 } },
    closing: { label: 'After', values: { amount: 32 } },
  }
  const spec = createRef<() => ReportSpec>()
  render(table({ specRef: spec, ...balances }))
  click('s-options')
  type('s-group', 'city')
  const own: ReportSpec = { title: 'Statement', sections: [{ columns, rows: sales, ...balances }] }
  const printed = mergeReportExtension(own, spec.current)
  expect(printed.sections?.map(({ opening, closing }) => [opening?.label, closing?.label])).toEqual([
    ['Before', undefined],
    [undefined, undefined],
    [undefined, 'After'],
  ])
})

test('a list that is opened for a record begins at its page, with the record in view', () => {
  const seen = vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(() => {})
  render(table({ pageSize: 1, focus: 'c', hideTotals: true }))
  expect(shown()).toEqual(['c -20.00'])
  expect(seen.mock.contexts).toEqual([screen.getByTestId('s-row-c')])
  click('s-sort-id')
  expect(shown()).toEqual(['a 30.00'])
})

test('an opened record tells what changes meanwhile', () => {
  vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener() {}, removeEventListener() {} }))
  const narrow = columns.map(column => (column.key === 'secret' ? { ...column, card: 'none' as const } : column))
  const { rerender } = render(table({ columns: narrow }))
  fireEvent.click(screen.getByTestId('s-row-b'))
  rerender(table({ columns: narrow, rows: sales.map(sale => ({ ...sale, amount: 777 })) }))
  expect(screen.getByTestId('record-details').textContent).toContain('Jeddah')
  expect(screen.getByTestId('record-details').textContent).toContain('777.00')
  vi.unstubAllGlobals()
})

test('phones have a button for the order of a list only where it can be changed', () => {
  vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener() {}, removeEventListener() {} }))
  const { rerender } = render(table({}))
  expect(screen.queryByTitle('Filters')).not.toBeNull()
  rerender(table({ columns: columns.map(column => ({ ...column, noSort: true })) }))
  expect(screen.queryByTitle('Filters')).toBeNull()
  vi.unstubAllGlobals()
})
