import type { Position } from '../zoneMath'

/** Where the device is, as exactly as it can tell; null when it may not tell, or takes too long. */
export const currentPosition = (timeoutMs: number): Promise<Position | null> =>
  new Promise(resolve => {
    if (!navigator.geolocation) return resolve(null)
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ lat: coords.latitude, lng: coords.longitude }),
      () => resolve(null),
      { enableHighAccuracy: true, timeout: timeoutMs },
    )
  })
