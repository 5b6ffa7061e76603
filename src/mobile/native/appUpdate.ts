import { useEffect, useState } from 'react'
import { hasNewerBuild } from '../../foundation/backend/newerBuild'
import { isNativeApp, nativePlugin } from './bridge'
import { nativeAppInfo } from './wrapper'

/** What the download site says of the newest Android package. */
export interface AppUpdateManifest {
  versionCode: number
  versionName: string
  notes?: string
  url: string
  /** In hex. Without it the package can't be checked, and the employee gets it from the download page. */
  sha256?: string
}

export interface AppUpdate {
  /** There is a newer app than this one. */
  ready: boolean
  /** In the Android app only, as `mine`, the package that is installed. */
  info?: AppUpdateManifest
  mine?: { build: number; name: string }
  stage: 'idle' | 'downloading' | 'installing' | 'permission' | 'failed'
  /** Of the download, in percent. */
  pct: number
  /** What the banner's button does. */
  apply: () => Promise<void>
}

const CHECK_MS = 600_000
const DOWNLOAD_PAGE = '/app'
/** How the names of the phone page's caches begin. The same device can keep the till in others. */
const OWN_CACHES = 'navo-m-'

/** The newer app, once there is one. */
export function useAppUpdate(): AppUpdate | undefined {
  const [update, setUpdate] = useState<AppUpdate>()
  useEffect(() => watchAppUpdate(setUpdate), [])
  return update?.ready ? update : undefined
}

/** Looks for a newer app now and then, and tells what it finds. Gives the function that ends it. */
export function watchAppUpdate(show: (update: AppUpdate) => void): () => void {
  let update: AppUpdate = { ready: false, stage: 'idle', pct: 0, apply }
  function change(changes: Partial<AppUpdate>) {
    update = { ...update, ...changes }
    show(update)
  }

  async function check() {
    try {
      if (isNativeApp()) {
        const info: AppUpdateManifest | null = await readFresh(`${DOWNLOAD_PAGE}/version.json`)
        if (!info) return
        const mine = await nativeAppInfo()
        const ready = mine.build > 0 && info.versionCode > mine.build
        change(ready ? { ready, mine, info } : { ready, mine })
      } else if (await hasNewerBuild()) {
        change({ ready: true })
      }
    } catch {
      // Without a network there is nothing to update from.
    }
  }

  async function apply() {
    if (!isNativeApp()) return loadAnew()
    const { info, stage } = update
    if (!info || stage === 'downloading') return
    if (!info.sha256) {
      window.open(DOWNLOAD_PAGE, '_blank')
      return
    }
    change({ stage: 'downloading', pct: 0 })
    change({ stage: await downloadAndInstallUpdate(info, pct => change({ pct })) })
  }

  const returned = () => {
    if (document.visibilityState === 'visible') void check()
  }
  void check()
  const timer = setInterval(check, CHECK_MS)
  document.addEventListener('visibilitychange', returned)
  return () => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', returned)
  }
}

/** A file as the server has it now; null when it has none. */
async function readFresh<File>(path: string): Promise<File | null> {
  const answer = await fetch(`${path}?t=${Date.now()}`, { cache: 'no-store' })
  return answer.ok ? answer.json() : null
}

/** Opens the page as the server has it now. */
async function loadAnew(): Promise<void> {
  try {
    // Without a network the page that is kept here is all there is.
    await hasNewerBuild()
    const own = (await caches.keys()).filter(name => name.startsWith(OWN_CACHES))
    await Promise.all(own.map(name => caches.delete(name)))
  } catch {
    // The old page is better than none.
  }
  try {
    const workers = await navigator.serviceWorker.getRegistrations()
    await Promise.all(workers.map(worker => worker.update()))
  } catch {
    // It updates itself at the next opening.
  }
  location.reload()
}

/** Gives how far it came: the phone's own dialogs do the rest. */
export async function downloadAndInstallUpdate(
  { url, sha256 = '' }: AppUpdateManifest,
  onProgress: (percent: number) => void,
): Promise<'installing' | 'permission' | 'failed'> {
  try {
    const updater = nativePlugin('AppUpdate')
    const listener = await updater.addListener('progress', ({ percent }) => onProgress(percent))
    try {
      await updater.download({ url, sha256 })
    } finally {
      await listener.remove()
    }
    return (await updater.install())?.needsPermission ? 'permission' : 'installing'
  } catch {
    return 'failed'
  }
}
