import { spawnSync } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'

// In a process of its own, because a database that stands still stops the whole process.
const MANY_REFUSALS = `
  import { openDatabase } from './backend/database.ts'
  const db = await openDatabase({ dataDir: process.argv[1] || undefined })
  await db.exec('create table sales (id serial)')
  const heard = []
  await db.listen('till', told => heard.push(told))
  let refused = 0
  await Promise.all(Array.from({ length: 3500 }, async (_, at) => {
    if (at % 100 === 0) return db.transaction(tx => tx.query('insert into sales default values'))
    await db.exec('selec').catch(() => refused++)
  }))
  await db.exec("notify till, 'open'")
  const sales = await db.query('select count(*)::int from sales')
  console.log(JSON.stringify([refused, sales.rows[0].count, heard]))
  await db.close()`

test.each(['in a folder', 'in memory'])(
  'a database %s goes on after any number of refusals, and loses nothing',
  async where => {
    const dataDir = where === 'in memory' ? '' : await mkdtemp(join(tmpdir(), 'lasting-'))
    const code = ['--import', 'tsx', '--input-type=module', '-e', MANY_REFUSALS, dataDir]
    const { stdout, stderr } = spawnSync(process.execPath, code, {
      encoding: 'utf8',
      timeout: 100_000,
      killSignal: 'SIGKILL',
    })
    expect([stdout.trim(), stderr]).toEqual(['[3465,35,["open"]]', ''])
    if (dataDir) await rm(dataDir, { recursive: true })
  },
  120_000,
)
