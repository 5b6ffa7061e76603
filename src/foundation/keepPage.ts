/** A browser can lose a worker whose page is reloaded while it is being registered. */
const AFTER_START_MS = 3000

/** Lets a page open without a network: its worker keeps it on this device with all that it loads. The rest works without. */
export function keepPage(worker: string, scope: string): void {
  setTimeout(() => navigator.serviceWorker?.register(worker, { scope }).catch(() => {}), AFTER_START_MS)
}
