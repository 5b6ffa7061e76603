import type { PGlite } from './database'

/**
 * The database for whoever answers several callers. A statement stops the whole process, so answers leave between one
 * and the next, and pages get their files.
 */
export function inTurns(db: PGlite): PGlite {
  let before: Promise<unknown> = Promise.resolve()

  function run<Answer>(work: () => Promise<Answer>): Promise<Answer> {
    const answer = before.then(work)
    before = answer.catch(() => {}).then(() => new Promise(resolve => setImmediate(resolve)))
    return answer
  }

  return {
    ...db,
    query: (...question) => run(() => db.query(...question)),
    exec: (...commands) => run(() => db.exec(...commands)),
    transaction: work => run(() => db.transaction(work)),
  }
}
