/*
 * Plays four months of random tasks for one company, 120 a month, and holds its accounts against
 * its documents twice: as the tasks left them, and after the entries of documents were deleted and
 * posted again by the backfill.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { BALANCES, CHECKS, REFUSALS, randomNumbers, tasksOf } from './bookkeeping'
import { newOwner } from './callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test.each([1, 2, 3])(
  'whatever a company does, its accounts say what its documents say (%i)',
  async seed => {
    const owner = await newOwner(db)
    const random = randomNumbers(seed * 7919)
    const { tasks, goToMonth } = tasksOf(db, owner, random)
    const done: Record<string, number> = {}
    for (let month = 1; month <= 4; month++) {
      goToMonth(month)
      for (let at = 0; at < 120; at++) {
        const name = Object.keys(tasks)[random(Object.keys(tasks).length)] as keyof typeof tasks
        try {
          await tasks[name]()
          done[name] = (done[name] ?? 0) + 1
        } catch (error) {
          if (!REFUSALS.test(`${error}`)) throw new Error(`${name}: ${error}`, { cause: error })
        }
      }
    }
    // In 480 tries each task has to get through at least once, or the checks below would prove
    // nothing about it. A task that found nothing to do counts as well.
    expect(Object.keys(done)).toHaveLength(Object.keys(tasks).length)

    const check = async () => {
      for (const { account, documents, journal } of await owner.query(BALANCES)) {
        expect(journal, `account ${account}`).toBeCloseTo(documents as number, 4)
      }
      // The second period starts and ends within a month, so that there are documents on both
      // sides of its bounds.
      for (const period of [
        [null, null],
        ['2025-02-05', '2025-03-20'],
      ]) {
        for (const { check_key, operational, ledger } of await owner.query(CHECKS, period)) {
          expect(ledger, `${check_key} ${period}`).toBeCloseTo(operational as number, 4)
        }
      }
    }
    await check()

    // The same documents, had the journal come later. What was written by hand stays, with its money.
    await db.query(
      `delete from journal_entries
     where tenant_id = $1 and source in (select app.journalled_tables()) and source_id not like 'je-%'`,
      [owner.id],
    )
    const waiting = async () => (await owner.query('select unposted_documents() as left'))[0].left
    const missing = await waiting()
    let posted = 0
    for (const kind of ['', '_extra', '_assets', '_sectors']) {
      let counts: number[]
      // Only an answer without a single count ends the loop, so a backfill that is done has to
      // answer an empty object; zeros would keep it going.
      do {
        const [answer] = await owner.query(`select backfill_auto_journal${kind}(p_limit => 60) as posted`)
        counts = Object.values(answer.posted as Record<string, number>)
        posted += counts.reduce((sum, count) => sum + count, 0)
      } while (counts.length)
    }
    // By these the page tells how far it is.
    expect([posted, await waiting()]).toEqual([missing, 0])
    await check()
  },
  120_000,
)
