import { randomUUID } from 'node:crypto'
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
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

/** The newest mail to an address. */
export async function latestMail(dataDir: string, address: string): Promise<Mail | undefined> {
  const folder = join(dataDir, 'mails')
  const names = await readdir(folder).catch(() => [])
  for (const name of names.sort().reverse()) {
    const mail: Mail = JSON.parse(await readFile(join(folder, name), 'utf8'))
    if (mail.to === address) return mail
  }
}
