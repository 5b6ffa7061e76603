import { randomBytes } from 'node:crypto'
import { existsSync, rmSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { connect, createServer } from 'node:net'
import { join, relative } from 'node:path'

/** Opens the folder that holds everything the service keeps, for this process alone. Gives the secret that signs tokens. */
export async function openDataFolder(dir: string, fresh: boolean): Promise<string> {
  await mkdir(dir, { recursive: true, mode: 0o700 })
  await holdAlone(dir)
  if (fresh) {
    for (const name of ['database', 'storage', 'mails', 'secret']) {
      await rm(join(dir, name), { recursive: true, force: true })
    }
  }
  const file = join(dir, 'secret')
  if (!existsSync(file)) {
    // Whole or not at all: anybody could sign tokens with half a secret.
    await writeFile(`${file}.new`, randomBytes(32).toString('base64url'), { mode: 0o600, flush: true })
    await rename(`${file}.new`, file)
  }
  return readFile(file, 'utf8')
}

/**
 * Two processes on one database would destroy it. The system lets go of a socket when its process ends, however it ends,
 * so that a killed one shuts nobody out.
 */
async function holdAlone(dir: string): Promise<void> {
  const taken = new Error(`Another process runs on ${dir}. Stop it first.`)
  const lock = createServer(socket => socket.destroy()).unref()
  const listen = (path: string) =>
    new Promise<void>((resolve, reject) => lock.once('error', reject).listen(path, resolve))
  if (process.platform === 'win32') {
    // Only one process can open a pipe of this name.
    return listen(`\\\\.\\pipe\\${dir.replace(/\W+/g, '-')}`).catch(() => Promise.reject(taken))
  }

  // Can be found before it looks for others, so that two that start at the same moment never both go on.
  const own = `lock-${randomBytes(4).toString('hex')}`
  await listen(socketPath(dir, `new-${own}`))
  await rename(join(dir, `new-${own}`), join(dir, own))
  // Many programs refuse to copy a folder with a socket in it.
  process.once('exit', () => rmSync(join(dir, own), { force: true }))
  for (const name of await readdir(dir)) {
    if (!name.startsWith('lock') || name === own) continue
    const alive = await answers(socketPath(dir, name))
    await rm(join(dir, alive ? own : name), { force: true })
    if (alive) throw taken
  }
}

/** A relative path, because the system allows only short ones. */
const socketPath = (dir: string, name: string) => relative('', join(dir, name))

function answers(path: string): Promise<boolean> {
  return new Promise(resolve => {
    const socket = connect(path, () => {
      socket.destroy()
      resolve(true)
    })
    socket.once('error', () => resolve(false))
  })
}
