import { addNote, NOT_ADDED, newNote } from '../notes/notes'
import { parseReminderTime } from '../notes/reminderTime'
import type { Status } from '../StatusMessage'

/** What can be offered, and what the notes read it as. */
const CHOICES = {
  'بعد ساعة': 'بعد ساعة',
  'اليوم المساء': 'اليوم 6 مساء',
  'غدًا صباحًا': 'غدا الساعة 9 صباحا',
}

function timeOf(phrase: string, now: number) {
  const time = parseReminderTime(phrase, now)
  return time && Date.parse(time.due) > now ? time : null
}

/** In the evening, this evening's reminder would go off at once. */
export const reminderChoices = (now = Date.now()): [label: string, phrase: string][] =>
  Object.entries(CHOICES).filter(([, phrase]) => timeOf(phrase, now))

/** Leaves a note to listen to a recording, and says how that went. */
export function remindOf(recording: string, phrase: string, now = Date.now()): Status {
  const time = timeOf(phrase, now)
  if (!time) return { ok: false, text: 'تعذّر ضبط التذكير.' }
  const result = addNote(newNote(`🎙️ استمع إلى التسجيل: ${recording}`, time.due, { tags: ['صوت'] }))
  if (result !== 'added') return { ok: false, text: NOT_ADDED[result] }
  return { ok: true, text: `سيذكّرك التطبيق ${time.label}.` }
}
