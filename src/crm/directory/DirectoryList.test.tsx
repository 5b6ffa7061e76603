/*
 * Tests the list of customers where codes and credit limits limit what can be saved. Rerendering
 * with other props plays the arrival of the remaining rows, so one test sees the same open form
 * before and after the codes are known.
 */
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { DirectoryList } from './DirectoryList'
import type { DirectoryEntry } from './directoryKinds'

const noor: DirectoryEntry = {
  id: 'noor',
  name: 'Noor',
  code: 'CUST-002',
  phone: null,
  email: null,
  tax_number: null,
  cr_number: null,
  national_address: null,
}
/**
 * Comes second in the lists below though its code is the lower one, so the next code can't simply
 * follow from the last row.
 */
const amal = { ...noor, id: 'amal', name: 'Amal', code: 'CUST-001' }

/**
 * Every action succeeds and does nothing; the given props come last and replace these.
 */
const list = (given: Partial<Parameters<typeof DirectoryList>[0]>) => {
  const save = async () => true
  const actions = { addEntry: save, updateEntry: save, deleteEntry: save, onAdding: () => {} }
  return <DirectoryList kind="customers" entries={[]} adding={false} {...actions} {...given} />
}

// Three states in which the entries are empty without this meaning that there are none.
test.each([
  ['the others are on their way', { early: [noor], loading: true }],
  ['none has come', { loading: true }],
  ['none could be read', { onRetry: () => {} }],
])('no customer gets a code while it isn’t known which are taken: %s', (_, state) => {
  const { rerender } = show(list({ ...state, adding: true }))
  expect([field('crm-code').value, field('crm-save').disabled]).toEqual(['', true])
  // The form stays mounted, so its untouched code field has to pick up the proposal by itself:
  // 003, after 002 and 001.
  rerender(list({ entries: [noor, amal], adding: true }))
  expect([field('crm-code').value, field('crm-save').disabled]).toEqual(['CUST-003', false])
})

test('a customer opened among the first rows is saved once all codes are known', () => {
  const { rerender } = show(list({ early: [noor], loading: true }))
  click('crm-records-row-noor')
  click('record-mode')
  // This code is Amal's, who isn't among the early rows, so nothing can tell yet that it is taken.
  type('record-f-code', 'CUST-001')
  expect(field('record-save').disabled).toBe(true)
  rerender(list({ entries: [noor, amal] }))
  expect(field('record-save').disabled).toBe(false)
  // The clash shows without further typing, once Amal's row is there.
  expect(field('record-code-err').textContent).not.toBe('')
})

test('whoever may not lift a credit limit is offered no other name for its customer, and no deletion', () => {
  // Only Noor's limit is 5, so Amal shows that the others keep their button for deletion.
  show(list({ entries: [{ ...noor, credit_limit: 5 }, amal], isLimited: ({ credit_limit }) => credit_limit === 5 }))
  expect(screen.getAllByTestId(/^crm-del-/).map(({ dataset }) => dataset.testid)).toEqual(['crm-del-amal'])
  click('crm-records-row-noor')
  click('record-mode')
  expect(screen.queryByTestId('record-f-name')).toBeNull()
  expect(field('record-name').textContent).toContain('needs finance approval')
  // The lock holds for the name alone: other details of a limited customer can still be changed
  // and saved.
  type('record-f-phone', '050')
  expect(field('record-save').disabled).toBe(false)
})
