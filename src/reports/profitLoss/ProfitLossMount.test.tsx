/*
 * Runs the whole profit and loss screen against one fixed set of figures, and checks what is
 * shown, what is asked for and what is printed. The backend hook is replaced by a mock that
 * records the days of each question and can leave later ones unanswered. Since it answers with the
 * same figures whatever the days, the tests check the questions through `asked`, and the results
 * through the texts on screen.
 */
import { fireEvent, screen, within } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { giveChartsRoom } from '../../../tests/chartRoom'
import { click, field, show, type } from '../../../tests/screen'
import { SAR } from '../../foundation/text/numbers'
import { printTable } from '../printTable'
import type { ProfitAndLoss } from './jsonColumns'
import { ProfitLossMount } from './ProfitLossMount'

/**
 * By documents April earns 800 and May 1000 - 100 - 20 = 880, together 1680. The expense has an
 * `amount` of 20 but `spent` 60, so it shows which of them a section counts: the statement takes
 * 20, the cycle 60.
 */
const figures: ProfitAndLoss = {
  documents: [
    { month: '2026-04', sales: 800, returns: 0, purchases: 900 },
    { month: '2026-05', sales: 1000, returns: 100, purchases: 0 },
  ],
  expenses: [
    ...[{ month: '2026-05', category: 'Coffee', non_cash: false, amount: 20, spent: 60, rows: 2, negative_rows: 1 }],
  ],
  payroll: [],
  hires: [],
  cash: [{ month: '2026-05', cash_in: 250, cash_out: 300 }],
  openPoCommitments: 77,
  monthsWithData: ['2026-06', '2026-05', '2026-04'],
}
/**
 * Hoisted because `vi.mock` moves above the imports, where an ordinary constant wouldn't exist
 * yet.
 */
const asked = vi.hoisted(() => vi.fn())
/** Questions from this day on have no answer yet. */
let unansweredFrom = ''
vi.mock('../../foundation/backend/useFigures', () => ({
  useFigures: (_: string, days: { p_from: string }) => {
    asked(days)
    // ISO days compare correctly as text, so a start of `2026-05-01` is not before `2026-05`, and
    // stays unanswered.
    return { figures: unansweredFrom && days.p_from >= unansweredFrom ? null : figures }
  },
}))
vi.mock('../printTable', () => ({ printTable: vi.fn() }))

// Only `Date` is faked. Real timers keep running, which `waitFor` needs while the chart is drawn.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-10T09:00:00Z'), toFake: ['Date'] })
  giveChartsRoom()
})
afterEach(() => {
  unansweredFrom = ''
  vi.useRealTimers()
})

const rowsOf = (testId: string) =>
  within(field(testId))
    .getAllByRole('row')
    .map(row => [...row.children].map(cell => cell.textContent))

test('the statement by documents and by the cash book, on screen and on paper', () => {
  show(<ProfitLossMount />)
  expect(field('pl-summary').textContent).toContain(SAR(1680))
  // Cell 0 is the row's name and the months follow from 1, so 5 is May and 13 the total.
  expect(rowsOf('pl-table').map(row => [row[0], row[5], row[13]])).toEqual([
    ['SAR', 'May', 'Total'],
    ['Revenue', '1,000.00', '1,800.00'],
    ['Returns', '-100.00', '-100.00'],
    ['Expenses', '-20.00', '-20.00'],
    ['Net profit', '880.00', '1,680.00'],
  ])

  click('pl-basis-cash')
  click('pl-period-quarterly')
  expect(screen.queryByTestId('pl-quarters')).toBeNull()
  // The cash book has 250 in and 300 out: -50 of 250 is -20.0%.
  expect(field('pl-summary').textContent).toContain('-20.0%')
  fireEvent.click(screen.getByText('Print preview'))
  click('pl-print')
  const [[title, columns, rows]] = vi.mocked(printTable).mock.calls
  expect(title).toBe('Profit & Loss (Cash/Liquid (actually collected only)) — 2026')
  expect(columns.map(({ label }) => label)).toEqual(['', 'Q1', 'Q2', 'Q3', 'Q4', 'Total'])
  expect(rows.at(-1)).toMatchObject({ label: 'Net profit', Q1: 0, Q2: -50, __total: -50 })
})

test('only whole years are asked for, and five of them side by side', () => {
  show(<ProfitLossMount />)
  asked.mockClear()
  const year = screen.getByRole('spinbutton', { name: 'Year' })
  // Typing a year passes through incomplete ones, which must not become questions.
  for (const text of ['', '2', '20', '202', '2024']) fireEvent.change(year, { target: { value: text } })
  expect(asked).toHaveBeenCalledWith({ p_from: '2024-01-01', p_to: '2024-12-31' })
  click('pl-period-yearly')
  expect(asked).toHaveBeenCalledWith({ p_from: '2020-01-01', p_to: '2024-12-31' })
  // The text comparison also catches half-typed years: `202-01-01` sorts before `2020`, as a
  // hyphen comes before a digit.
  expect(asked.mock.calls.every(([{ p_from }]) => p_from >= '2020')).toBe(true)
})

test('the cycle counts all spending and tells which of it to look at', async () => {
  show(<ProfitLossMount />)
  expect(field('cycle-card-opex').textContent).toContain(SAR(60))
  expect(field('dq-negative').textContent).toContain('1 expense row')
  expect(field('dq-unclassified').textContent).toContain('2 expense row')
  expect(field('open-po').textContent).toContain(SAR(77))
  // April lost money, May earned some, and for the other months the line has no point.
  const nodes = await vi.waitFor(() => {
    const found = field('net-chart').querySelectorAll('[data-node]')
    expect(found.length).toBeGreaterThan(0)
    return [...found]
  }, 10_000)
  // April is 800 - 900 = -100 and May 1000 - 100 - 60 = 840, hence one loss and one profit.
  expect(nodes.map(node => node.getAttribute('data-node'))).toEqual(['loss', 'profit'])
})

test('the last complete month is explained first, and one in progress with a warning', () => {
  show(<ProfitLossMount />)
  expect(asked).toHaveBeenCalledWith({ p_from: '2026-04-01', p_to: '2026-05-31' })
  expect(field('diag-headline').textContent).toContain('rose')
  // Row 0 is the heading. Purchases went from 900 to 0, the largest move between the two months,
  // and so come first.
  expect(rowsOf('diag-drivers').map(([item]) => item)[1]).toBe('Gross purchases')
  expect(screen.queryByTestId('diag-partial')).toBeNull()
  type('diag-month', '2026-06')
  expect(field('diag-partial')).toBeTruthy()
  expect(asked).toHaveBeenCalledWith({ p_from: '2026-05-01', p_to: '2026-06-30' })
})

test('a net profit without purchases and payroll doesn’t hide what the last month came to', () => {
  const seen = vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(() => {})
  show(<ProfitLossMount />)
  expect(field('pl-summary').textContent).toContain(`before purchases and payroll${SAR(1680)}`)
  // May's 900 after returns, less the 60 spent, is 840; there were no purchases or payroll that
  // month.
  expect(field('pl-after-costs').textContent).toContain(`May 2026 after purchases and payroll${SAR(840)}`)
  click('pl-why')
  expect(seen.mock.contexts).toEqual([field('diag-panel')])
  // What moved in the cash book left nothing out.
  click('pl-basis-cash')
  expect(field('pl-summary').textContent).not.toContain('purchases and payroll')
})

test('figures stay in view until those of another year or month are there, and aren’t printed as theirs', () => {
  show(<ProfitLossMount />)
  // June's comparison starts on 2026-05-01 and gets no answer, while the year's question, from
  // 2026-01-01, still does.
  unansweredFrom = '2026-05'
  type('diag-month', '2026-06')
  expect(field('diag-drivers').textContent).toContain('May 2026')
  expect(field('diag-drivers').textContent).not.toContain('Jun 2026')
  // Now only the next year lacks an answer: its question starts on 2027-01-01.
  unansweredFrom = '2027'
  fireEvent.click(screen.getByLabelText('+'))
  expect(field('pl-summary').textContent).toContain(SAR(1680))
  expect(screen.getByText<HTMLButtonElement>('Print preview').disabled).toBe(true)
})
