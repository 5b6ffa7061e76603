import { backendAddress } from '../../foundation/backend/address'
import { supabase } from '../../foundation/backend/client'
import type { CompanySettings } from '../../foundation/backend/schema'
import { readyTenant } from '../../foundation/backend/tenantContext'
import { showToast } from '../../foundation/kit/notices/toasts'
import { APP_VERSION } from '../../foundation/reference/publisher'
import { downloadFile } from '../../foundation/sheets/download'
import { createStore } from '../../foundation/store'
import { riyadhTimestamp, todayISO } from '../../foundation/text/dates'
import { translate } from '../../foundation/text/dictionary'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { storedLang } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { BackupFile, BackupProgress, BackupRequest } from './backupFile'
import type { BackupNews, BackupOrder } from './backupWorker'
import { backupText } from './texts'

/** How far the backup is that is being taken, whichever screen is open. */
export const backupRun = createStore<{ progress: BackupProgress | null }>({ progress: null })

/** "NAVO-ERP-Backup_Blue-Sea-Co_2026-03-15.xlsx" */
export function backupFileName(company: string): string {
  const name = company.replace(/[^\p{L}\p{N}]+/gu, '-').replace(/^-|-$/g, '')
  return `NAVO-ERP-Backup_${[...name].slice(0, 40).join('') || 'company'}_${todayISO()}.xlsx`
}

/** Has a worker take the backup, as long as the same user stays signed in. */
async function backupBeside(request: BackupRequest, user: string): Promise<BackupFile> {
  const worker = new Worker(new URL('./backupWorker.ts', import.meta.url), { type: 'module' })
  const order = (message: BackupOrder) => worker.postMessage(message)
  let stopWatching = () => {}
  try {
    return await new Promise((resolve, reject) => {
      const leave = () => reject(new Error('signed out'))
      const { subscription } = supabase.auth.onAuthStateChange((_, session) => {
        if (session?.user.id !== user) leave()
      }).data
      stopWatching = () => subscription.unsubscribe()

      worker.onerror = event => reject(new Error(event.message || 'backup worker failed'))
      worker.onmessage = async ({ data }: MessageEvent<BackupNews>) => {
        if (data === 'token') {
          const { session } = (await supabase.auth.getSession()).data
          if (session?.user.id === user) order({ token: session.access_token })
          else leave()
        } else if ('step' in data) backupRun.set({ progress: data })
        else if ('file' in data) resolve(data)
        else reject(data.failure)
      }
      order({ ...request, backend: backendAddress })
    })
  } finally {
    stopWatching()
    worker.terminate()
  }
}

/** The browser asks before it closes the page. */
const askToStay = (event: BeforeUnloadEvent) => event.preventDefault()

/** Takes the company's backup while the user works on, and downloads it. Nothing happens while another one is taken. */
export async function takeBackup(settings: Partial<CompanySettings>): Promise<void> {
  const tenant = readyTenant()
  if (!tenant || backupRun.get().progress) return
  backupRun.set({ progress: { step: 'reading', done: 0, total: 0 } })
  window.addEventListener('beforeunload', askToStay)
  try {
    const { data, error } = await supabase.auth.getUser()
    if (error) throw error
    const company = settings.company_name ?? ''
    const meta = {
      company,
      vatNo: settings.tax_number ?? '',
      crNo: settings.cr_number ?? '',
      address: settings.address ?? '',
      phone: settings.phone ?? '',
      logo: settings.logo ?? '',
      email: data.user.email ?? '',
      exportedAt: riyadhTimestamp(new Date()),
      appVersion: APP_VERSION,
    }
    const { file, total, incomplete } = await backupBeside({ tenant, meta }, data.user.id)
    downloadFile(file, file.type, backupFileName(company))
    const text = backupText(storedLang(), incomplete.length ? 'incomplete' : 'ready')
    const counts = { total: formatInt(total), sheets: incomplete.length }
    showToast(fillTemplate(text, counts), incomplete.length ? 'info' : 'success')
  } catch (error) {
    console.error('[backup] failed', error)
    showToast(translate(storedLang(), 'lock_backup_failed'))
  } finally {
    window.removeEventListener('beforeunload', askToStay)
    backupRun.set({ progress: null })
  }
}
