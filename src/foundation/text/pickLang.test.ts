import { expect, test } from 'vitest'
import { pickLang } from './pickLang'

test.each([
  [{ ar: 'نعم', en: 'Yes' }, 'en', 'Yes'],
  [{ ar: 'نعم' }, 'en', 'نعم'],
  [{ en: 'Yes' }, 'ar', 'Yes'],
  [{ ar: null, en: 'Yes' }, 'ar', 'Yes'],
  ['Yes', 'ar', 'Yes'],
  [0, 'ar', 0],
  [null, 'ar', null],
  [['ar'], 'ar', ['ar']],
])('%j in "%s" is %j', (value, lang, text) => {
  expect(pickLang(value, lang)).toEqual(text)
})
