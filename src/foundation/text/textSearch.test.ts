import { expect, test } from 'vitest'
import { textSearch } from './textSearch'

const TEXTS = ['A-1 أرز بسمتي', 'A-2 زيت الذرة', 'B-1 White rice', 'ARZ مُنظّف', 'B-2\nprice tag', 'B tea']

test.each([
  ['the beginning comes first, then words, then the rest', 'a', [0, 1, 3, 4]],
  ['a whole code comes before longer ones', 'b', [5, 2, 4]],
  ['any case', 'WHITE', [2]],
  ['a word before a part of one', 'rice', [2, 4]],
  ['letters as they are often typed', 'ارز', [0]],
  ['without vowel marks', 'منظف', [3]],
  ['an Arabic keyboard', 'a-٢', [1]],
  ['words in any order', 'ذره زيت', [1]],
  ['nothing typed yet', ' ', [0, 1, 2, 3]],
  ['nothing found', 'xyz', []],
])('%s', (_, query, places) => {
  expect(textSearch(TEXTS)(query, 4)).toEqual(places)
})

test('an empty list has nothing to suggest', () => {
  expect(textSearch([])('', 4)).toEqual([])
})
