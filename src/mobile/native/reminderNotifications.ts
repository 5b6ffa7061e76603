import { isNativeApp, nativePlugin } from './bridge'

interface Reminder {
  id: string
  text: string
  /** In milliseconds. */
  due: number
}

/** Phones keep only so many notifications to come. */
const SCHEDULED_AT_ONCE = 60

/** The list that the phone has now; nobody knows which one an earlier start left there. */
let scheduled: string | null = null

/** Lets the phone tell of reminders while the app is closed. They replace those that it had. */
export async function scheduleReminderNotifications(reminders: readonly Reminder[]): Promise<void> {
  if (!isNativeApp()) return
  const list = reminders.map(({ id, due }) => `${id}@${due}`).join('|')
  if (list === scheduled) return
  try {
    const phone = nativePlugin('LocalNotifications')
    if (reminders.length > 0 && (await phone.checkPermissions()).display !== 'granted') {
      if ((await phone.requestPermissions()).display !== 'granted') return
    }
    const { notifications } = await phone.getPending()
    if (notifications.length > 0) await phone.cancel({ notifications })
    if (reminders.length > 0) {
      await phone.schedule({
        notifications: reminders.slice(0, SCHEDULED_AT_ONCE).map(({ id, text, due }) => ({
          id: reminderNotificationId(id),
          title: 'تذكير — نافو',
          body: text.slice(0, 160),
          schedule: { at: new Date(due), allowWhileIdle: true },
        })),
      })
    }
    scheduled = list
  } catch {
    // The next call tries again.
  }
}

/** Phones know notifications by a number: the same for the same reminder. */
export function reminderNotificationId(id: string): number {
  let hash = 7
  for (const character of id) hash = (hash * 31 + character.charCodeAt(0)) | 0
  return (Math.abs(hash) % 2_147_483_000) + 1
}
