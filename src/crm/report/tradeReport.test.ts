/*
 * Checks the presets and the arithmetic of the report on one small set of sums. The later tests
 * change a few fields of that set, so their expected numbers can be followed from it by hand.
 */
import { expect, test } from 'vitest'
import type { TradeSums } from './jsonColumns'
import { aggregateTradeDocs, tradePeriodRange } from './tradeReport'

// Each row is the preset, today, and the expected first and last day. The rows cover a step back
// over the new year, a 31st whose previous month is shorter, and a leap day.
test.each([
  ['q', '2026-05-10', '2026-04-01', '2026-06-30'],
  ['last', '2026-01-15', '2025-12-01', '2025-12-31'],
  ['last', '2026-03-31', '2026-02-01', '2026-02-28'],
  ['this', '2028-02-29', '2028-02-01', '2028-02-29'],
  ['y', '2026-05-10', '2026-01-01', '2026-12-31'],
  ['all', '2026-05-10', '', ''],
] as const)('the period "%s" on %s', (period, today, from, to) => {
  expect(tradePeriodRange(period, today)).toEqual({ from, to })
})

/**
 * The parties add up to 230.2, as do the months, so the shares come to 100. February and March are
 * equal on purpose.
 */
const sums: TradeSums = {
  ...{ from: '2026-01-01', to: '2026-03-31', cut: false, ranged: true },
  months: [
    { key: '2026-01', count: 0, net: 0, vat: 0, total: 0, adj: -50 },
    { key: '2026-02', count: 1, net: 100, vat: 15, total: 115.1, adj: 0 },
    { key: '2026-03', count: 2, net: 100, vat: 15, total: 115.1, adj: 0.1 },
  ],
  parties: [
    { name: 'Amal', count: 2, total: 200.1 },
    { name: 'Noor', count: 1, total: 30.1 },
  ],
  topDay: null,
  prev: { from: '2025-10-03', to: '2025-12-31', total: 200 },
}

// After notes 230.2 - 49.9 = 180.3; per document 230.2 / 3 = 76.73; Amal's share 200.1 / 230.2 =
// 86.9%; the change (230.2 - 200) / 200 = 15.1%. Of the two equal months the earlier is the best.
test('totals, shares and the change follow from the months', () => {
  const report = aggregateTradeDocs(sums)
  expect(report.totals).toEqual({
    count: 3,
    net: 200,
    vat: 30,
    total: 230.2,
    adj: -49.9,
    after: 180.3,
    worth: 230.2,
    avg: 76.73,
  })
  expect(report.parties.map(({ share, avg }) => [share, avg])).toEqual([
    [86.9, 100.05],
    [13.1, 30.1],
  ])
  expect([report.best?.key, report.prev?.changePct]).toEqual(['2026-02', 15.1])
})

test('a typing error that was cancelled is neither the best month nor part of what is compared', () => {
  const [january, february, march] = sums.months
  // February's worth of 0 must win over its total of 100,000. That leaves 100 in all: half of the
  // earlier 200, and 50 for each of two documents.
  const months = [january, { ...february, total: 100_000, worth: 0 }, { ...march, worth: 100 }]
  const report = aggregateTradeDocs({ ...sums, months, parties: [{ name: 'Amal', count: 2, total: 100 }] })
  expect([report.best?.key, report.prev?.changePct, report.totals.avg]).toEqual(['2026-03', -50, 50])
  expect(report.parties[0].share).toBe(100)
})

// With no worth, no documents and an earlier total of 0, the best month and the change are null
// and the average is 0 rather than a division by zero.
test('nothing sold is nothing to compare', () => {
  const months = sums.months.slice(0, 1)
  const report = aggregateTradeDocs({ ...sums, months, parties: [], prev: { ...sums.prev!, total: 0 } })
  expect([report.best, report.prev?.changePct, report.totals.avg]).toEqual([null, null, 0])
})
