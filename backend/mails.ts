import { randomUUID } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** A mail that the hosted service would have sent. */
export interface Mail {
  to: string
  purpose: 'signup' | 'recovery'
  link: string
}

/** Keeps a mail as a file: nothing leaves this machine. The link signs in whoever opens it, so only this user reads it. */
export async function keepMail(dataDir: string, mail: Mail): Promise<void> {
  const folder = join(dataDir, 'mails')
  await mkdir(folder, { recursive: true })
  const name = `${new Date().toISOString().replaceAll(':', '-')} ${randomUUID()}.json`
  await writeFile(join(folder, name), `${JSON.stringify(mail, null, 2)}\n`, { mode: 0o600 })
}
