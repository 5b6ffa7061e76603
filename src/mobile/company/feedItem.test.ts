/*
 * Pins down how feed items and phone book entries turn into what the employee reads, finds and can
 * open. Time is passed in as a fixed instant, so the results don't depend on the day the tests
 * run.
 */
import { expect, test } from 'vitest'
import { type FeedItem, feedFacts, feedLink, timeLeft } from './feedItem'
import { inPhoneBook } from './phoneBook'

/**
 * This is 10:00 in Riyadh, three hours ahead of UTC.
 */
const NOW = Date.parse('2026-12-20T07:00:00Z')
const inMinutes = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString()
const item = (values: Partial<FeedItem>): FeedItem => ({ id: 'x', new: false, ...values })

test.each([
  [-3, 'جارٍ الآن'],
  [59.4, 'بعد 59 د'],
  [59.6, 'بعد 1 س'],
  [90, 'بعد 1 س'],
  [1439, 'بعد 23 س'],
  [3000, 'بعد يومين'],
])('a meeting in %d minutes: %s', (minutes, text) => {
  // Minutes are rounded before the unit is chosen: 59.4 stays 59 minutes, but 59.6 becomes 60 and
  // so one hour. Hours and days are rounded down.
  expect(timeLeft(inMinutes(minutes), NOW)).toBe(text)
})

test('a card tells what is known, in the time of Riyadh', () => {
  // 21:30 UTC is already 00:30 of the next day in Riyadh, and 870 minutes away, which gives 14
  // hours.
  expect(feedFacts('meetings', item({ starts_at: '2026-12-20T21:30:00Z', minutes: 45 }), NOW)).toEqual([
    ...['21/12/2026, 00:30', 'بعد 14 س', '45 د'],
  ])
  const job = item({ department: 'المبيعات', type: 'full_time', vacancies: 2, closing: '2026-12-31' })
  expect(feedFacts('jobs', job, NOW)).toEqual(['المبيعات', 'دوام كامل', 'شاغران', 'حتى 31/12/2026'])
  expect(feedFacts('news', item({ by: null, from: null }), NOW)).toEqual([])
})

test.each(['http://jobs.test', 'javascript:alert(1)', 'data:text/html,x', '//jobs.test', '', null])(
  '%j is never opened',
  address => {
    expect(feedLink('jobs', item({ url: address }))).toBeNull()
    expect(feedLink('meetings', item({ link: address }))).toBeNull()
  },
)

test('colleagues are found by all that stands there', () => {
  const omar = {
    id: '1',
    name: 'عمر',
    job_title: 'foreman',
    department: 'Stores',
    phone: null,
    extension: '12',
    email: null,
  }
  for (const search of ['', '  ', 'FORE', 'عمر', '12', 'stores', 'stores عمر'])
    expect(inPhoneBook(omar, search, '')).toBe(true)
  // A missing phone or email must not be searched as the word "null".
  expect(inPhoneBook(omar, 'null', '')).toBe(false)
  expect(inPhoneBook(omar, '', 'Sales')).toBe(false)
})
