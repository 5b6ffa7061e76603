import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { EXTRA_TABLES, MAIN_BACKUP_TABLES, NOT_IN_BACKUP } from '../../../src/admin/backup/tables'
import { newOwner } from '../../callers'
import { companyTables } from '../../companyTables'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test('a backup has a sheet for every table of a company, or a reason why not', async () => {
  const sheets = [...Object.values(MAIN_BACKUP_TABLES), ...EXTRA_TABLES.map(([table]) => table)]
  const known = [...sheets, ...Object.keys(NOT_IN_BACKUP)]
  expect(new Set(known).size).toBe(known.length)
  const tables = (await companyTables(db)).map(({ name }) => name)
  expect(tables.length).toBeGreaterThan(100)
  expect(
    tables.filter(table => !known.includes(table)),
    'without a sheet, or a reason why not, in src/admin/backup/tables.ts',
  ).toEqual([])
})

test('whoever takes a backup reads all of its tables', async () => {
  const owner = await newOwner(db)
  await owner.query("select demo_seed('retail')")
  const names = [...Object.values(MAIN_BACKUP_TABLES), ...EXTRA_TABLES.map(([table]) => table)]
  const [{ tables }] = await owner.query<{ tables: Record<string, { rows: number; hidden: number }> }>(
    "select backup_tables($1) -> 'tables' as tables",
    [names],
  )
  expect(Object.entries(tables).filter(([, { hidden }]) => hidden > 0)).toEqual([])
})
