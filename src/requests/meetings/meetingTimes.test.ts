import { expect, test } from 'vitest'
import { momentOfField, proposedStart, toLocalDateTimeValue } from './meetingTimes'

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
