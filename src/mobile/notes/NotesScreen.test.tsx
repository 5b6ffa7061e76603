import { act, fireEvent, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { playWrapper } from '../native/falseWrapper'
import { NotesScreen } from './NotesScreen'
import { loadNotes, newNote, saveNotes } from './notes'
import { ReminderTicker } from './ReminderTicker'

const go = vi.fn()
// Nothing is scrolled here.
vi.stubGlobal(
  'IntersectionObserver',
  class {
    observe() {}
    disconnect() {}
  },
)
const MINUTE = 60_000

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-20T10:20:00+03:00') })
  localStorage.clear()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const open = () =>
  show(
    <>
      <ReminderTicker locked={false} go={go} />
      <NotesScreen onBack={() => {}} go={go} />
    </>,
  )
const press = (name: string) => act(() => screen.getByText(name).click())
const wait = (ms: number) => act(() => vi.advanceTimersByTime(ms))

test('what is typed as it is said reminds at that time, and once', () => {
  open()
  type('note-text', 'راجع العقد بعد ساعة')
  expect(field('note-guess').textContent).toContain('2026-12-20 11:20')
  click('note-add')
  expect(field('note-text').value).toBe('')
  expect(screen.queryByTestId('reminder-toast')).toBeNull()

  wait(61 * MINUTE)
  expect(field('reminder-toast').textContent).toContain('راجع العقد')
  press('إغلاق')
  expect(field('note-item').textContent).toContain('حان موعده')
  press('تثبيت')
  wait(MINUTE)
  expect(screen.queryByTestId('reminder-toast')).toBeNull()
  expect(loadNotes()).toMatchObject([{ fired: true, pinned: true }])

  press('ذكّرني بعد ساعة')
  wait(61 * MINUTE)
  expect(field('reminder-toast').textContent).toContain('راجع العقد')
})

test.each([
  ['2026-12-21', '', 'اكتب التاريخ بصيغة'],
  ['', '09:30', 'اكتب التاريخ بصيغة'],
  ['2026-02-30', '09:30', 'اكتب التاريخ بصيغة'],
  ['2026-12-20', '09:30', 'وقت التذكير مضى'],
])('a reminder on %j at %j is refused, and the note stays typed', (date, time, reason) => {
  open()
  type('note-text', 'غدا')
  fireEvent.change(screen.getByLabelText('تاريخ التذكير'), { target: { value: date } })
  fireEvent.change(screen.getByLabelText('الوقت'), { target: { value: time } })
  click('note-add')
  expect(field('status-message').textContent).toContain(reason)
  expect(field('note-text').value).toBe('غدا')
  expect(loadNotes()).toEqual([])
})

test('nothing old makes room for a new note', () => {
  saveNotes(Array.from({ length: 200 }, (_, at) => newNote(`note ${at}`, null)))
  open()
  type('note-text', 'one more')
  click('note-add')
  expect(field('status-message').textContent).toContain('وصلت للحد الأقصى')
  expect(field('note-text').value).toBe('one more')
  expect(loadNotes()).toHaveLength(200)
})

test('a full phone says so, and nothing is called saved', () => {
  open()
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  type('note-text', 'lost?')
  click('note-add')
  expect(field('status-message').textContent).toContain('تعذّر الحفظ على هاتفك')
  expect(field('note-text').value).toBe('lost?')
  expect(screen.queryByTestId('note-item')).toBeNull()
})

test('the phone knows of a reminder before the app can be closed', async () => {
  const scheduled = vi.fn()
  const stop = playWrapper({
    LocalNotifications: {
      checkPermissions: async () => ({ display: 'granted' }),
      getPending: async () => ({ notifications: [] }),
      schedule: scheduled,
    },
  })
  open()
  type('note-text', 'غدا')
  click('note-add')
  await act(() => vi.advanceTimersByTimeAsync(0))
  expect(scheduled.mock.lastCall?.[0].notifications).toMatchObject([
    { body: 'غدا', schedule: { at: new Date('2026-12-21T09:00:00+03:00') } },
  ])
  stop()
})
