import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdtemp, readFile, rm, stat } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { connect } from '../backend/testing'
import { keysOf } from '../backend/tokens'

let dataDir: string
const started: ChildProcess[] = []
beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'start-'))
})
afterAll(async () => {
  for (const node of started) node.kill('SIGKILL')
  await rm(dataDir, { recursive: true })
})

/** What `npm start` runs. */
function start({ options = [], port = 0 }: { options?: string[]; port?: number } = {}) {
  const node = spawn(process.execPath, ['--import', 'tsx', 'backend/start.ts', ...options], {
    env: { ...process.env, DATA_DIR: dataDir, PORT: `${port}` },
  })
  started.push(node)
  return node
}

/** A client with all rights, once the process prints its address. */
async function administrator({ stdout, stderr }: ReturnType<typeof start>) {
  for await (const output of stdout.iterator({ destroyOnReturn: false })) {
    const url = /http:\S+/.exec(String(output))?.[0]
    if (url) return connect(url, keysOf(await readFile(join(dataDir, 'secret'), 'utf8')).serviceKey)
  }
  throw new Error(`It ended before it listened: ${await text(stderr)}`)
}

test('what was answered as saved outlives a killed process, and no request is kept by halves', async () => {
  const tenant_id = randomUUID()
  const first = start()
  const before = await administrator(first)
  const rows = Array.from({ length: 50 }, () => ({ tenant_id, name: 'x'.repeat(1000) }))
  let saved = 0
  for (;;) {
    const { error } = await before.from('customers').insert(rows)
    if (error) break
    saved += rows.length
    if (saved === 500) setTimeout(() => first.kill('SIGKILL'), 20)
  }

  const after = await administrator(start())
  const { count } = await after.from('customers').select('*', { count: 'exact', head: true }).eq('tenant_id', tenant_id)
  expect([saved, saved + rows.length]).toContain(count)
})

test('a second process on the same data is refused, and a fresh start forgets them', async () => {
  const second = start()
  expect(await text(second.stderr)).toContain(`Another process runs on ${dataDir}`)

  started[1].kill('SIGTERM')
  await new Promise(resolve => started[1].once('close', resolve))
  const { count } = await (await administrator(start({ options: ['--fresh'] })))
    .from('customers')
    .select('*', { count: 'exact' })
  expect(count).toBe(0)
})

test('a port that another program has is told before anything is opened', async () => {
  const other = createServer().listen(0, '127.0.0.1')
  await once(other, 'listening')
  const { port } = other.address() as AddressInfo
  const { stdout, stderr } = start({ port })
  expect([await text(stdout), await text(stderr)]).toEqual(['', expect.stringContaining(`uses port ${port}`)])
  other.close()
})

test('only this user can read the secret that signs tokens', async () => {
  expect((await stat(join(dataDir, 'secret'))).mode & 0o077).toBe(0)
})
