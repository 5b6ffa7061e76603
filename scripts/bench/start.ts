/*
 * Runs npm start twice on one data folder and reports the time until the page answers. The second
 * run finds the data that the first left, and has a target. While it still runs, the scripts that
 * its page names are fetched and their gzipped sizes summed up.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { gzipSync } from 'node:zlib'
import { milliseconds, type Report } from './report'

/** From the command to the first page, on data that were there before, and what that page has to load. */
export default async function start(report: Report): Promise<void> {
  const dataDir = await mkdtemp(join(tmpdir(), 'bench-'))
  const port = await freePort()
  const url = `http://127.0.0.1:${port}`
  let node: ChildProcess | undefined
  for (const run of ['first', 'second']) {
    const started = performance.now()
    // detached gives npm a process group of its own, so that the kill of -pid below also reaches
    // the server that npm starts.
    node = spawn('npm', ['start'], { env: { ...process.env, DATA_DIR: dataDir, PORT: `${port}` }, detached: true })
    // While nobody listens, fetch fails and gives null; any answer ends the wait, whatever its
    // status.
    while (!(await fetch(url).catch(() => null))) {
      if (node.exitCode !== null) throw new Error('npm start ended before it answered')
      await wait(20)
    }
    report(
      `The ${run} npm start`,
      milliseconds(performance.now() - started),
      run === 'second' ? 'under 4 s' : undefined,
    )
    if (run === 'second') await scripts(url, report)
    process.kill(-node.pid!, 'SIGTERM')
    // The next run needs the port and the folder free again.
    await once(node, 'close')
  }
  await rm(dataDir, { recursive: true })
}

async function scripts(url: string, report: Report): Promise<void> {
  const page = await (await fetch(url)).text()
  const names = [...page.matchAll(/(?:src|modulepreload" crossorigin href)="(.+?\.js)"/g)].map(match => match[1])
  const sizes = await Promise.all(
    names.map(async name => gzipSync(await (await fetch(url + name)).arrayBuffer()).length),
  )
  const total = sizes.reduce((sum, size) => sum + size, 0)
  report('Script of the first page, gzipped', `${Math.round(total / 1000)} kB in ${names.length} files`)
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  // Must come before close, after which there is no address to read.
  const address = server.address()
  server.close()
  return typeof address === 'object' && address ? address.port : 0
}
