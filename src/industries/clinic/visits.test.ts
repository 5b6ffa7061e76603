import { expect, test } from 'vitest'
import type { Appointment } from '../../foundation/backend/schema'
import { CLINIC_TIME_SLOTS, clinicDayFigures, findSlotClash, visitPrice } from './visits'

const visit = (start_time: string, more: Partial<Appointment> = {}) =>
  ({
    doctor_id: 'd1',
    doctor_name: 'Sami',
    start_time,
    duration_min: 30,
    status: 'booked',
    price: 100,
    ...more,
  }) as Appointment

test('a visit begins at every quarter of an hour from six to midnight', () => {
  expect([CLINIC_TIME_SLOTS.length, CLINIC_TIME_SLOTS[0], CLINIC_TIME_SLOTS[1], CLINIC_TIME_SLOTS.at(-1)]).toEqual([
    ...[72, '06:00', '06:15', '23:45'],
  ])
})

test.each([
  [100, false, [100, 15, 115]],
  [99.99, false, [99.99, 15, 114.99]],
  [100, true, [100, 0, 100]],
])('a service of %s riyals, exempt from VAT: %s', (price, vat_exempt, [net, vat, total]) => {
  expect(visitPrice({ price, vat_exempt })).toEqual({ price: net, vat, total })
})

test.each([
  ['09:15', {}, true],
  ['08:45', {}, true],
  ['09:30', {}, false],
  ['08:30', {}, false],
  ['06:00', { duration_min: 480 }, true],
  ['09:15', { doctor_id: 'd2' }, false],
])('a visit at %s with %j clashes with one from 9:00 to 9:30: %s', (time, more, clashes) => {
  expect(Boolean(findSlotClash([visit('09:00')], visit(time, more)))).toBe(clashes)
  for (const status of ['completed', 'cancelled', 'no_show'] as const) {
    expect(findSlotClash([visit('09:00', { status })], visit(time, more))).toBeUndefined()
  }
})

test('a day counts every appointment, earns by those that were paid, and lists who is still to come', () => {
  const layla = { doctor_name: 'Layla', doctor_id: 'd2' }
  const day = [
    ...[visit('09:00', { status: 'completed', price: 0.1 }), visit('09:30', { status: 'completed', price: 0.2 })],
    ...[visit('10:00'), visit('10:30', layla), visit('11:00', { ...layla, status: 'arrived' })],
    ...[visit('12:00', { status: 'cancelled' }), visit('13:00', { status: 'no_show' })],
  ]
  const { total, revenue, agenda, byDoctor, noShow } = clinicDayFigures(day)
  expect([total.length, revenue, noShow.length]).toEqual([7, 0.3, 1])
  expect(agenda.map(({ start_time }) => start_time)).toEqual(['10:00', '10:30', '11:00'])
  expect(byDoctor).toEqual([
    { name: 'Layla', count: 2 },
    { name: 'Sami', count: 1 },
  ])
})
