/*
 * Checks that `table_changes` loses no row when transactions overlap. Each answer carries a
 * moment, which goes back as `since` in the next question.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { realPostgres } from '../backend/realPostgres'
import { newOwner } from './callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

interface Changes {
  moment: string
  tables: { rows: { name: string }[] }[]
}

test('a page hears of what was being saved while it asked, and of nothing twice once that is stored', async () => {
  const owner = await newOwner(db)
  const ask = async (since: string): Promise<[moment: string, names: string[]]> => {
    const tables = [{ table: 'customers', since }]
    const [{ changes }] = await owner.query<{ changes: Changes }>('select table_changes($1) as changes', [tables])
    return [changes.moment, changes.tables[0].rows.map(({ name }) => name).sort()]
  }
  const save = (name: string) => owner.query('insert into customers (name) values ($1)', [name])

  const [{ moment: start }] = await owner.query<{ moment: string }>("select database_features() ->> 'moment' as moment")
  let moment = start
  let asked: string[] = []
  // 'slow' is written first but committed only when this callback is done; 'quick' and the
  // question go through `owner`, outside `tx`.
  await owner.run(async tx => {
    await tx.query("insert into customers (name) values ('slow')")
    await save('quick')
    ;[moment, asked] = await ask(start)
  })
  expect(asked).toEqual(['quick'])
  ;[moment, asked] = await ask(moment)
  // 'quick' comes a second time, because the moment returned before couldn't pass over the
  // transaction that was still open.
  expect(asked).toEqual(['quick', 'slow'])
  // As soon as nobody is still saving who began before, in whatever database of the server.
  await vi.waitFor(async () => {
    ;[moment, asked] = await ask(moment)
    expect(asked).toEqual([])
  }, 10_000)
})
