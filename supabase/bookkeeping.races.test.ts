/*
 * Lets sixteen workers of one company do sixty random tasks each against one database at the same
 * time, and then compares its accounts with its documents. A refusal that REFUSALS knows is passed
 * over. Any other error, such as a deadlock found by Postgres, fails the test under the name of
 * its task.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../backend/realPostgres'
import { BALANCES, CHECKS, REFUSALS, randomNumbers, tasksOf } from './bookkeeping'
import { newOwner } from './callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('a whole office that works at once leaves its books right, and nobody waits for ever', async () => {
  const owner = await newOwner(db)
  await Promise.all(
    Array.from({ length: 16 }, async (_, place) => {
      // The seeds differ, from 17 to 15152. What a number picks still depends on the rows that the
      // others have stored by then.
      const random = randomNumbers(place * 1009 + 17)
      const { tasks, goToMonth } = tasksOf(db, owner, random)
      goToMonth(1 + (place % 3))
      const names = Object.keys(tasks) as (keyof typeof tasks)[]
      for (let at = 0; at < 60; at++) {
        const name = names[random(names.length)]
        try {
          await tasks[name]()
        } catch (error) {
          if (!REFUSALS.test(`${error}`)) throw new Error(`${name}: ${error}`, { cause: error })
        }
      }
    }),
  )
  for (const { account, documents, journal } of await owner.query(BALANCES)) {
    expect(journal, `account ${account}`).toBeCloseTo(documents as number, 4)
  }
  for (const { check_key, operational, ledger } of await owner.query(CHECKS, [null, null])) {
    expect(ledger, `${check_key}`).toBeCloseTo(operational as number, 4)
  }
})
