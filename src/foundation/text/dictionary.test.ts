import { expect, test } from 'vitest'
import { translate } from './dictionary'
import { fillTemplate } from './fillTemplate'

test('a key without a text shows as it is', () => {
  expect(translate('ar', 'no_such_key')).toBe('no_such_key')
  expect(translate('en', 'constructor')).toBe('constructor')
  expect([translate('ar', 'ss_mt_min'), translate('en', 'ss_mt_min')]).toEqual(['دقيقة', 'min'])
})

test('values fill the places of their names, and a missing one leaves nothing', () => {
  expect(fillTemplate('{n} of {total}, {n}{rest}', { n: 0, total: '$&' })).toBe('0 of $&, 0')
  expect(fillTemplate(undefined)).toBe('')
})
