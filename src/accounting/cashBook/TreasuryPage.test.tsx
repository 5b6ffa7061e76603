import { act, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import type { Employee } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import type { useCashBook } from './cashBook'
import { TreasuryPage } from './TreasuryPage'

const row = { id: 'r', description: 'Rent', date: '2026-03-01', amount: -30, balance: 70, method: 'bank' }

function open(changes: object = {}, vouchers: ReactNode = false) {
  const book = {
    rows: [row],
    summary: { count: 1, opening: 100, incoming: 0, outgoing: -30, cash: 50, bank: 20 },
    ...{ sort: { key: 'date', dir: 'desc' }, setSort: vi.fn(), range: { from: '2026-03-01', to: '' }, page: 0 },
    ...{ bar: { id: 'cash', period: 'custom', q: '', from: '', to: '', party: '', parties: [] }, retry: vi.fn() },
    ...changes,
  } as unknown as ReturnType<typeof useCashBook>
  const save = async () => null
  show(<TreasuryPage {...{ book, vouchers, addManualTx: save, addExpense: save, bankAccounts: [], settings: null }} />)
  return book
}
const lines = () => screen.getAllByRole('row').map(line => line.textContent?.replace(/Balance (?=\d)/, ''))

test('the balances stand at the ends of the book, whichever comes first', () => {
  const { setSort } = open()
  expect(lines().slice(1)).toEqual([
    'Closing balance70.00',
    '12026-03-01RentBank transfer—30.0070.00',
    'Total (1)0.0030.00',
    'Opening balance100.00',
  ])
  expect(screen.getByTestId('cash-period-summary').textContent).toMatch(/out\)\D*-30\.00 .*Closing balance\D*70\.00/)
  click('cash-ledger-sort-date')
  expect(setSort).toHaveBeenCalledWith({ key: 'date', dir: 'asc' })
})

test('employees of one name are told apart by their codes', () => {
  const people = ['E-1', 'E-2'].map(id => ({ id, name: 'Ali', employee_code: id }))
  const paid = people.map(({ id }) => ({
    ...row,
    id,
    description: 'سلفة موظف: Ali',
    party_kind: 'employee',
    party_id: id,
  }))
  open({ rows: [...paid, { ...paid[0], id: 'customer', party_kind: 'customer' }] })
  act(() => sharedTables.employees.actions.setRows(people as Employee[]))
  expect(['E-1', 'E-2', 'customer'].map(id => screen.getByTestId(`cash-ledger-row-${id}`).textContent)).toEqual([
    expect.stringContaining('Staff advance: Ali · E-1Bank'),
    expect.stringContaining('Staff advance: Ali · E-2Bank'),
    expect.stringContaining('Staff advance: AliBank'),
  ])
})

test('without an answer the book shows what it had, and says so; it is never shown empty', () => {
  open({ error: new Error('down') })
  expect(screen.getByTestId('cash-not-connected')).toBeTruthy()
  expect(screen.getByTestId('cash-ledger-row-r')).toBeTruthy()
})

test('a book that was never read asks to try again', () => {
  const { retry } = open({ error: new Error('down'), rows: [], summary: null })
  expect(screen.queryByTestId('cash-ledger-row-r')).toBeNull()
  click('cash-retry')
  expect(retry).toHaveBeenCalled()
})

test.each([
  ['vouchers, where there are some', 'The register', true, false],
  ['the book itself, where there are none', false, false, true],
  ['nowhere, until that is known', null, false, false],
])('money is entered in %s', (_, vouchers, modes, manual) => {
  open({}, vouchers)
  expect([screen.queryByTestId('cash-mode-vouchers'), screen.queryByTestId('cash-manual-new')].map(Boolean)).toEqual([
    modes,
    manual,
  ])
  if (!modes) return
  click('cash-mode-vouchers')
  expect(screen.getByText('The register')).toBeTruthy()
  expect(screen.getByTestId('cash-period-summary')).toBeTruthy()
  expect(screen.queryByTestId('cash-ledger-row-r')).toBeNull()
})
