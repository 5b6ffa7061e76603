import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { PROJECT_DIR } from '../backend/cache'
import type { PGlite } from '../backend/database'
import { beforeAnswers } from '../backend/testing'

/** What a page has read less than this ago it doesn't read again for a screen that opens. It keeps this figure to itself. */
const [, justNow] = /JUST_NOW_MS = ([\d_]+)/.exec(
  readFileSync(join(PROJECT_DIR, 'src/foundation/backend/useFresh.ts'), 'utf8'),
)!
const JUST_NOW_MS = Number(justNow.replaceAll('_', ''))

let writtenAt = 0

/** The same database, which notes when something is written, whoever does it. */
export function notingWrites(db: PGlite): PGlite {
  let latest = ''
  return beforeAnswers(db, async () => {
    // Only what writes is counted there.
    const { rows } = await db.query<{ count: string }>('select pg_snapshot_xmax(pg_current_snapshot())::text as count')
    if (rows[0].count !== latest) writtenAt = performance.now()
    latest = rows[0].count
  })
}

/** Waits until every page reads what was written so far, once it opens a screen. */
export const latestWriteShows = (): Promise<void> =>
  setTimeout(Math.max(0, writtenAt + JUST_NOW_MS - performance.now()))
