import { expect, test } from 'vitest'
import {
  enteredAmount,
  formatInt,
  formatMoney,
  formatPercent,
  formatRiyals,
  formatShort,
  groupedAmount,
  num,
  parseNumber,
  roundCents,
  roundMoney,
  SAR,
  toLatinDigits,
} from './numbers'

const isolated = (text: string) => `\u2066${text}\u2069`

test.each([
  [1234.5, '1,234.50 SAR'],
  ['1234567.899', '1,234,567.90 SAR'],
  [-1.5, '-1.50 SAR'],
  [-0.004, '0.00 SAR'],
  [0.125, '0.13 SAR'],
  [-0.125, '-0.13 SAR'],
  ['no number', '0.00 SAR'],
  [undefined, '0.00 SAR'],
])('SAR of %s', (amount, text) => expect(SAR(amount)).toBe(isolated(text)))

test.each([
  [1234.5, '1,234.50', '1,235'],
  [99_999.999, '100,000', '100K'],
  [-2.999, '-3', '-3'],
  [98_948_167.68, '98,948,167.68', '98.9M'],
  [0.004, '0', '0'],
])('%s riyals in a list, and in a ring', (amount, whole, short) => {
  expect([formatRiyals(amount), formatShort(amount)]).toEqual([whole, short])
})

test('an amount without a currency is in riyals', () => {
  expect(formatMoney(5, 'USD')).toBe(isolated('5.00 USD'))
  expect(formatMoney(5, '')).toBe(isolated('5.00 SAR'))
})

test.each([
  ['1,234.50', 1234.5],
  ['(500)', -500],
  ['-99', -99],
  ['١٢٫٥', 12.5],
  ['١٬٢٣٤٫٥', 1234.5],
  ['۱۲', 12],
  ['SAR 99', 99],
  ['ر.س. 99', 99],
  ['(٩٩ ر.س)', -99],
  [SAR(-57.75), -57.75],
  [' 7 ', 7],
  ['1,5', 15],
  ['5-3', 53],
  ['1.2.3', 1.2],
  ['-', 0],
  ['', 0],
  [null, 0],
  [-3.5, -3.5],
])('parseNumber reads %j as %s', (typed, number) => expect(parseNumber(typed)).toBe(number))

test.each([
  ['1,234,567.50', '1234567.50'],
  ['1 234', '1234'],
  ['١٬٢٣٤٫٥ ر.س', '1234.5'],
  [SAR(-57.75), '-57.75'],
  ['(SAR 500)', '-500'],
  ['1500.', '1500.'],
  ['-', '-'],
  ['', ''],
  ['1500,75', null],
  ['0,018', null],
  ['٠٬٠١٨', null],
  ['0.018', '0.018'],
  ['1.500,75', null],
  ['1500*2', null],
  ['5-3', null],
  ['1.2.3', null],
  ['2 5', null],
  ['5k', null],
])('the entry %j is the amount %j', (entry, amount) => expect(enteredAmount(entry)).toBe(amount))

test('digits are grouped before the point alone, and only in a number', () => {
  const grouped = ['999', '1234', '-1234567.8912', '12345.', '1500*2', ''].map(groupedAmount)
  expect(grouped).toEqual(['999', '1,234', '-1,234,567.8912', '12,345.', '1500*2', ''])
})

test('quantities and rates keep the decimals that they have', () => {
  expect([2.5, 1234, 1.23456, -0.0001, 'x'].map(formatInt)).toEqual(['2.5', '1,234', '1.235', '0', '0'])
  expect([15, 33.333, 1250, -0.01].map(formatPercent)).toEqual(['15%', '33.3%', '1,250%', '0%'])
})

test('amounts are rounded to the halala, money as people do it', () => {
  expect([1.005, 1.235, -0.125, 'x'].map(roundCents)).toEqual([1, 1.24, -0.12, 0])
  expect(roundMoney(1.005)).toBe(1.01)
})

test('what gives no number counts as nothing', () => {
  expect(['12.5', '', null, undefined, 'x', Number.NaN].map(num)).toEqual([12.5, 0, 0, 0, 0, 0])
})

test('both kinds of Arabic digits become Latin ones, and nothing else changes', () => {
  expect(toLatinDigits('شقة ٠١٢٣٤٥٦٧٨٩ ۰۱۲۳۴۵۶۷۸۹٫')).toBe('شقة 0123456789 0123456789٫')
  expect(toLatinDigits(null)).toBe('')
})
