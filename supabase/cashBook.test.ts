/*
 * Holds the words that the database answers for the cash book against the constant of the pages,
 * so a change to one list has to come with the same change to the other.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { CASHBOX_PREFIXES } from '../src/accounting/cashbookPrefixes'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test('pages and procedures tell the rows of the cash book by the same words', async () => {
  const { rows } = await db.query('select app.cashbook_prefixes() as words')
  expect(rows).toEqual([{ words: CASHBOX_PREFIXES }])
})
