import type { PGlite as Embedded } from '@electric-sql/pglite'

/** What the service uses of the embedded database. */
export type PGlite = Pick<Embedded, 'query' | 'exec' | 'transaction' | 'listen' | 'dumpDataDir' | 'close'>

/** Of some kinds it takes only 1,500 before it stands still for ever. */
const MOST_REFUSALS = 1000

/** Has the embedded database opened anew before it has refused more statements than it bears. Who asks meanwhile waits. */
export function lastingDatabase(db: Embedded, reopen: (worn: Embedded) => Promise<Embedded>): PGlite {
  let refusals = 0
  let before: Promise<unknown> = Promise.resolve()
  const listeners: [string, (payload: string) => void][] = []

  // One after the other, as it works by itself, because nobody may be at it when it closes.
  function run<Answer>(work: (db: Embedded) => Promise<Answer>): Promise<Answer> {
    const answer = before.then(async () => {
      if (refusals >= MOST_REFUSALS) await renew()
      return work(db).catch(error => {
        refusals++
        throw error
      })
    })
    before = answer.catch(() => {})
    return answer
  }

  async function renew() {
    db = await reopen(db)
    for (const listener of listeners) await db.listen(...listener)
    refusals = 0
  }

  return {
    query: (...question) => run(db => db.query(...question)),
    exec: (...commands) => run(db => db.exec(...commands)),
    transaction: work => run(db => db.transaction(work)),
    listen(channel, heard) {
      listeners.push([channel, heard])
      return run(db => db.listen(channel, heard))
    },
    dumpDataDir: compression => run(db => db.dumpDataDir(compression)),
    close: () => run(db => db.close()),
  }
}
