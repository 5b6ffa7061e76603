import { expect, test } from 'vitest'
import { DAYS_AFTER, fillCounts } from './fillCounts'

const SALES = '{n:فاتورة واحدة|فاتورتان|# فواتير|# فاتورة} من {name}'

test.each([
  [0, 'منذ 0 يوم', '0 فاتورة', '0 days'],
  [1, 'منذ يوم واحد', 'فاتورة واحدة', '1 day'],
  [2, 'منذ يومين', 'فاتورتان', '2 days'],
  [10, 'منذ 10 أيام', '10 فواتير', '10 days'],
  [11, 'منذ 11 يومًا', '11 فاتورة', '11 days'],
  [102, 'منذ 102 يوم', '102 فاتورة', '102 days'],
  ['1,003', 'منذ 1,003 أيام', '1,003 فواتير', '1,003 days'],
  [2.5, 'منذ 2.5 يوم', '2.5 فاتورة', '2.5 days'],
])('%s counted', (n, since, sales, days) => {
  expect(fillCounts(`منذ ${DAYS_AFTER}`, { n })).toBe(since)
  expect(fillCounts(SALES, { n, name: '{n:x|y}' })).toBe(`${sales} من {n:x|y}`)
  expect(fillCounts('{n:# day|# days}', { n })).toBe(days)
})
