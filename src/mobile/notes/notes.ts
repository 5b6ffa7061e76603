import { readLocalJson } from '../../foundation/remember'
import { createStore } from '../../foundation/store'
import { holdsWords } from '../../foundation/text/textSearch'
import { NOT_KEPT, newKeptId } from '../keptId'

const NOTES_KEY = 'navo-notes-v1'
export const NOTES_MAX = 200
export const NOTE_LENGTH = 1000

/** By the shade that a note has. */
export const NOTE_COLOURS = { '': '#ffffff', yellow: '#FEF9C3', blue: '#DBEAFE', green: '#DCFCE7', pink: '#FCE7F3' }
export type NoteColour = keyof typeof NOTE_COLOURS

export interface ChecklistItem {
  /** Its text. */
  t: string
  /** Whether it is done. */
  d: boolean
}

export interface EmployeeNote {
  id: string
  text: string
  /** When to remind of it: an ISO text in UTC. */
  due: string | null
  pinned: boolean
  done: boolean
  /** Whether its reminder has gone off. */
  fired: boolean
  at: string
  color: NoteColour
  tags: string[]
  items: ChecklistItem[] | null
  /** Scanned documents of this phone. */
  docs: { id: string; name: string }[]
}

/** What the phone keeps, the newest first. */
export function loadNotes(): EmployeeNote[] {
  const stored = readLocalJson<unknown>(NOTES_KEY, null)
  return Array.isArray(stored) ? stored.filter(note => typeof note?.id === 'string') : []
}

/** Tells whoever shows notes, or reminds of them, that others are kept now. */
export const savedNotes = createStore({ times: 0 })

/** False where the phone keeps them not: it is full, or the browser may store nothing. */
export function saveNotes(notes: readonly EmployeeNote[]): boolean {
  try {
    localStorage.setItem(NOTES_KEY, JSON.stringify(notes.slice(0, NOTES_MAX)))
  } catch {
    return false
  }
  savedNotes.set({ times: savedNotes.get().times + 1 })
  return true
}

/** Changes the notes as they are now: reminders go off, and recordings add some, while a list of them is shown. */
export function changeNotes(change: (notes: EmployeeNote[]) => EmployeeNote[]): {
  notes: EmployeeNote[]
  saved: boolean
} {
  const notes = change(loadNotes())
  return { notes, saved: saveNotes(notes) }
}

/** Puts a note before the others, as long as there is room. */
export function addNote(note: EmployeeNote): 'added' | 'too_many' | 'not_saved' {
  const notes = loadNotes()
  if (notes.length >= NOTES_MAX) return 'too_many'
  return saveNotes([note, ...notes]) ? 'added' : 'not_saved'
}

export const NOT_ADDED = {
  too_many: 'وصلت للحد الأقصى من الملاحظات. احذف القديم أولاً.',
  not_saved: NOT_KEPT,
}

export function newNote(
  text: string,
  due: string | null,
  { color = '', tags, items = null, docs = [] }: Partial<Pick<EmployeeNote, 'color' | 'tags' | 'items' | 'docs'>> = {},
): EmployeeNote {
  const kept = text.trim().slice(0, NOTE_LENGTH)
  return {
    id: newKeptId('n', 4),
    text: kept,
    due,
    pinned: false,
    done: false,
    fired: false,
    at: new Date().toISOString(),
    color,
    tags: tags ?? noteTagsOf(kept),
    items,
    docs,
  }
}

export function noteTagsOf(text: string): string[] {
  const tags = [...text.matchAll(/#([\p{L}\p{N}_]{1,30})/gu)].map(([, tag]) => tag.toLowerCase())
  return [...new Set(tags)].slice(0, 8)
}

export const checklistFromText = (text: string): ChecklistItem[] =>
  text
    .split('\n')
    .map(line => line.replace(/^\s*[-*•]\s*/, '').trim())
    .filter(Boolean)
    .slice(0, 50)
    .map(line => ({ t: line.slice(0, 200), d: false }))

export function noteMatches(note: EmployeeNote, search: string, tag: string | null): boolean {
  if (tag && !note.tags.includes(tag)) return false
  const texts = [note.text, ...(note.items ?? []).map(({ t }) => t), ...note.tags, ...note.docs.map(({ name }) => name)]
  return holdsWords(texts, search)
}

export const allNoteTags = (notes: readonly EmployeeNote[]): string[] =>
  [...new Set(notes.flatMap(({ tags }) => tags))].sort()

const dueAt = ({ due }: EmployeeNote): number => (due ? Date.parse(due) : Number.NaN)

export const dueReminders = (notes: readonly EmployeeNote[], now: number): EmployeeNote[] =>
  notes.filter(note => dueAt(note) <= now && !note.done && !note.fired)

export const upcomingReminders = (notes: readonly EmployeeNote[], now: number, n = 3): EmployeeNote[] =>
  notes
    .filter(note => dueAt(note) > now && !note.done)
    .sort((a, b) => dueAt(a) - dueAt(b))
    .slice(0, n)

/** Pinned ones first, then what is still to do, by its time; whatever has none comes after, the newest first. */
export function inShownOrder(notes: readonly EmployeeNote[]): EmployeeNote[] {
  const time = (note: EmployeeNote) => dueAt(note) || Number.MAX_VALUE
  return [...notes].sort(
    (a, b) =>
      Number(b.pinned) - Number(a.pinned) ||
      Number(a.done) - Number(b.done) ||
      time(a) - time(b) ||
      Date.parse(b.at) - Date.parse(a.at),
  )
}
