/*
 * Puts pairs of names through app.name_key on the server and nameKey on the page. Both must give
 * the same key for each name, and the two keys of a pair must be equal just where the pair counts
 * as one name. A change to either function therefore needs the same change in the other.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { nameKey } from '../../../src/foundation/text/names'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const AMAL = 'شركة الأمل'

// NFD takes أ apart into an alif and a separate hamza mark. The digits in ١۲ come from two
// scripts, Arabic and Persian.
test.each<[string, string, string, boolean]>([
  ['hamza on an alif', AMAL, 'شركة الامل', true],
  ['hamza on other letters', 'مؤسسة الهيئة', 'موسسة الهيية', true],
  ['hamza at the end', 'أسماء', 'اسما', true],
  ['ta marbuta', AMAL, 'شركه الأمل', true],
  ['alif maqsura', 'مصطفى', 'مصطفي', true],
  ['vowel marks and stretched letters', AMAL, 'شَرِكَة الأمـــل', true],
  ['letters that were put together of two', AMAL, AMAL.normalize('NFD'), true],
  ['direction marks', AMAL, `\u200f${AMAL}\u202c\u2069`, true],
  ['characters without a width', AMAL, 'شر\u200bكة\u200d الأمل\ufeff', true],
  ['blanks of every kind', AMAL, '\u00a0شركة\u2003\t\n\u202fالأمل\u3000', true],
  ['case', 'Noor École', ' NOOR  ÉCOLE', true],
  ['digits of either script', 'فرع 12', 'فرع ١۲', true],
  ['another word', AMAL, 'شركة الأمل للتجارة', false],
  ['words written as one', AMAL, 'شركةالأمل', false],
  ['another letter', 'سعد', 'سعيد', false],
])('page and server compare names alike: %s', async (_, one, other, isSame) => {
  const { rows } = await db.query<{ one: string; other: string }>(
    'select app.name_key($1) as one, app.name_key($2) as other',
    [one, other],
  )
  // The keys themselves are compared, not just whether they match.
  expect(rows).toEqual([{ one: nameKey(one), other: nameKey(other) }])
  expect(nameKey(one) === nameKey(other)).toBe(isSame)
})
