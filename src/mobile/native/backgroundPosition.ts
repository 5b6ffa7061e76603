import { recall, remember } from '../../foundation/remember'
import { todayISO } from '../../foundation/text/dates'
import { nativePlugin, untilStopped } from './bridge'

const CONSENT_KEY = 'navo-bgloc-ok'

/** Whether the employee has agreed that his position is read while the app is in the background. */
export const hasBackgroundConsent = (): boolean => recall(CONSENT_KEY) === '1'
export const giveBackgroundConsent = (): void => remember(CONSENT_KEY, '1')

const DECLINED_KEY = 'navo-bgloc-no'

/** Whoever says no is asked again on another day. */
export const hasDeclinedToday = (): boolean => recall(DECLINED_KEY) === todayISO()
export const declineForToday = (): void => remember(DECLINED_KEY, todayISO())

/** What a position without an accuracy counts as: too vague for any zone. */
const UNKNOWN_ACCURACY_M = 999

const sixDecimals = (degrees: number) => Math.round(degrees * 1e6) / 1e6

/** Tells where the phone is, also with the screen off, until the function that it gives is called. */
export const watchBackgroundPosition = (
  onPosition: (position: { lat: number; lng: number; acc: number }) => void,
): (() => void) =>
  untilStopped(
    async () =>
      nativePlugin('BackgroundGeolocation').addWatcher(
        {
          backgroundTitle: 'نافو — الحضور',
          backgroundMessage: 'يتابع خروجك من موقع العمل لتسجيل الانصراف تلقائياً',
          requestPermissions: true,
          stale: false,
          distanceFilter: 20,
        },
        (position, error) => {
          if (error || !position) return
          const { latitude, longitude, accuracy } = position
          onPosition({
            lat: sixDecimals(latitude),
            lng: sixDecimals(longitude),
            acc: Math.round(accuracy ?? UNKNOWN_ACCURACY_M),
          })
        },
      ),
    id => nativePlugin('BackgroundGeolocation').removeWatcher({ id }),
  )
