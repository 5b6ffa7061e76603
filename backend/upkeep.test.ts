/*
 * Checks on a real data directory that changes are forced to disk, that `tidy` clears dead rows
 * and log, and that a full disk ends the process. The first test counts calls of `fsyncSync`
 * through a spy and compares the waste before and after `tidy`. The second leaves the failing
 * write to a child process, then opens the same directory itself.
 */
import { spawnSync } from 'node:child_process'
import { fsyncSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { openDatabase } from './database'
import { tidy } from './upkeep'

// The spy still calls the real function. Vitest lifts this mock above the imports, so `./database`
// gets the spy too.
vi.mock('node:fs', async original => {
  const fs: typeof import('node:fs') = await original()
  return { ...fs, fsyncSync: vi.fn(fs.fsyncSync) }
})

test('what is saved reaches the disk at once, and replaced rows and old log make room', async () => {
  const dataDir = await mkdtemp(join(tmpdir(), 'upkeep-'))
  const db = await openDatabase({ dataDir })
  await db.exec("create table stock as select n as id, repeat('x', 500) as note from generate_series(1, 20000) as n")
  await tidy(db)

  vi.mocked(fsyncSync).mockClear()
  await db.query('select * from stock limit 1')
  expect(fsyncSync).not.toHaveBeenCalled()
  await db.query("update stock set note = note || '.'")
  expect(fsyncSync).toHaveBeenCalled()

  // With the update above these make three, each leaving 20,000 dead rows: 60,000 / 1e5 gives the
  // '0.6' below. `tidy` vacuums from 50 + 0.1 * 20,000 = 2,050 on, and 0.5 stands for about 50
  // million bytes of log, more than its 32 MiB.
  for (let day = 1; day < 3; day++) await db.query("update stock set note = note || '.'")
  // Without this the counts of dead rows could show up late.
  await db.exec('select pg_stat_force_next_flush()')
  const waste = async () => {
    const found = await db.query<{ rows: string; log: string }>(
      `select round(n_dead_tup / 1e5, 1) as rows, round((pg_current_wal_lsn() - redo_lsn) / 1e8, 1) as log
       from pg_stat_user_tables, pg_control_checkpoint()`,
    )
    return found.rows[0]
  }
  expect(await waste()).toEqual({ rows: '0.6', log: '0.5' })
  await tidy(db)
  expect(await waste()).toEqual({ rows: '0.0', log: '0.0' })
  await db.close()
  await rm(dataDir, { recursive: true })
}, 120_000)

const FULL_DISK = `
  import fs from 'node:fs'
  import { openDatabase } from './backend/database.ts'
  const db = await openDatabase({ dataDir: process.argv[1] })
  await db.exec('create table sales (id int); insert into sales values (1)')
  fs.writeSync = () => { throw Object.assign(new Error('The disk is full'), { code: 'ENOSPC' }) }
  await db.exec('insert into sales values (2)')`

test('a full disk ends the process and says so, and what was saved is there again', async () => {
  const dataDir = await mkdtemp(join(tmpdir(), 'full-'))
  const code = ['--import', 'tsx', '--input-type=module', '-e', FULL_DISK, dataDir]
  // `spawnSync` blocks the event loop, so the test's own timeout can't fire meanwhile. This limit
  // ends a child that hangs, and its status is then null, not 1.
  const { status, stderr } = spawnSync(process.execPath, code, {
    encoding: 'utf8',
    timeout: 100_000,
    killSignal: 'SIGKILL',
  })
  expect([status, stderr]).toEqual([1, expect.stringContaining('Make room')])
  const db = await openDatabase({ dataDir })
  expect((await db.query('select id from sales')).rows).toEqual([{ id: 1 }])
  await db.close()
  await rm(dataDir, { recursive: true })
}, 120_000)
