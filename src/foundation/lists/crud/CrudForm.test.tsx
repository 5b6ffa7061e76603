/*
 * Renders a dated form under a fake clock and lets midnight pass, to tell a new record from one
 * being edited.
 */
import { act } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { field, show } from '../../../../tests/screen'
import { todayISO } from '../../text/dates'
import { CrudForm } from './CrudForm'

// Twelve hours after this start it is the morning of 1 January, so day, month and year all change.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-31T19:00:00+03:00') }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['a new record is for the next morning', undefined, '2027-01-01'],
  ['one that was there keeps its day', { day: '2026-12-31' }, '2026-12-31'],
])('a form that stays open overnight: %s', (_, row, date) => {
  // The default is worked out before the clock moves, so it holds the old day.
  const fields = [{ key: 'day', label: 'Day', type: 'date', default: todayISO() }] as const
  const form = { id: 'crud', title: 'Cheque', fields, initial: row, row, nameOf: () => '', onClose: () => {} }
  show(<CrudForm {...form} onSave={async () => true} />)
  act(() => void vi.advanceTimersByTime(12 * 3_600_000))
  expect(field('crud-f-day').value).toBe(date)
})
