import { createClient } from '@supabase/supabase-js'
import type { Database } from '../../foundation/backend/schema'
import { type BackupFile, type BackupProgress, type BackupRequest, generateBackupFile } from './backupFile'

export type BackupOrder = (BackupRequest & { backend: { url: string; anonKey: string } }) | { token: string }
/** It asks for a token before each request, because the page alone keeps the session alive. */
export type BackupNews = 'token' | BackupProgress | BackupFile | { failure: unknown }

const tell = (news: BackupNews) => self.postMessage(news)

let waiting: ((token: string) => void)[] = []
const accessToken = () =>
  new Promise<string>(resolve => {
    waiting.push(resolve)
    tell('token')
  })

/** Reads and writes a backup beside the page. */
self.onmessage = async ({ data }: MessageEvent<BackupOrder>) => {
  if ('token' in data) {
    for (const resolve of waiting) resolve(data.token)
    waiting = []
    return
  }
  try {
    const { url, anonKey } = data.backend
    tell(await generateBackupFile(createClient<Database>(url, anonKey, { accessToken }), data, tell))
  } catch (failure) {
    tell({ failure })
  }
}
