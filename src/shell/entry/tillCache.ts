/** Lets the offline till open without a network on this device. The phone app has no till. */
export async function keepTillOffline(): Promise<void> {
  if (!('serviceWorker' in navigator) || 'Capacitor' in window) return
  try {
    await navigator.serviceWorker.register(`/till-sw.js?v=${import.meta.env.VITE_BUILD_ID}`, { scope: '/till' })
  } catch {
    // Everything but the till works without it.
  }
}
