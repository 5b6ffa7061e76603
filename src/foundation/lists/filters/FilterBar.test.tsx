import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { FilterBar } from './FilterBar'
import { periodRange, setWeekStart } from './periods'
import { usePeriodFilter } from './usePeriodFilter'

const invoices = [
  { number: 'INV-1', customer_name: 'Noor', date: '2026-03-01', total: 100 },
  { number: 'INV-2', customer_name: 'Ali', date: '2026-03-05', total: 200 },
  { number: 'INV-3', customer_name: 'Noor', date: '2026-04-01', total: 300 },
  { number: 'INV-4', customer_name: '', date: null, total: 400 },
]

function Invoices({ rows = invoices }: { rows?: { number: string }[] }) {
  const { filtered, bar } = usePeriodFilter(rows, { id: 'inv', initialPeriod: 'all' })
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
  expect(shown()).toBe('INV-2 INV-3')
  type('to', '2026-03-31')
  expect(shown()).toBe('INV-2')

  fireEvent.click(screen.getByTestId('inv-period-all'))
  type('party', 'Noo')
  expect(shown()).toBe('')
  type('party', 'Noor')
  expect(shown()).toBe('INV-1 INV-3')
  type('q', '300')
  expect(shown()).toBe('INV-3')
})

test('a party is found by the account: under each name that it had, and apart from another one of the name', () => {
  const sold = (number: string, customer_id: string, customer_name: string, date: string) => ({
    ...{ number, customer_id, customer_name, date, customer_code: `C-${customer_id}` },
  })
  render(
    <Invoices
      rows={[
        sold('1', 'a', 'Huda', '2026-03-01'),
        sold('2', 'a', 'Amal', '2026-03-02'),
        sold('3', 'b', 'Noor', '2026-03-03'),
        sold('4', 'c', 'Noor', '2026-03-04'),
        sold('5', 'd', 'Huda', '2026-03-05'),
      ]}
    />,
  )
  const party = screen.getByTestId('inv-party')
  const shown = (name: string) => {
    fireEvent.change(party, { target: { value: name } })
    return screen.getByRole('status').textContent
  }
  expect(['Amal', 'Huda', 'Noor'].map(shown)).toEqual(['1 2', '5', '3 4'])
  fireEvent.click(screen.getByRole('option', { name: /C-c/ }))
  expect(screen.getByRole('status').textContent).toBe('4')
})

test('a whole number is found whatever the period', () => {
  render(<Invoices rows={[{ number: 'INV-000012', date: '2020-03-01' } as { number: string }]} />)
  const shown = (q: string) => {
    fireEvent.change(screen.getByTestId('inv-q'), { target: { value: q } })
    return screen.getByRole('status').textContent
  }
  fireEvent.click(screen.getByTestId('inv-period-year'))
  expect(['INV-00001', 'inv-٠٠٠٠١٢ ', ''].map(shown)).toEqual(['', 'INV-000012', ''])
})

test('a list that stays open over New Year shows what is saved there then', () => {
  vi.setSystemTime('2026-12-31T12:00:00Z')
  const { rerender } = render(<Invoices />)
  fireEvent.click(screen.getByTestId('inv-period-year'))
  vi.setSystemTime('2027-01-01T06:00:00Z')
  rerender(<Invoices rows={[...invoices, { ...invoices[0], number: 'INV-5', date: '2027-01-01' }]} />)
  expect(screen.getByRole('status').textContent).toBe('INV-5')
  vi.useRealTimers()
})

test('the week begins on the day that was chosen on the device', () => {
  const week = () => periodRange('week', { today: '2026-12-19' }).from
  setWeekStart('sun')
  expect(week()).toBe('2026-12-13')
  setWeekStart('monday')
  expect(week()).toBe('2026-12-19')
})
