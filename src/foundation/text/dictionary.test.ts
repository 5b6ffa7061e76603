import { expect, test } from 'vitest'
import { APP_DICTIONARY, translate } from './dictionary'
import { fillTemplate } from './fillTemplate'
import { textIn } from './lookup'

test('a key without a text shows as it is', () => {
  expect(textIn(APP_DICTIONARY, 'ar', 'no_such_key')).toBe('no_such_key')
  expect(textIn(APP_DICTIONARY, 'en', 'constructor')).toBe('constructor')
  expect([translate('ar', 'ss_mt_min'), translate('en', 'ss_mt_min')]).toEqual(['دقيقة', 'min'])
  // @ts-expect-error A misspelt key fails the type check.
  translate('en', 'ss_mt_minn')
})

test('values fill the places of their names, and a missing one leaves nothing', () => {
  expect(fillTemplate('{n} of {total}, {n}{rest}', { n: 0, total: '$&' })).toBe('0 of $&, 0')
  expect(fillTemplate(undefined)).toBe('')
})
