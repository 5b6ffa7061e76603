/*
 * Runs the voice memo screen and its reminders against a fake clock, recorder and microphone. The
 * storage calls are replaced by the array `kept`, while the rest of the recordings module stays
 * real. `beforeEach` resets `kept`, `isFull` and `released`, so a test sets only what it needs
 * before it opens the screen. Time moves only through `wait`, which also lets pending promises
 * settle.
 */
import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { loadNotes, newNote, saveNotes } from '../notes/notes'
import type { VoiceRecording } from './recordings'
import { reminderChoices, remindOf } from './remindOf'
import { VoiceNotesScreen } from './VoiceNotesScreen'

/** What the phone keeps, and whether it has room. */
let kept: VoiceRecording[]
let isFull: boolean

// Vitest lifts this call above the imports. That works because `kept` and `isFull` are read only
// when the functions are called.
vi.mock('./recordings', async original => ({
  ...(await original<object>()),
  listRecordings: async () => [...kept],
  putRecording: async (recording: VoiceRecording) => {
    if (isFull) throw new DOMException('full', 'QuotaExceededError')
    // A recording with a known id replaces the old one and moves to the front, so a rename leaves
    // one entry.
    kept = [recording, ...kept.filter(({ id }) => id !== recording.id)]
  },
}))

/** Records in the one format that some phones know. */
class Recorder {
  /**
   * The search through `AUDIO_FORMATS` passes both webm entries and ends at 'audio/mp4'.
   */
  static isTypeSupported = (type: string) => type === 'audio/mp4'
  state = 'inactive'
  ondataavailable?: (event: { data: Blob }) => void
  onstop?: () => void
  mimeType: string
  constructor(_: unknown, { mimeType }: { mimeType: string }) {
    this.mimeType = mimeType
  }
  start() {
    this.state = 'recording'
  }
  stop() {
    this.state = 'inactive'
    // The sound has to come before `onstop`, since the hook builds its blob there.
    this.ondataavailable?.({ data: new Blob(['sound']) })
    this.onstop?.()
  }
}

let released: number
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-20T10:20:00+03:00') })
  localStorage.clear()
  ;[kept, isFull, released] = [[], false, 0]
  vi.stubGlobal('MediaRecorder', Recorder)
  // Counts stopped tracks: 1 after a recording means that the microphone was let go exactly once.
  const track = { stop: () => released++ }
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: async () => ({ getTracks: () => [track] }) } })
  URL.createObjectURL = () => 'blob:sound'
  URL.revokeObjectURL = () => {}
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const wait = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms))
const press = async (name: string) => {
  act(() => screen.getByText(name).click())
  await wait()
}
async function open(auto = false) {
  const view = show(<VoiceNotesScreen onBack={() => {}} options={{ auto }} />)
  await wait()
  return view
}

test('a memo that is left running ends by itself, and is there', async () => {
  await open(true)
  await wait(7000)
  expect(field('voice-record').textContent).toContain('0:07')
  // The clock goes on to 607 seconds, but the tick at 599.5 already rounds to 600 and stops the
  // recorder, so 600 is stored.
  await wait(600_000)
  expect(kept).toMatchObject([{ seconds: 600, blob: { type: 'audio/mp4' } }])
  expect(released).toBe(1)
  expect(field('status-message').textContent).toContain('حُفظ التسجيل')
})

test('whoever leaves the screen loses nothing of what he said', async () => {
  const { unmount } = await open()
  click('voice-record')
  // 0.3 seconds round to 0, which the hook raises to 1.
  await wait(300)
  unmount()
  await wait()
  expect(kept).toMatchObject([{ seconds: 1, name: expect.stringContaining('تسجيل 2026-12-20') }])
  expect(released).toBe(1)
})

test('what a full phone has no room for waits until it has', async () => {
  isFull = true
  const { unmount } = await open()
  click('voice-record')
  await wait(5000)
  click('voice-record')
  await wait()
  expect(field('status-message').textContent).toContain('تعذّر الحفظ على هاتفك')
  // The unsaved memo lives in a store outside the component, so the second opening still finds it.
  unmount()
  await open()
  expect(field('voice-unsaved').textContent).toContain('0:05')
  isFull = false
  await press('حفظ')
  expect(kept).toHaveLength(1)
  expect(screen.queryByTestId('voice-unsaved')).toBeNull()
})

test('a memo keeps its name when the new one is blank', async () => {
  kept = [{ id: 'vr-1', name: 'Meeting', created: '2026-12-20T07:00:00Z', seconds: 3, blob: new Blob(['x']) }]
  await open()
  // Both rounds work on the same memo: the blank name falls back to 'Meeting', then ' Lunch ' is
  // trimmed to 'Lunch'.
  for (const [typed, name] of [
    ['  ', 'Meeting'],
    [' Lunch ', 'Lunch'],
  ]) {
    await press('تسمية')
    type('voice-name', typed)
    await press('حفظ')
    expect(kept[0].name).toBe(name)
  }
})

test('this evening is no reminder any more when it is evening', () => {
  // The offset is fixed, so the moment is the same in whatever time zone the tests run.
  const at = (time: string) => Date.parse(`2026-12-20T${time}:00+03:00`)
  expect(remindOf('Meeting', 'اليوم 6 مساء', at('17:59'))).toEqual({
    ...{ ok: true, text: 'سيذكّرك التطبيق 2026-12-20 18:00.' },
  })
  // A due time has to be later than now; 18:00 against 18:00 is not.
  expect(remindOf('Meeting', 'اليوم 6 مساء', at('18:00'))).toEqual({ ok: false, text: 'تعذّر ضبط التذكير.' })
  const offered = (time: string) => reminderChoices(at(time)).map(([label]) => label)
  expect(offered('17:59')).toEqual(['بعد ساعة', 'اليوم المساء', 'غدًا صباحًا'])
  expect(offered('18:00')).toEqual(['بعد ساعة', 'غدًا صباحًا'])
  // One note in all: the refused attempt at 18:00 left none.
  expect(loadNotes()).toMatchObject([{ text: '🎙️ استمع إلى التسجيل: Meeting', tags: ['صوت'] }])
})

test('no old note makes room for a reminder', () => {
  // With 200 notes the list is full, so the reminder has to be refused and the count must stay.
  saveNotes(Array.from({ length: 200 }, (_, at) => newNote(`note ${at}`, null)))
  expect(remindOf('Meeting', 'بعد ساعة')).toMatchObject({ ok: false, text: expect.stringContaining('للحد الأقصى') })
  expect(loadNotes()).toHaveLength(200)
})
