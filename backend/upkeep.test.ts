import { fsyncSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { openDatabase } from './database'
import { tidy } from './upkeep'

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

  for (let day = 1; day < 3; day++) await db.query("update stock set note = note || '.'")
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
})
