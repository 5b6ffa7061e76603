/*
 * Renders the report panel with its figures, its print frame and its download replaced by spies,
 * then follows one user through it. Typing dates shows which arguments are asked for, and the
 * print and export buttons show what reaches the paper and the file. The figures are the same
 * whatever is asked, so only the recorded arguments tell the periods apart.
 */
import { expect, test, vi } from 'vitest'
import { click, type as enter, field, show } from '../../../tests/screen'
import { printHtmlInFrame } from '../../foundation/paper/printFrame'
import { downloadFile } from '../../foundation/sheets/download'
import type { TradeSums } from './jsonColumns'
import { TradeReportPanel } from './TradeReportPanel'

/**
 * January comes to 1150 - 150.5 = 999.5 after its notes, and 1150 against the earlier 1000 is
 * +15%. The name holds markup so that the paper has something to escape.
 */
const sums: TradeSums = {
  ...{ from: '2026-01-01', to: '2026-02-28', cut: true, ranged: true },
  months: [
    { key: '2026-01', count: 1, net: 1000, vat: 150, total: 1150, adj: -150.5 },
    { key: '2026-02', count: 0, net: 0, vat: 0, total: 0, adj: 0 },
  ],
  parties: [{ name: '<b>Amal</b>', count: 1, total: 1150 }],
  topDay: { day: '2026-01-05', total: 1150 },
  prev: { from: '2025-11-03', to: '2025-12-31', total: 1000 },
}
/**
 * Vitest moves vi.mock above the imports, so a spy that a factory refers to has to be hoisted as
 * well.
 */
const asked = vi.hoisted(() => vi.fn())
vi.mock('../../foundation/backend/useFigures', () => ({
  useFigures: (name: string, args: object) => {
    if (name === 'trade_parties') return { figures: ['Amal'] }
    asked(args)
    return { figures: sums }
  },
}))
vi.mock('../../foundation/paper/printFrame', () => ({ printHtmlInFrame: vi.fn() }))
// The rest of the module stays real; only the last step, handing over the file, is caught.
vi.mock('../../foundation/sheets/download', async original => ({ ...(await original()), downloadFile: vi.fn() }))

test('a period that ends before it starts is told and not asked for; paper and file hold what the screen shows', () => {
  show(
    <TradeReportPanel
      kind="sales"
      partyLabel="Customer"
      reportTitle="Sales report"
      fileName="sales-report"
      testId="r"
    />,
  )
  enter('r-from', '2026-03-02')
  expect(asked).toHaveBeenLastCalledWith({ p_kind: 'sales', p_from: '2026-03-02', p_to: null, p_party: null })
  // The start is now a day after the end, so both ends are asked for as null, not just the wrong
  // one.
  enter('r-to', '2026-03-01')
  expect(asked).toHaveBeenLastCalledWith({ p_kind: 'sales', p_from: null, p_to: null, p_party: null })
  expect(field('r-bad').textContent).toBe('The start date is after the end date')
  expect(field('r-cut').textContent).toContain('2026-02-28')
  expect(field('dash-kpi-prev').textContent).toContain('+15%')

  click('r-print')
  const [[html]] = vi.mocked(printHtmlInFrame).mock.calls
  expect(html).toContain('&lt;b&gt;Amal&lt;/b&gt;')
  expect(html).toContain('999.50 SAR')
  expect(html).toContain('nothing after')

  click('r-export')
  const [[csv, , name]] = vi.mocked(downloadFile).mock.calls
  // February has no documents and still gets a line, since the file lists every month.
  expect(String(csv).trim().split('\r\n')).toEqual([
    'Month,Documents,Net before VAT,VAT,Total,Adjustments (notes),Total after adjustments',
    '2026-01,1,1000,150,1150,-150.5,999.5',
    '2026-02,0,0,0,0,0,0',
  ])
  expect(name).toMatch(/^sales-report-\d{4}-\d\d-\d\d\.csv$/)
})
