import { fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { todayISO } from '../../foundation/text/dates'
import { JournalEntryForm } from './JournalEntryForm'

const open = (onPost = vi.fn().mockResolvedValue(false)) => {
  show(<JournalEntryForm onPost={onPost} codes={['1000', '1100', '4000', '5000']} nameOf={code => code} />)
  return onPost
}
const enter = (testId: string) => fireEvent.keyDown(field(testId), { key: 'Enter' })

test('an entry is posted once it balances, and stays as typed when it was refused', async () => {
  const onPost = open()
  type('je-memo', ' Rent ')
  type('je-debit-0', '50')
  type('je-credit-0', '100')
  expect(field('je-debit-0').value).toBe('')
  type('je-debit-1', '60')
  expect(field('je-submit').disabled).toBe(true)
  expect(field('je-diff').textContent).toMatch(/Difference: .*40\.00/)

  click('je-add-line')
  type('je-account-2', '5000')
  type('je-debit-2', '٤٠')
  click('je-submit')
  await vi.waitFor(() => expect(onPost).toHaveBeenCalledOnce())
  expect(onPost).toHaveBeenCalledWith({
    ...{ id: expect.stringMatching(/^je-/), date: todayISO(), memo: 'Rent', source: 'manual' },
    lines: [
      { account: '1000', debit: 0, credit: 100 },
      { account: '4000', debit: 60, credit: 0 },
      { account: '5000', debit: 40, credit: 0 },
    ],
  })

  // Sent again it is the same entry, so that a lost answer doesn't post it twice.
  await vi.waitFor(() => expect(field('je-submit').disabled).toBe(false))
  click('je-submit')
  await vi.waitFor(() => expect(onPost).toHaveBeenCalledTimes(2))
  expect(onPost.mock.calls[1]).toEqual(onPost.mock.calls[0])
})

test('an entry that is taken back by minuses is not posted once more', async () => {
  const onPost = open()
  type('je-debit-0', '-50')
  type('je-credit-1', '-50')
  click('je-submit')
  expect((await screen.findByTestId('je-error')).textContent).toContain('other side')
  expect(onPost).not.toHaveBeenCalled()
})

test('an amount on the account of debts can stand in somebody’s account', async () => {
  const onPost = open()
  expect(screen.queryByTestId('je-party-0')).toBeNull()
  type('je-account-1', '1100')
  type('je-party-1', ' Noor ')
  type('je-account-0', '5000')
  type('je-debit-0', '50')
  type('je-credit-1', '50')
  click('je-submit')
  await vi.waitFor(() => expect(onPost).toHaveBeenCalledOnce())
  expect(onPost.mock.calls[0][0].lines).toEqual([
    { account: '5000', debit: 50, credit: 0 },
    { account: '1100', debit: 0, credit: 50, party_name: 'Noor' },
  ])
  // On another account it would say nothing.
  type('je-account-1', '4000')
  type('je-account-1', '1100')
  expect(field('je-party-1').value).toBe('')
})

test('Enter leads from line to line, and to the button once nothing is missing', () => {
  open()
  expect(field('je-remove-0').disabled).toBe(true)
  type('je-debit-0', '10')
  enter('je-debit-0')
  expect(document.activeElement).toBe(field('je-account-1'))
  type('je-credit-1', '4')
  enter('je-credit-1')
  expect(document.activeElement).toBe(field('je-account-2'))
  // An empty line is there already.
  enter('je-credit-2')
  expect(screen.queryByTestId('je-account-3')).toBeNull()

  type('je-credit-2', '6')
  enter('je-credit-2')
  expect(document.activeElement).toBe(field('je-submit'))
  click('je-add-line')
  expect(field('je-submit').disabled).toBe(true)
  click('je-remove-3')
  expect(field('je-submit').disabled).toBe(false)
})
