import { keepPage } from '../../foundation/keepPage'

/** Lets the offline till open without a network on this device. The phone app has no till. */
export function keepTill(): void {
  if (!('Capacitor' in window)) keepPage('/till-sw.js', '/till')
}
