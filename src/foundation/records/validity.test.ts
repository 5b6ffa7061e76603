import { expect, test } from 'vitest'
import { daysLeftText, daysUntil, validityOf } from './validity'

const TODAY = '2026-06-15'

test.each([
  ['2026-07-16', 'valid'],
  ['2026-07-15', 'expiring'],
  // Its last day still counts.
  [TODAY, 'expiring'],
  ['2026-06-14', 'expired'],
  [null, 'valid'],
  ['soon', 'valid'],
])('until %s: %s', (until, expected) => {
  expect(validityOf(until, TODAY, 30)).toBe(expected)
})

test.each([
  [0, 'آخر يوم', 'Last day'],
  [1, 'باقي يوم واحد', '1 day left'],
  [2, 'باقي يومان', '2 days left'],
  [10, 'باقي 10 أيام', '10 days left'],
  [11, 'باقي 11 يومًا', '11 days left'],
  [100, 'باقي 100 يوم', '100 days left'],
  [-1, 'انتهى أمس', 'Expired yesterday'],
  [-103, 'انتهى منذ 103 أيام', 'Expired 103 days ago'],
])('%i days', (days, ar, en) => {
  expect([daysLeftText(days, 'ar'), daysLeftText(days, 'en')]).toEqual([ar, en])
})

test('a day that isn’t one is no number of days', () => {
  expect([daysUntil('2026-02-30', TODAY), daysUntil(undefined, TODAY)]).toEqual([null, null])
})
