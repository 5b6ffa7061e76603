/*
 * Checks the kept notes for due reminders when mounted, on a timer, when the page comes back into
 * view, and when notes are saved. Each check hands the reminders still to come to the native
 * scheduler and marks the due ones as fired in storage. The first of those becomes the toast and,
 * where the browser permits it, a notification. The toast's buttons change this component's state
 * alone, since the note has been marked before it is shown.
 */
import { useEffect, useState } from 'react'
import { scheduleReminderNotifications } from '../native/reminderNotifications'
import { SECONDARY } from '../pieces'
import type { Go } from '../serviceProps'
import { changeNotes, dueReminders, type EmployeeNote, loadNotes, savedNotes } from './notes'

/**
 * While the page's timers run on time, a reminder shows at most about 20 seconds late.
 */
const TICK_MS = 20_000

/** Lets reminders go off for as long as the app is open, and tells of the first. */
export function ReminderTicker({ locked, go }: { locked: boolean; go: Go }) {
  const [fired, setFired] = useState<EmployeeNote | null>(null)

  useEffect(() => {
    const tick = () => {
      const [first] = fireReminders(Date.now())
      if (!first) return
      setFired(first)
      tellOf(first)
    }
    // Browsers slow down or stop the timers of a hidden page, so what fell due meanwhile is caught
    // on return.
    const onReturn = () => document.visibilityState === 'visible' && tick()
    tick()
    const timer = setInterval(tick, TICK_MS)
    document.addEventListener('visibilitychange', onReturn)
    // The app can be closed right after a note was written.
    const stopHearing = savedNotes.subscribe(tick)
    return () => {
      stopHearing()
      clearInterval(timer)
      document.removeEventListener('visibilitychange', onReturn)
    }
  }, [])

  // Being locked hides the toast but keeps `fired`, so it appears once the lock is gone.
  if (!fired || locked) return null
  const dismiss = () => setFired(null)
  const open = () => {
    dismiss()
    go('notes')
  }
  return (
    <section
      role="alert"
      data-testid="reminder-toast"
      className="sticky top-[max(1rem,env(safe-area-inset-top))] z-20 m-4 mb-0 grid gap-3 rounded-2xl border border-brand-line bg-white p-4 shadow-lg"
    >
      <p className="break-words">🔔 {fired.text.slice(0, 90)}</p>
      <div className="grid grid-cols-2 gap-2">
        <button type="button" onClick={open} className={SECONDARY}>
          فتح
        </button>
        <button type="button" onClick={dismiss} className={SECONDARY}>
          إغلاق
        </button>
      </div>
    </section>
  )
}

/** Marks what is due, so that it goes off once, and leaves what is still to come to the phone. */
function fireReminders(now: number): EmployeeNote[] {
  const notes = loadNotes()
  const due = dueReminders(notes, now)
  const coming = notes.filter(note => note.due && Date.parse(note.due) > now && !note.done && !note.fired)
  scheduleReminderNotifications(coming.map(({ id, text, due }) => ({ id, text, due: Date.parse(due ?? '') })))
  // Saving announces a change, and that runs the tick again. Without this condition a check with
  // nothing due would save too, and so set off the next one without end.
  if (due.length > 0)
    changeNotes(all => all.map(note => (due.some(({ id }) => id === note.id) ? { ...note, fired: true } : note)))
  return due
}

function tellOf({ id, text }: EmployeeNote) {
  navigator.vibrate?.([200, 100, 200, 100, 200])
  if (!('Notification' in window) || Notification.permission !== 'granted') return
  // The note's id as tag lets a repeated notification replace the earlier one. A failure here is
  // dropped, as the toast doesn't depend on it.
  navigator.serviceWorker
    ?.getRegistration('/m/')
    .then(worker =>
      worker?.showNotification('تذكير — نافو', { body: text.slice(0, 120), icon: '/m/icons/navo-192-v4.png', tag: id }),
    )
    .catch(() => {})
}
