import { expect, test } from 'vitest'
import { readDate, readMonth, readShortDate, readTime, spacedDate } from './typedDates'

test.each([
  ['2026-02-15', '2026-02-15'],
  ['15/2/2026', '2026-02-15'],
  ['15-02-2026', '2026-02-15'],
  ['2026/2/5', '2026-02-05'],
  ['1.2.2026', '2026-02-01'],
  ['١٥/٢/٢٠٢٦م', '2026-02-15'],
  ['\u200f15/02/2026 ', '2026-02-15'],
  ['20260215', '2026-02-15'],
  ['20022026', '2026-02-20'],
  ['19112025', '2025-11-19'],
  ['a day that does not exist: 30/2/2026', null],
  ['30/2/2026', null],
  ['2/15/2026', null],
  ['15/2/26', null],
  ['15/2', null],
  ['15/2/2026/1', null],
  ['1447/8/27', null],
  ['202602', null],
  ['', null],
])('"%s" is the day %s', (typed, date) => expect(readDate(typed)).toBe(date))

test.each([
  ['5', '2026-02-05'],
  ['٢٨', '2026-02-28'],
  ['5/12', '2026-12-05'],
  ['05-3', '2026-03-05'],
  ['30', null],
  ['5/13', null],
  ['5/', null],
  ['5/12/26', null],
  ['2026', null],
  ['', null],
])('"%s" in February 2026 is the day %s', (typed, date) => expect(readShortDate(typed, '2026-02-10')).toBe(date))

test.each([
  [readMonth, '2/2026', '2026-02'],
  [readMonth, '202612', '2026-12'],
  [readMonth, '2026-13', null],
  [readTime, '9:30', '09:30'],
  [readTime, '٢١٠٥', '21:05'],
  [readTime, '24:00', null],
  [readTime, '9', null],
])('%o reads "%s" as %s', (read, typed, value) => expect(read(typed)).toBe(value))

test('a date that is typed digit by digit is read as it was meant, whichever part comes first', () => {
  const typed = (keys: string) => [...keys].reduce((text, key) => spacedDate(text + key), '')
  expect(typed('20260215')).toBe('2026-02-15')
  expect(typed('2026-2-5')).toBe('2026-2-5')
  expect(typed('15/2/2026')).toBe('15/2/2026')
  expect(readDate(typed('20022026').replaceAll('-', ''))).toBe('2026-02-20')
})
