/*
 * Checks the pure functions over notes: tags and checklists taken from text, search, reminders and
 * the shown order. Notes are built by `newNote` with some values overridden, and times are counted
 * in minutes from a fixed instant, so the results don't depend on the day of the run.
 */
import { expect, test } from 'vitest'
import {
  checklistFromText,
  dueReminders,
  type EmployeeNote,
  inShownOrder,
  newNote,
  noteMatches,
  noteTagsOf,
  upcomingReminders,
} from './notes'

const NOW = Date.parse('2026-12-20T10:00:00Z')
const note = (text: string, changes: Partial<EmployeeNote> = {}): EmployeeNote => ({
  ...newNote(text, null),
  ...changes,
})
const inMinutes = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString()
const texts = (notes: EmployeeNote[]) => notes.map(({ text }) => text)

test('tags are letters of any script, each once', () => {
  // Tags are lower-cased before duplicates go, so "#Work" and "#work" give one. The blank in "#
  // none" leaves no tag.
  expect(noteTagsOf('#Work، #work #عمل #q1_26 # none')).toEqual(['work', 'عمل', 'q1_26'])
  expect(noteTagsOf('#a #b #c #d #e #f #g #h #i')).toHaveLength(8)
})

test('a checklist has an item for each line, without its bullet', () => {
  // The bullet is taken from the start of a line alone, so "3 - 4" keeps its hyphen. The last line
  // is nothing but a bullet and disappears.
  expect(checklistFromText('- حليب\n\n•  خبز \n  * 3 - 4 بيض\n-')).toEqual([
    { t: 'حليب', d: false },
    { t: 'خبز', d: false },
    { t: '3 - 4 بيض', d: false },
  ])
})

test('what is searched for is found in all that a note holds', () => {
  const rent = note('جدد العقد #سكن', {
    docs: [{ id: 'sc-1', name: 'Lease 2026' }],
    items: [{ t: 'اتصل بالمالك', d: false }],
  })
  for (const search of ['', '  ', 'العقد', 'المالك', 'سكن', 'LEASE', 'ألعقد'])
    expect(noteMatches(rent, search, null)).toBe(true)
  expect(noteMatches(rent, 'فاتورة', null)).toBe(false)
  // The text matches, but a tag that the note lacks rules it out first.
  expect(noteMatches(rent, 'العقد', 'عمل')).toBe(false)
})

test('a reminder goes off once, and never for what is done', () => {
  const notes = [
    note('later', { due: inMinutes(5) }),
    note('now', { due: inMinutes(0) }),
    note('rang', { due: inMinutes(-5), fired: true }),
    note('done', { due: inMinutes(-5), done: true }),
    note('sooner', { due: inMinutes(1) }),
    note('no time'),
  ]
  // Due at this very moment counts as due, and so isn't upcoming.
  expect(texts(dueReminders(notes, NOW))).toEqual(['now'])
  expect(texts(upcomingReminders(notes, NOW))).toEqual(['sooner', 'later'])
})

test('what is to be done soonest stands first, under what is pinned', () => {
  const notes = [
    note('old', { at: inMinutes(-9) }),
    note('new', { at: inMinutes(-1) }),
    note('done', { due: inMinutes(-5), done: true }),
    note('later', { due: inMinutes(9) }),
    note('soon', { due: inMinutes(1) }),
    note('pinned', { pinned: true, done: true }),
  ]
  // Being pinned outweighs being done. Notes without a time count as the latest possible, hence
  // "new" and "old" after "later", and "done" is last despite the earliest time.
  expect(texts(inShownOrder(notes))).toEqual(['pinned', 'soon', 'later', 'new', 'old', 'done'])
})
