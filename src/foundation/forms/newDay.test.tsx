import { act, fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import { Modal } from '../kit/dialogs/Modal'
import { todayISO } from '../text/dates'
import { DateInput } from './fields'
import { useDayOfForm } from './newDay'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-31T19:00:00+03:00') }))
afterEach(() => void vi.useRealTimers())

function Fields({ of }: { of?: string }) {
  const [date, setDate] = useState(of ?? todayISO())
  const [amount, setAmount] = useState('')
  return (
    <form>
      <input data-testid="amount" value={amount} onChange={({ target }) => setAmount(target.value)} />
      <DateInput data-testid="date" value={date} onChange={({ target }) => setDate(target.value)} />
    </form>
  )
}
const Dialog = ({ of }: { of?: string }) => (
  <Modal open title="Expense" onClose={() => {}}>
    <Fields of={of} />
  </Modal>
)
/** What it says of itself stands above the dialog. */
function Payment() {
  const [date, setDate] = useDayOfForm()
  return (
    <Modal open title={date} onClose={() => {}}>
      <form>
        <input data-testid="amount" />
        <DateInput data-testid="date" value={date} onChange={({ target }) => setDate(target.value)} />
      </form>
    </Modal>
  )
}

test.each([
  ['is for the next morning', <Dialog key="" />, () => {}, '2027-01-01'],
  ['also where its dialog knows the day', <Payment key="" />, () => {}, '2027-01-01'],
  ['also after somebody went into a field', <Dialog key="" />, () => fireEvent.click(field('amount')), '2027-01-01'],
  ['keeps the day that something was entered for', <Dialog key="" />, () => type('amount', '5'), '2026-12-31'],
  ['keeps the day that something was entered for', <Payment key="" />, () => type('amount', '5'), '2026-12-31'],
  ['shows a record of that day as it is', <Dialog key="" of="2026-12-31" />, () => {}, '2026-12-31'],
])('a form that stays open overnight %s', (_, dialog, touch, date) => {
  show(dialog)
  touch()
  const typed = field('amount').value
  act(() => void vi.advanceTimersByTime(12 * 3_600_000))
  expect([field('date').value, field('amount').value]).toEqual([date, typed])
  expect(screen.getAllByRole('dialog')).toHaveLength(1)
})

test('whoever locks the screen by its keys has entered nothing', () => {
  show(<Dialog />)
  fireEvent.keyDown(field('amount'), { key: 'Meta' })
  act(() => void vi.advanceTimersByTime(12 * 3_600_000))
  expect(field('date').value).toBe('2027-01-01')
})
