/*
 * Checks tables from the bare sort up to what is drawn. `sortRows` is called directly for its
 * order, then `SortableTable` and `DataTable` are rendered and read back through their rows,
 * headers and buttons. The last test needs no table: it formats cells under a stored language,
 * which it has to set back.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { TwoLines } from '../../kit/TwoLines'
import { storeLang } from '../../text/language'
import { formatCell, type ReportColumn } from './columns'
import { DataTable } from './DataTable'
import { SortableTable } from './SortableTable'
import { sortRows } from './sorting'

const rows = (...values: unknown[]) => values.map(v => ({ v }))
const values = (sorted: { v: unknown }[]) => sorted.map(({ v }) => v)

// Each case gives the rows, their ascending order and their descending one, or null where that
// isn't checked. In the numeric case 'x' counts as 0 and so stands between -1 and 9, while null
// has no value and stays last both ways.
test.each([
  ['numbers inside text', 'text', ['item 10', '', 'item 2'], ['item 2', 'item 10', ''], ['item 10', 'item 2', '']],
  ['numbers', 'num', [10, null, 9, 'x', -1], [-1, 'x', 9, 10, null], [10, 9, 'x', -1, null]],
  ['equal values keep their order', 'text', ['b', 'É', 'e', 'E'], ['b', 'É', 'e', 'E'], ['É', 'e', 'E', 'b']],
  ['Arabic after Latin', 'text', ['شركة', 'أحمد', 'احمد 2', 'Zain'], ['Zain', 'أحمد', 'احمد 2', 'شركة'], null],
  ['characters of other scripts', 'text', ['ß10', 'ss9', 'sr'], ['sr', 'ss9', 'ß10'], null],
] as const)('sorts %s', (_, type, given, up, down) => {
  const column: ReportColumn<{ v: unknown }> = { key: 'v', label: '', type }
  expect(values(sortRows(rows(...given), column))).toEqual(up)
  if (down) expect(values(sortRows(rows(...given), column, 'desc'))).toEqual(down)
})

/**
 * The texts of one column from top to bottom. The header row is cut off, but a row of totals is
 * still the last entry.
 */
const cells = (at: number) =>
  screen
    .getAllByRole('row')
    .slice(1)
    .map(row => row.children[at].textContent)

test('a header sorts up, then down, then not at all', async () => {
  const user = userEvent.setup()
  render(
    <SortableTable columns={[{ key: 'v', label: { ar: 'القيمة' }, type: 'num' }]} rows={rows(2, 10, 1)} testId="t">
      {({ v }) => (
        <tr key={String(v)}>
          <td>{String(v)}</td>
        </tr>
      )}
    </SortableTable>,
  )
  const seen = []
  // The third click clears the sort, so no column is found and the rows come back as given: 2, 10,
  // 1.
  for (const _ of [1, 2, 3]) {
    await user.click(screen.getByTestId('t-sort-v'))
    seen.push([screen.getByRole('columnheader').ariaSort, cells(0).join()])
  }
  expect(seen).toEqual([
    ['ascending', '1,2,10'],
    ['descending', '10,2,1'],
    ['none', '2,10,1'],
  ])
})

test('a data table sums in whole halalas, and sorts a column of numbers and texts as text', async () => {
  const user = userEvent.setup()
  const columns: ReportColumn<{ code: unknown; total: number; pieces?: number; note?: string }>[] = [
    { key: 'code', label: 'Code' },
    { key: 'total', label: 'Total', type: 'money', total: 'sum' },
    { key: 'note', label: 'Note' },
    { key: 'pieces', label: 'Pieces', type: 'num', total: 'sum' },
  ]
  const records = [
    { code: 'B7', total: 0.1, pieces: 1 },
    { code: 20, total: 0.2, pieces: 2 },
    { code: 'A1', total: 1000 },
  ]
  const { rerender } = render(<DataTable cols={columns} rows={records} empty="nothing" />)
  // A column without any value has nothing to sort.
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(['Code', 'Total', 'Pieces'])
  await user.click(screen.getByTestId('sort-code'))
  // The code 20 is compared as the text "20", which puts it before "A1". The slice keeps the row
  // of totals out.
  expect(cells(0).slice(0, 3)).toEqual(['20', 'A1', 'B7'])
  expect(cells(0).at(-1)).toContain('Σ (3)')
  // 0.1 + 0.2 + 1000 must come to exactly 1,000.30, and the record without pieces adds nothing to
  // 1 + 2.
  expect([cells(1).at(-1), cells(3).at(-1)]).toEqual(['1,000.30', '3'])

  rerender(<DataTable cols={columns} rows={[]} empty="nothing" />)
  expect([screen.queryByRole('table'), screen.getByText('nothing').textContent]).toEqual([null, 'nothing'])
})

test('a month among Arabic words keeps its order, also where its column draws something around them', () => {
  const columns: ReportColumn<{ memo: string }>[] = [
    { key: 'memo', label: 'Memo' },
    { key: 'drawn', label: 'Drawn', text: ({ memo }) => memo, render: ({ memo }) => <b>{memo} ✓</b> },
    { key: 'named', label: 'Named', text: ({ memo }) => memo, render: ({ memo }) => <TwoLines main={memo} more="" /> },
  ]
  render(<DataTable cols={columns} rows={[{ memo: 'رواتب 2026-11' }]} />)
  // The query matches an element that holds the month alone, so each of the three columns must
  // wrap it apart from the Arabic word.
  expect(screen.getAllByText('2026-11').map(({ dir }) => dir)).toEqual(['ltr', 'ltr', 'ltr'])
})

test('names that the system itself stores are shown in the language of the page', () => {
  storeLang('en')
  const shown = ['عميل نقدي', 'المستودع الرئيسي', 'المالك', 'عميل نقدي جديد'].map(name =>
    formatCell({ key: 'name', label: '' }, { name }),
  )
  // Set back before the expectation, so that a failing one doesn't leave English to later tests.
  // The fourth name only begins like a known one and stays as it is.
  storeLang('ar')
  expect(shown).toEqual(['Walk-in customer', 'Main warehouse', 'Owner', 'عميل نقدي جديد'])
})
