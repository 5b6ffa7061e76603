import { useEffect, useState } from 'react'
import { type Fix, type PhoneZone, phoneZone, type ZoneSpot } from '../../attendance/phone/phoneZone'

type PositionError = 'denied' | 'timeout' | 'unavailable'
export type PositionFix = (Fix & { at: number; error?: undefined }) | { error: PositionError }

export const POSITION_ERROR_TEXTS: Record<PositionError, string> = {
  denied: 'لم تسمح بالوصول إلى الموقع. فعّله من إعدادات المتصفح ثم أعد المحاولة.',
  unavailable: 'الموقع غير متاح على هذا الجهاز.',
  timeout: 'انتهت مهلة تحديد الموقع. أعد المحاولة في مكان مكشوف.',
}

const fixed = (degrees: number) => Number(degrees.toFixed(6))
const fixOf = ({ coords }: GeolocationPosition): PositionFix => ({
  lat: fixed(coords.latitude),
  lng: fixed(coords.longitude),
  acc: Math.round(coords.accuracy),
  at: Date.now(),
})

function errorOf({ code }: GeolocationPositionError): PositionFix {
  if (code === GeolocationPositionError.PERMISSION_DENIED) return { error: 'denied' }
  return { error: code === GeolocationPositionError.TIMEOUT ? 'timeout' : 'unavailable' }
}

/** Where the phone is, for as long as the screen stands; null until it is known. */
export function useLivePosition(): PositionFix | null {
  const [fix, setFix] = useState<PositionFix | null>(null)
  useEffect(() => {
    if (!navigator.geolocation) return setFix({ error: 'unavailable' })
    const watch = navigator.geolocation.watchPosition(
      position => setFix(fixOf(position)),
      error => setFix(errorOf(error)),
      { enableHighAccuracy: true, maximumAge: 5000, timeout: 30_000 },
    )
    return () => navigator.geolocation.clearWatch(watch)
  }, [])
  return fix
}

export function readPositionOnce(): Promise<PositionFix> {
  if (!navigator.geolocation) return Promise.resolve({ error: 'unavailable' })
  return new Promise(done => {
    navigator.geolocation.getCurrentPosition(
      position => done(fixOf(position)),
      error => done(errorOf(error)),
      { enableHighAccuracy: true, maximumAge: 0, timeout: 20_000 },
    )
  })
}

/** Recent and exact enough to be sent without another reading. */
export const isFresh = (fix: PositionFix | null, now = Date.now()): fix is Fix & { at: number } =>
  fix !== null && fix.error === undefined && now - fix.at < 15_000 && fix.acc <= 150

export type Spot = ZoneSpot | { kind: 'locating' | 'noloc' }

export function zoneState(fix: PositionFix | null, sites: readonly PhoneZone[]): Spot {
  if (!fix) return { kind: 'locating' }
  return fix.error === undefined ? phoneZone(fix, sites) : { kind: 'noloc' }
}
