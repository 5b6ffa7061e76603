import { spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { machineTime } from './cache'

/** Opens many folders, each at the moment at which the other process does, and prints which of them it got. */
const START = `
  import { openDataFolder } from './backend/dataFolder.ts'
  const [at, ...folders] = process.argv.slice(1)
  for (const [index, folder] of folders.entries()) {
    while (Date.now() < Number(at) + index * 20) await null
    await openDataFolder(folder, false).then(() => console.log(folder), () => {})
  }
  console.log('done')
  process.stdin.resume()`

test('two processes that start at the same moment never both work on the data', async () => {
  const root = await mkdtemp(join(tmpdir(), 'folders-'))
  const folders = await Promise.all(Array.from({ length: 60 }, () => mkdtemp(join(root, 'f'))))
  const at = String(machineTime() + 2_000)
  const starts = [1, 2].map(() =>
    spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', START, at, ...folders]),
  )
  // Neither ends, and so lets go of its folders, before both are done.
  const printed = starts.map(async ({ stdout }) => {
    let lines = ''
    for await (const output of stdout.iterator({ destroyOnReturn: false })) {
      lines += output
      if (lines.endsWith('done\n')) return lines.trim().split('\n').slice(0, -1)
    }
    return []
  })
  const opened = (await Promise.all(printed)).flat()
  for (const start of starts) start.kill()
  await rm(root, { recursive: true })
  expect(opened.length).toBeGreaterThan(0)
  expect(new Set(opened).size).toBe(opened.length)
})
