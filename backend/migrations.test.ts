import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { PROJECT_DIR } from './cache'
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
  await expect(migrate(db, [changed, ...others, added])).rejects.toThrow(`another version, whose ${first.name}`)
  await expect(migrate(db, [first, ...others])).rejects.toThrow(
    `newer version has updated this database: ${added.name}`,
  )
  await db.close()
})

test('what was released stays to the letter, and what is new comes after it', async () => {
  const list = await readFile(join(PROJECT_DIR, 'supabase', 'released.sha256'), 'utf8')
  const released = list
    .trim()
    .split('\n')
    .map(line => line.split('  '))
  for (const [hash, path] of released) {
    const file = await readFile(join(PROJECT_DIR, path)).catch(() => '')
    expect(
      createHash('sha256').update(file).digest('hex'),
      `${path} was released, and databases that have it never read it again. Put it back as it was, and write the change into a new file. If it never came to the main branch, renew its line in supabase/released.sha256`,
    ).toBe(hash)
  }

  const paths = released.map(([, path]) => path)
  const last = paths.toSorted().at(-1) ?? ''
  for (const { name } of await migrationFiles()) {
    const path = `supabase/migrations/${name}`
    if (!paths.includes(path))
      expect(path > last, `${path} has to come after ${last}: begin its name with the time of now`).toBe(true)
  }
})
