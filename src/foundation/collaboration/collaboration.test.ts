import { expect, test } from 'vitest'
import { NAV_GROUPS } from '../access/views'
import { canManageRecord } from './canManageRecord'
import { canOpenRoom, chatRooms, cleanChatText, directRoomId, visibleRooms } from './chat'
import { hrRequestSteps } from './hrRequests'
import { activeAnnouncements, directoryEditScope, openVacancies } from './hubContent'
import { isMeetingLink, meetingReminders, meetingState } from './meetings'

const rooms = chatRooms(NAV_GROUPS)

test('the HR department has one room', () => {
  expect(rooms).toHaveLength(21)
  expect(rooms.filter(room => room.id === 'dept:hr')).toHaveLength(1)
})

test('people write only where they belong', () => {
  const seller = { id: '7', isAdmin: false, views: ['hub', 'requests', 'invoices'] }
  expect(visibleRooms(rooms, seller).map(room => room.id)).toEqual(['dept:sales'])
  expect(canOpenRoom('dept:finance', seller, rooms)).toBe(false)
  expect(canOpenRoom(directRoomId(10, 7), seller, rooms)).toBe(true)
  expect(canOpenRoom('dm:1|2', seller, rooms)).toBe(false)
  expect(directRoomId(9, 10)).toBe(directRoomId(10, 9))
  expect(cleanChatText(` \r\n${'x'.repeat(2500)}`)).toHaveLength(2000)
})

test.each([
  ['https://us02web.zoom.us/j/1', true],
  [' https://meet.google.com/abc ', true],
  ['http://meet.google.com/abc', false],
  ['https://zoom.us.evil.example/j/1', false],
  ['https://notzoom.us/j/1', false],
  ['javascript:alert(1)', false],
])('the meeting link %s: %s', (link, allowed) => {
  expect(isMeetingLink(link)).toBe(allowed)
})

test('a meeting without a length lasts half an hour, and is announced a quarter of an hour before', () => {
  const start = Date.parse('2026-10-01T09:00:00+03:00')
  const meeting = { starts_at: '2026-10-01T09:00:00+03:00', audience: 'dept:hr' }
  const announced = (now: number, depts = ['hr']) =>
    meetingReminders([meeting], now, { isAdmin: false, depts }).map(({ state }) => state)
  expect(meetingState(meeting, start + 30 * 60_000 - 1)).toBe('live')
  expect(meetingState(meeting, start + 30 * 60_000)).toBe('ended')
  expect(announced(start - 15 * 60_000)).toEqual(['upcoming'])
  expect(announced(start - 15 * 60_000 - 1000)).toEqual([])
  expect(announced(start, ['sales'])).toEqual([])
})

test.each([
  ['a draft', { status: 'draft' }, 'current,todo,todo,todo'],
  ['one of an unknown status', { status: 'pending' }, 'done,current,todo,todo'],
  ['one that pay has settled', { status: 'settled' }, 'done,done,done,done'],
  ['one that the department refused', { status: 'rejected' }, 'done,rejected,todo,todo'],
  ['one that was refused at last', { status: 'rejected', dept_approved_by: 'Huda' }, 'done,done,rejected,todo'],
])('the steps of %s', (_, request, states) => {
  expect(
    hrRequestSteps(request)
      .map(({ state }) => state)
      .join(),
  ).toBe(states)
})

test('the first and the last day count', () => {
  const announcements = [
    { id: 'ends today', ends_on: '2026-10-05' },
    { id: 'starts tomorrow', starts_on: '2026-10-06' },
    { id: 'off', active: false },
  ]
  expect(activeAnnouncements(announcements, '2026-10-05').map(row => row.id)).toEqual(['ends today'])
  const vacancies = [
    { id: 'open', status: 'approved' },
    { id: 'closed', status: 'approved', closing_date: '2026-10-04' },
    { id: 'asked', status: 'pending' },
  ]
  expect(openVacancies(vacancies, '2026-10-05').map(row => row.id)).toEqual(['open'])
})

test('a department keeper without a department edits nothing', () => {
  const grants = ['shared_services.directory.manage_department']
  expect(directoryEditScope({ isAdmin: false, grants, department: ' ' }, 'edit')).toBeNull()
  expect(directoryEditScope({ isAdmin: false, grants, department: ' IT ' }, 'edit')).toEqual({
    all: false,
    department: 'IT',
  })
})

test.each([
  ['its author', { created_by_id: 'e1', created_by: 'Sara' }, true],
  ['his namesake', { created_by_id: 'e2', created_by: 'Sara' }, false],
  ['whoever bears the name on a row of former days', { created_by_id: null, created_by: 'Sara ' }, true],
  ['nobody by an empty name', { created_by: ' ' }, false],
])('a record is managed by %s', (_, record, allowed) => {
  expect(canManageRecord({ id: 'e1', name: 'Sara', isAdmin: false }, record)).toBe(allowed)
  expect(canManageRecord({ id: 'e1', name: ' ', isAdmin: false }, { created_by: ' ' })).toBe(false)
})
