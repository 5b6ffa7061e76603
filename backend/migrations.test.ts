import { expect, test } from 'vitest'
import { migrate, migrationFiles } from './database'
import { testDatabase } from './testing'

test('the hosted service takes every migration, and none twice', async () => {
  const names = (await migrationFiles()).map(({ name }) => name)
  expect(names.filter(name => !/^\d{14}_[\w-]+\.sql$/.test(name))).toEqual([])
  // It knows them by their stamps alone.
  expect(new Set(names.map(name => name.slice(0, 14))).size).toBe(names.length)
})

test('the hosted service’s own tool divides every migration into statements', async () => {
  // It takes the first "end" outside quotes and brackets for that of the body, also that of a "case" or of a word such as
  // "attendance". CI tries the tool itself.
  const bodies = (sql: string): string => {
    const shorter = sql.replace(/(\$\w*\$)[\s\S]*?\1|\([^()]*\)/g, '')
    return shorter === sql ? sql : bodies(shorter)
  }
  const cutShort = (await migrationFiles()).filter(({ sql }) =>
    /\bbegin atomic\b(?:(?!end)[\s\S])*end(?!;)/i.test(bodies(sql)),
  )
  expect(cutShort.map(({ name }) => name)).toEqual([])
})

test('a database goes on with new files, and not with changed ones', async () => {
  const db = await testDatabase()
  const [first, ...others] = await migrationFiles()
  const added = { name: '20990101000000_added.sql', sql: 'create table public.added ()' }
  expect(await migrate(db, [first, ...others, added])).toEqual([added.name])

  const changed = { ...first, sql: `${first.sql}\nselect 1;` }
  await expect(migrate(db, [changed, ...others, added])).rejects.toThrow(`an earlier ${first.name}`)
  await expect(migrate(db, [first, ...others])).rejects.toThrow('npm run fresh')
  await db.close()
})
