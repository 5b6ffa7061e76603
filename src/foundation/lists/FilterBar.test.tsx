/*
 * Checks how the filter bar and its hook narrow a list, and where a week begins. A small component
 * joins the two as a screen would, and prints the numbers that remain, so each step is read from
 * one line of text.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { FilterBar } from './FilterBar'
import { periodRange, setWeekStart } from './periods'
import { usePeriodFilter } from './usePeriodFilter'

const invoices = [
  { number: 'INV-1', customer_name: 'Noor', date: '2026-03-01', total: 100 },
  { number: 'INV-2', customer_name: 'Ali', date: '2026-03-05', total: 200 },
  { number: 'INV-3', customer_name: 'Noor', date: '2026-04-01', total: 300 },
  { number: 'INV-4', customer_name: '', date: null, total: 400 },
]

function Invoices() {
  const { filtered, bar } = usePeriodFilter(invoices, { id: 'inv', initialPeriod: 'all' })
  return (
    <>
      <FilterBar {...bar} partyLabel="Customer" placeholder="Search" />
      <output>{filtered.map(({ number }) => number).join(' ')}</output>
    </>
  )
}

test('period, party and search narrow the list together', () => {
  render(<Invoices />)
  const type = (id: string, value: string) => fireEvent.change(screen.getByTestId(`inv-${id}`), { target: { value } })
  const shown = () => screen.getByRole('status').textContent
  expect(shown()).toBe('INV-1 INV-2 INV-3 INV-4')

  fireEvent.click(screen.getByTestId('inv-period-custom'))
  type('from', '2026-03-02')
  // INV-4 has no date, so it drops out as soon as one bound is set.
  expect(shown()).toBe('INV-2 INV-3')
  type('to', '2026-03-31')
  expect(shown()).toBe('INV-2')

  fireEvent.click(screen.getByTestId('inv-period-all'))
  type('party', 'Noo')
  // A party counts only by its whole name, while the search below also finds a total.
  expect(shown()).toBe('')
  type('party', 'Noor')
  expect(shown()).toBe('INV-1 INV-3')
  type('q', '300')
  expect(shown()).toBe('INV-3')
})

test('the week begins on the day that was chosen on the device', () => {
  const week = () => periodRange('week', { today: '2026-12-19' }).from
  setWeekStart('sun')
  expect(week()).toBe('2026-12-13')
  // 19 December 2026 is a Saturday. This value doesn't give Monday the 14th: the week begins on
  // Saturday, that same day.
  setWeekStart('monday')
  expect(week()).toBe('2026-12-19')
})
