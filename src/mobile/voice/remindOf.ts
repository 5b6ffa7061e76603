import { addNote, NOT_ADDED, newNote } from '../notes/notes'
import { parseReminderTime } from '../notes/reminderTime'
import type { Status } from '../StatusMessage'

/** What is offered, and what the notes read it as. */
export const REMINDER_CHOICES = {
  'بعد ساعة': 'بعد ساعة',
  'اليوم المساء': 'اليوم 6 مساء',
  'غدًا صباحًا': 'غدا الساعة 9 صباحا',
}

/** Leaves a note to listen to a recording, and says how that went. */
export function remindOf(recording: string, phrase: string, now = Date.now()): Status {
  const time = parseReminderTime(phrase, now)
  // In the evening, this evening's reminder would go off at once.
  if (!time || Date.parse(time.due) <= now) return { ok: false, text: 'تعذّر ضبط التذكير.' }
  const result = addNote(newNote(`🎙️ استمع إلى التسجيل: ${recording}`, time.due, { tags: ['صوت'] }))
  if (result !== 'added') return { ok: false, text: NOT_ADDED[result] }
  return { ok: true, text: `سيذكّرك التطبيق ${time.label}.` }
}
