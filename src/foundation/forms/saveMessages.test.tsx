import { expect, test } from 'vitest'
import { storeLang } from '../text/language'
import { ltr } from '../text/ltr'
import { moduleTexts } from '../text/moduleTexts'
import { addRefusals, blankDatesToNull, failureReason, isOutage, saveErrorText } from './saveMessages'

test('a cleared date is saved as no date, other fields as they are', () => {
  const cleared = { date: '', due_date: '', date_from: '', paid_at: '', id_expiry: '', contract_end: '' }
  const kept = { notes: '', update: '', updated_at: '2026-01-05', qty: 0 }
  const saved = blankDatesToNull({ ...cleared, ...kept })
  expect(saved).toEqual({ ...kept, ...Object.fromEntries(Object.keys(cleared).map(name => [name, null])) })
})

test('a known refusal is told in words, any other as the server put it', () => {
  expect(saveErrorText('P0001: branch_not_in_tenant (invoices)')).toBe('الفرع المختار غير صالح.')
  expect(saveErrorText('duplicate key value')).toBe('duplicate key value')
})

test.each([
  [
    'a refusal in the language of the page',
    { message: 'period_locked: الفترة المحاسبية مقفلة حتى 2026-03-31', code: 'P0001' },
    `The accounting period is closed through ${ltr('2026-03-31')}`,
    false,
  ],
  [
    'a right that is missing',
    { message: 'new row violates row-level security policy', code: '42501' },
    'You don’t have the right to do this',
    false,
  ],
  [
    'a value that a table refuses',
    { message: 'violates check constraint', code: '23514' },
    'One of the entries wasn’t accepted. Check the fields',
    false,
  ],
  [
    'no network',
    { message: 'TypeError: Failed to fetch', code: '' },
    'No connection. Check the network and try again',
    true,
  ],
  [
    'a gateway that answers for the service',
    { message: '<html>502 Bad Gateway</html>' },
    'The service isn’t answering. Try again in a moment',
    true,
  ],
  ['a failure of our own', new Error('no words for it'), 'no words for it', false],
])('%s', (_, error, words, outage) => {
  storeLang('en')
  expect(failureReason(error)).toBe(words)
  expect(isOutage(error)).toBe(outage)
})

test('modules say what their own refusals mean', () => {
  storeLang('en')
  const texts = moduleTexts({
    cup: ['لا يوجد كوب', 'There is no cup'],
    cup_broken: ['الكوب {value} مكسور', 'Cup {value} is broken'],
  })
  addRefusals(texts, 'cup', 'cup_broken')
  expect(saveErrorText('cup_broken: الكوب C-7، مكسور')).toBe(`Cup ${ltr('C-7')} is broken`)
  expect(saveErrorText('cup_broken: الكوب «Tea 2 go» مكسور')).toBe('Cup Tea 2 go is broken')
})
