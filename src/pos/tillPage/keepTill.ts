/**
 * Lets the offline till open without a network on this device: a worker keeps its page with all that it loads. The phone
 * app has no till.
 */
export async function keepTill(): Promise<void> {
  if (!('serviceWorker' in navigator) || 'Capacitor' in window) return
  try {
    await navigator.serviceWorker.register('/till-sw.js', { scope: '/till' })
  } catch {
    // Everything but the till works without it.
  }
}
