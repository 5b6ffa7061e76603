import { expect, test } from 'vitest'
import { textOrder } from './order'
import { sortKeys } from './sortKeys'

test('keys sort every pair of texts as the collator does', () => {
  const texts = [
    '', '0', '00', '7', '07', '10', '9 9', '99', '٩', '۱۰', 'a', 'A', 'á', 'Ab', 'a b', 'a-b', 'a1', 'a01b', 'INV-2',
    'INV-10', 'INV-10/2', 'inv 3', 'أ', 'ا', 'آ', 'ء', 'ئ', 'ة', 'ه', 'مُحمّد', 'محمد', 'مـحمد', 'محمود', 'محمد 2', 'محمد 11',
    '«x»', '“x”', '1.5', '1,5', '-5', '5%', '(5)', 'x\u2066y', 'xy', 'xz',
  ] // biome-ignore format: a list to read across
  const keys = sortKeys(texts)!
  const wrong = texts.flatMap((a, i) =>
    texts
      .filter((b, j) => Math.sign(textOrder.compare(a, b)) !== Number(keys[i] > keys[j]) - Number(keys[i] < keys[j]))
      .map(b => [a, b]),
  )
  expect(wrong).toEqual([])
})

test('texts that only the collator can weigh have no keys', () => {
  expect(['straße', 'ﷺ', '日本', 'ـٔ'].map(text => sortKeys(['a', text]))).toEqual([null, null, null, null])
})
