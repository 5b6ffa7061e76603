import { act, screen } from '@testing-library/react'
import type { ComponentType } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show } from '../../../tests/screen'
import { addDays, todayISO } from '../../foundation/text/dates'
import { FeedList } from '../company/FeedList'
import { PhoneDirectory } from '../company/PhoneDirectory'
import { AttendanceLogScreen } from './AttendanceLogScreen'
import { HolidaysScreen } from './HolidaysScreen'
import { MyWeekScreen } from './MyWeekScreen'
import { PayslipsScreen } from './PayslipsScreen'
import { ProfileScreen } from './ProfileScreen'

/** What the server answers to each action, and what it was asked. */
let answers: Record<string, object>
let asked: [action: string, params: object][]

vi.mock('../callMobileApi', () => ({
  async callMobileApi(action: string, params: object) {
    asked.push([action, params])
    return answers[action] ?? { ok: false, error: 'network' }
  },
}))
const [onBack, onAuthFail, onChanged, go] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()]
const props = { onBack, onAuthFail, onChanged, go, photo: null, view: 'feed:jobs' as const }

beforeEach(() => {
  ;[answers, asked] = [{}, []]
  vi.clearAllMocks()
})
const settle = () => act(async () => {})

const DAY = { date: todayISO(), dow: 0, start: '08:00', end: '16:30', break: 30, work: true, holiday: null }
const WEEK = {
  ok: true,
  days: [{ ...DAY, ramadan: false, remote: false, ot_minutes: 0 }],
  sites: [],
  ramadan_next: null,
}
const PROFILE = { ok: true, name: 'Huda', code: 'E-7', docs: [], supervisors: [], leave: { has_hire_date: false } }

test.each<[string, ComponentType<typeof props>, object, string]>([
  ['profile', ProfileScreen, PROFILE, 'لا توجد تواريخ انتهاء مسجلة.'],
  ['payslips', PayslipsScreen, { ok: true, items: [] }, 'لا توجد قسائم راتب صادرة بعد.'],
  ['holidays', HolidaysScreen, { ok: true, items: [] }, 'لم تُعلن إجازات رسمية بعد.'],
  ['my_week', MyWeekScreen, WEEK, 'لم يُخصَّص لك نطاق عمل بعد.'],
  ['att_month', AttendanceLogScreen, { ok: true, rows: [], summary: {} }, 'لا توجد سجلات في هذا الشهر.'],
  ['directory', PhoneDirectory, { ok: true, items: [] }, 'لا توجد نتائج.'],
  ['feed', FeedList, { ok: true, items: [] }, 'لا توجد وظائف شاغرة معلنة.'],
])('without a network %s says so, and comes at another try', async (action, View, answer, empty) => {
  show(<View {...props} />)
  await settle()
  expect(field('load-failed').textContent).toContain('تعذّر الاتصال بالخادم')
  expect([screen.queryByText(empty), onChanged.mock.calls]).toEqual([null, []])

  answers[action] = answer
  act(() => screen.getByText('إعادة المحاولة').click())
  await settle()
  expect(screen.getByText(empty)).toBeTruthy()

  answers[action] = { ok: false, error: 'unauthorized' }
  show(<View {...props} />)
  await settle()
  expect(onAuthFail).toHaveBeenCalled()
})

test.each([
  [30, 21, '1 1'],
  [-3, 21, '0 1'],
  [2, 0, '1 1'],
  [10, 40, '0.25 1'],
])('of a balance of %d days out of %d the ring shows %s', async (balance, accrued, ring) => {
  answers.profile = { ...PROFILE, leave: { balance, accrued, used: 0, pending: 0, has_hire_date: true } }
  show(<ProfileScreen {...props} />)
  await settle()
  expect(field('leave-ring').getAttribute('stroke-dasharray')).toBe(ring)
})

test.each([
  [-1, '⚠ منتهية'],
  [0, 'تنتهي بعد 0 يوم'],
  [59, 'تنتهي بعد 59 يومًا'],
  [60, 'سارية'],
])('a paper that runs out in %d days: %s', async (days, text) => {
  answers.profile = { ...PROFILE, docs: [{ key: 'iqama', expiry: addDays(days) }] }
  show(<ProfileScreen {...props} />)
  await settle()
  expect(screen.getByText(text)).toBeTruthy()
})

test('the log goes back month by month, and no further than today', async () => {
  answers.att_month = { ok: true, rows: [], summary: {} }
  show(<AttendanceLogScreen {...props} />)
  await settle()
  const next = screen.getByText<HTMLButtonElement>('التالي')
  expect(next.disabled).toBe(true)
  act(() => screen.getByText('السابق').click())
  await settle()
  expect(next.disabled).toBe(false)
  const [[, { ym: now }], [, { ym: before }]] = asked as [string, { ym: string }][]
  expect([now, before < now]).toEqual([todayISO().slice(0, 7), true])
})

test.each<[string, object, string]>([
  ['a day', {}, 'صافي 8:00 س'],
  ['a night', { start: '22:00', end: '06:00' }, 'صافي 7:30 س'],
  ['a holiday', { holiday: 'عيد الفطر' }, 'إجازة رسمية: عيد الفطر'],
  ['a day off', { work: false }, 'اليوم عطلة أسبوعية.'],
  ['no shift', { start: null, end: null, work: false }, 'لم يُحدَّد لك دوام'],
  ['overtime', { ot_minutes: 90, ot_source: 'supervisor' }, 'كلّفك مشرفك بعمل إضافي 1:30 س بعد الانصراف'],
])('today is %s', async (_, day, text) => {
  answers.my_week = { ...WEEK, days: [{ ...WEEK.days[0], ...day }] }
  show(<MyWeekScreen {...props} />)
  await settle()
  expect(field('myday-today').textContent).toContain(text)
})

test.each([
  [0, 0, 'جارية الآن', 'يوم واحد'],
  [-2, 0, 'جارية الآن', '3 أيام'],
  [1, 1, 'غدًا', 'يوم واحد'],
  [5, 6, 'بعد 5 أيام', 'يومان'],
  [-5, -1, 'انتهت', '5 أيام'],
])('a holiday from day %d to day %d: %s', async (from, to, text, length) => {
  const holiday = { id: 'h', name: 'Eid', from: addDays(from), to: addDays(to), note: null }
  answers.holidays = { ok: true, today: todayISO(), items: [holiday] }
  show(<HolidaysScreen {...props} />)
  await settle()
  expect(field('holiday').textContent).toContain(text)
  expect(field('holiday').textContent).toContain(length)
})

test('whoever has seen the news is told of them no more', async () => {
  answers.feed = { ok: true, items: [{ id: '1', title: 'Moved', body: 'To the new hall', new: true }] }
  show(<FeedList {...props} view="feed:news" />)
  await settle()
  expect(asked).toEqual([['feed', { cat: 'news' }]])
  expect(field('feed-item').textContent).toContain('جديد')
  expect(onChanged).toHaveBeenCalledOnce()
  click('back')
  expect(onBack).toHaveBeenCalledOnce()
})
