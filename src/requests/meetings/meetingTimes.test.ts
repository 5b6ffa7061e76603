/*
 * Pins the time rules to fixed moments: the proposed start, the conversion between field and
 * stored moment, and the starts that are refused.
 */
import { expect, test } from 'vitest'
import { momentOfField, proposedStart, startFault, toLocalDateTimeValue } from './meetingTimes'

// Seconds are dropped before the half hour is added: 10:30:45 gives exactly 11:00, while 10:31
// gives 11:01, rounded up to 11:05.
test.each([
  ['10:27:00', '11:00'],
  ['10:30:45', '11:00'],
  ['10:31:00', '11:05'],
  ['23:40:00', '00:10'],
])('a meeting planned at %s is proposed for %s', (now, start) => {
  expect(proposedStart(Date.parse(`2026-10-01T${now}+03:00`)).slice(11)).toBe(start)
})

test('a field shows the time of the company, wherever the device is', () => {
  expect(toLocalDateTimeValue('2026-10-01T22:30:00Z')).toBe('2026-10-02T01:30')
  expect(momentOfField('2026-10-02T01:30')).toBe('2026-10-01T22:30:00.000Z')
  expect([toLocalDateTimeValue('soon'), momentOfField('')]).toEqual(['', null])
})

test.each([
  ['an hour ago, for half an hour', '2026-10-01T09:00:00Z', 30, 'mt_err_past'],
  ['an hour ago, for two', '2026-10-01T09:00:00Z', 120, null],
  ['at no time', null, 30, 'mt_err_time'],
])('a meeting that began %s', (_, start, minutes, fault) => {
  // The translation hands back its key, so the key itself is compared.
  expect(startFault(start, minutes, key => key, Date.parse('2026-10-01T10:00:00Z'))).toBe(fault)
})
