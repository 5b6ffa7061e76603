import { expect, test } from 'vitest'
import { fillTemplate } from './fillTemplate'
import { ltr } from './ltr'
import { moduleTexts } from './moduleTexts'

/** A date or code that no line tears and no Arabic word turns around. */
const kept = (code: string) => ltr(code.replaceAll('-', '-\u2060'))

test.each([
  ['a date', '2026-12-24', kept('2026-12-24')],
  ['a month', '2026-12', kept('2026-12')],
  ['a code that begins with its number', '1001-A', kept('1001-A')],
  ['a date that was set apart before', ltr('2026-12-24'), kept('2026-12-24')],
  ['codes among words', 'من INV-2026-01', `من ${kept('INV-2026-01')}`],
  ['a percentage', '12.5%', kept('12.5%')],
  ['a range of numbers, which reads as the page does', '5-10', '5-10'],
  [
    'an address, which must open as it is',
    'https://navo.example/m-1?code=AB-12',
    'https://navo.example/m-1?code=AB-12',
  ],
  ['a phone number', '+966-55-1234567', '+966-55-1234567'],
])('in an Arabic sentence: %s', (_, value, shown) => {
  expect(fillTemplate('حتى {value}', { value })).toBe(`حتى ${shown}`)
  expect(fillTemplate('Until {value}', { value })).toBe(`Until ${value}`)
})

test('a text keeps the sign of a percentage behind its number, whether that is filled in or written there', () => {
  const text = moduleTexts({ growth: ['أعلى {n}% من 100%', 'Above {n}% of 100%'] })
  expect(fillTemplate(text('ar', 'growth'), { n: 7 })).toBe(`أعلى ${ltr('7%')} من ${ltr('100%')}`)
  expect(fillTemplate(text('en', 'growth'), { n: 7 })).toBe('Above 7% of 100%')
})
